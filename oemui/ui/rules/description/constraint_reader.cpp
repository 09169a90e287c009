// Reads the section "constraints". A record that can't be read costs itself and what follows it in its
// parent.
#include "rules/description/constraints.h"
#include "rules/description/xml_vocabulary.h"

namespace {
constexpr std::size_t kLongestKeyword = 255;
using Tag = ConstraintTag;

/// Hands each known child to its reader, until one of them fails. An element that nobody knows is no fault.
template <class Reader>
bool readChildren(const XmlNode& element, Reader reader) {
    for (const XmlNode& child : element.children()) {
        int tag = 0;
        if (BGetConstraintTagCode(child, &tag) && !reader(static_cast<Tag>(tag), child)) return false;
    }
    return true;
}

bool readKeyword(const std::optional<std::u16string>& text, std::u16string& keyword) {
    keyword = text.value_or(u"");
    return keyword.size() <= kLongestKeyword;
}
bool readName(const XmlNode& element, std::u16string& name) {
    const auto attribute = element.attribute(u"name");
    return attribute && readKeyword(attribute, name);
}
bool readNumber(const XmlNode& element, int& number) {
    if (!BXmlGetNumber(element, &number)) number = 0;
    return true;
}

template <class Code>
bool readCode(const XmlNode& element, BOOL (*codeOf)(const WCHAR*, int*), Code& code) {
    int number = 0;
    const bool known = codeOf(element.value().value_or(u"").c_str(), &number);
    code = static_cast<Code>(number);
    return known;
}

bool readOptions(const XmlNode& list, std::vector<std::u16string>& options) {
    return readChildren(list, [&](Tag tag, const XmlNode& child) {
        const auto text = tag == Tag::Option ? child.value() : std::nullopt;
        if (text) options.push_back(*text);
        return true;
    });
}

bool read(const XmlNode& element, ConstrainedFeature& feature) {
    return readName(element, feature.feature) && readChildren(element, [&](Tag tag, const XmlNode& child) {
               switch (tag) {
                   case Tag::Options:
                       return readOptions(child, feature.compatible);
                   case Tag::MessageText:
                       return readNumber(child, feature.message);
                   case Tag::ForcedOption:
                       return readKeyword(child.value(), feature.forced);
                   case Tag::Action:
                       return readCode(child, BGetActionCode, feature.action);
                   case Tag::BubbleText:
                       return readNumber(child, feature.tip);
                   default:
                       return true;
               }
           });
}

bool read(const XmlNode& element, UnconstrainedFeature& feature) {
    return readName(element, feature.feature) && readChildren(element, [&](Tag tag, const XmlNode& child) {
               switch (tag) {
                   case Tag::SetOption:
                       return readKeyword(child.value(), feature.option);
                   case Tag::Action:
                       return readCode(child, BGetActionCode, feature.action);
                   case Tag::BubbleText:
                       return readNumber(child, feature.tip);
                   default:
                       return true;
               }
           });
}

bool read(const XmlNode& element, FeatureCondition& condition) {
    const XmlNodes lists = element.children();
    return readName(element, condition.feature) && !lists.empty() &&
           readOptions(lists.front(), condition.options) && !condition.options.empty();
}

template <class Feature>
constexpr Tag kTagOf = Tag::ConstrainedFeature;
template <>
constexpr Tag kTagOf<UnconstrainedFeature> = Tag::ReleasedFeature;
template <>
constexpr Tag kTagOf<Conditional<ConstrainedFeature>> = Tag::ConstrainedFeatureIf;
template <>
constexpr Tag kTagOf<Conditional<UnconstrainedFeature>> = Tag::UnconstrainedFeatureIf;

template <class Feature>
bool read(const XmlNode& element, Conditional<Feature>& conditional) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        if (tag == Tag::Condition) return read(child, conditional.conditions.emplace_back());
        return tag != kTagOf<Feature> || read(child, conditional.features.emplace_back());
    });
}

/// A list loses the entries that can't be read and is never at fault itself.
template <class Entry>
bool readList(const XmlNode& element, std::vector<Entry>& entries) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        if (tag == kTagOf<Entry> && !read(child, entries.emplace_back())) entries.pop_back();
        return true;
    });
}

bool read(const XmlNode& element, ConstraintRecord& record) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        switch (tag) {
            case Tag::OptionGroup:
                return readKeyword(child.value(), record.group);
            case Tag::UiAction:
                return readCode(child, BGetUiActionCode, record.answer);
            case Tag::Options:
                return readOptions(child, record.options) && !record.options.empty();
            case Tag::ConstrainedFeatures:
                return readList(child, record.constrained);
            case Tag::UnconstrainedFeatures:
                return readList(child, record.released);
            case Tag::ConstrainedFeaturesIf:
                return readList(child, record.constrainedIf);
            case Tag::UnconstrainedFeaturesIf:
                return readList(child, record.releasedIf);
            default:
                return true;
        }
    });
}

void read(const XmlNode& element, FeatureConstraints& constraints) {
    readChildren(element, [&](Tag tag, const XmlNode& child) {
        if (tag == Tag::FeatureName) return readKeyword(child.value(), constraints.feature);
        if (tag != Tag::Record || read(child, constraints.records.emplace_back())) return true;
        constraints.records.pop_back();
        return false;
    });
}
}  // namespace

std::vector<FeatureConstraints> readConstraints(const XmlNode& document) {
    std::vector<FeatureConstraints> all;
    const XmlNodes sections = document.query(u"//constraints");
    if (sections.size() != 1) return all;
    readChildren(sections.front(), [&](Tag tag, const XmlNode& child) {
        if (tag != Tag::FeatureConstraints) return true;
        read(child, all.emplace_back());
        if (all.back().feature.empty() || all.back().records.empty()) all.pop_back();
        return true;
    });
    return all;
}
