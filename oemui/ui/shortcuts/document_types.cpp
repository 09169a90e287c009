/*
 * Turns the document settings of the feature description into a list of types, in the
 * description's order, and recognises a type by a name from another language.
 */
#include "shortcuts/document_types.h"

#include <algorithm>

#include "string_table.h"
#include "text.h"

std::vector<DocumentType> documentTypes(CZVFeatureXml& description) {
    std::vector<DocumentType> types;
    for (const XmlNode& element : description.docSettings.all()) {
        DocumentType type;
        // An element without a display name is left out of the list.
        if (!description.getDisplayName(element, type.name)) continue;
        type.nameText = element.childNumber(u"resource_id");
        type.picture = element.childNumber(u"bitmap_id");
        type.ownPicture =
            element.child(u"custbitmap_id") ? element.childNumber(u"custbitmap_id") : type.picture;
        // Each row is added before it is filled, so there are as many rows as features, whatever
        // getDocFeatureList() finds.
        const XmlNodes features = element.children(u"DocFeature");
        // There is no place for more: a type with too many has none.
        for (const XmlNode& feature : features.size() <= kMostRows ? features : XmlNodes())
            description.getDocFeatureList(feature, type.rows.emplace_back());
        types.push_back(std::move(type));
    }
    return types;
}

// Without a text number only the name at hand is compared.
bool isNamed(const CZVFeatureXml& description, const DocumentType& type, std::u16string_view name) {
    return equalNoCase(type.name, name) ||
           (type.nameText > 0 &&
            isTextInAnyLanguage(description.texts.get(), type.nameText, name, equalNoCase));
}
