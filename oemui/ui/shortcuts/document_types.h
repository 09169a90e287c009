// Types of documents: what a person prints, with the choices that matter for it, as the driver's feature
// description lists them.
#pragma once

#include "rules/description/feature_xml.h"

inline constexpr std::size_t kMostRows = 10;

struct DocumentType {
    std::u16string name;  // in the user's language
    int nameText = 0;     // its number, to know it again in others
    int picture = 0;      // numbers in the library of pictures
    int ownPicture = 0;   // of shortcuts that people made from it
    std::vector<DocFeature> rows;
};
std::vector<DocumentType> documentTypes(CZVFeatureXml& description);

/// In any language, since settings travel between users, and in any case of letters.
bool isNamed(const CZVFeatureXml& description, const DocumentType& type, std::u16string_view name);
