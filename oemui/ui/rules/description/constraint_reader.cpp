// Reads the section "constraints". A record that can't be read costs itself and what follows it in its
// parent.
#include <algorithm>

#include "rules/description/constraints.h"
#include "texts/typed_texts.h"

namespace {
constexpr std::size_t kLongestKeyword = 255;

// One tag for each element name, wherever the element stands. The reader of the parent decides
// which tags mean something there, and a known element in an unexpected place is passed over like
// an unknown one.
enum class Tag {
    FeatureConstraints,
    FeatureName,
    Record,
    Options,
    Option,
    Answer,
    ConstrainedFeatures,
    ConstrainedFeature,
    ReleasedFeatures,
    ReleasedFeature,
    ConstrainedFeaturesIf,
    ConstrainedFeatureIf,
    ReleasedFeaturesIf,
    ReleasedFeatureIf,
    Condition,
    SetOption,
    MessageText,
    ForcedOption,
    Action,
    TipText,
};

/// The case of letters counts.
template <class Meaning>
struct Word {
    std::u16string_view text;
    Meaning meaning;
};
// Elements reach their readers only through this table. A new Tag without a line here would be
// skipped without any sign.
constexpr Word<Tag> kTags[] = {{u"feature_constraints", Tag::FeatureConstraints},
                               {u"feature_name", Tag::FeatureName},
                               {u"constraint_rec", Tag::Record},
                               {u"opt_name_list", Tag::Options},
                               {u"opt_listitem", Tag::Option},
                               {u"ui_action", Tag::Answer},
                               {u"constrained_features", Tag::ConstrainedFeatures},
                               {u"constrained_feature", Tag::ConstrainedFeature},
                               {u"unconstrained_features", Tag::ReleasedFeatures},
                               {u"uc_feature", Tag::ReleasedFeature},
                               {u"multilevel_constrained_features", Tag::ConstrainedFeaturesIf},
                               {u"multilevel_constrained_feature", Tag::ConstrainedFeatureIf},
                               {u"multilevel_unconstrained_features", Tag::ReleasedFeaturesIf},
                               {u"multilevel_unconstrained_feature", Tag::ReleasedFeatureIf},
                               {u"mc_feature", Tag::Condition},
                               {u"setoptval", Tag::SetOption},
                               {u"msgbox_str_id", Tag::MessageText},
                               {u"force_opt", Tag::ForcedOption},
                               {u"action", Tag::Action},
                               {u"bubble_str_id", Tag::TipText}};
// The empty word is listed so that an element without a value reads as None. Any other word
// missing from the table makes readWord fail, and with it the element that holds it.
constexpr Word<ConstraintAction> kActions[] = {{u"disable", ConstraintAction::Disable},
                                               {u"enable", ConstraintAction::Enable},
                                               {u"", ConstraintAction::None}};
constexpr Word<ConstraintAnswer> kAnswers[] = {{u"displaymsgbox", ConstraintAnswer::MessageBox},
                                               {u"displaybubble", ConstraintAnswer::Bubble},
                                               {u"", ConstraintAnswer::None}};

/// False for a word that isn't known.
template <class Meaning, std::size_t N>
bool readWord(const std::u16string& text, const Word<Meaning> (&words)[N], Meaning& meaning) {
    const auto* const word = std::ranges::find(words, text, &Word<Meaning>::text);
    if (word == std::end(words)) return false;
    // Written only on success, so a failed reading leaves the caller's earlier value in place.
    meaning = word->meaning;
    return true;
}

/// Hands each known child to its reader, until one of them fails. An element that nobody knows is no fault.
template <class Reader>
bool readChildren(const XmlNode& element, Reader reader) {
    for (const XmlNode& child : element.children()) {
        Tag tag{};
        // The reader is called only for names in kTags. When it returns false, the later siblings
        // aren't read at all, so readers return true for whatever should merely be ignored.
        if (readWord(child.name(), kTags, tag) && !reader(tag, child)) return false;
    }
    return true;
}

bool readKeyword(const std::optional<std::u16string>& text, std::u16string& keyword) {
    // A missing value becomes an empty keyword and is accepted. Only more than 255 characters is a
    // failure.
    keyword = text.value_or(u"");
    return keyword.size() <= kLongestKeyword;
}
bool readName(const XmlNode& element, std::u16string& name) {
    const auto attribute = element.attribute(u"name");
    // The attribute has to be there, but it may be empty.
    return attribute && readKeyword(attribute, name);
}
/// 0, which is no text's number, for anything but digits.
bool readNumber(const XmlNode& element, int& number) {
    const std::u16string text = element.value().value_or(u"");
    number = isAllDigits(text) ? leadingNumber(text).value_or(0) : 0;
    // True in every case, so a bad number costs its text and not the whole feature around it.
    // value_or(0) covers digits for which leadingNumber gives no number.
    return true;
}

bool readOptions(const XmlNode& list, std::vector<std::u16string>& options) {
    // Options without a value are left out, and the list itself never fails. Whether an empty list
    // is acceptable is for the caller to decide: records and conditions refuse it, a constrained
    // feature takes it.
    return readChildren(list, [&](Tag tag, const XmlNode& child) {
        const auto text = tag == Tag::Option ? child.value() : std::nullopt;
        if (text) options.push_back(*text);
        return true;
    });
}

bool read(const XmlNode& element, ConstrainedFeature& feature) {
    // The name is read first, and without it the children aren't looked at. After that, only a
    // keyword that is too long or an unknown action makes the entry fail. An opt_name_list that
    // comes twice adds to the same options.
    return readName(element, feature.feature) && readChildren(element, [&](Tag tag, const XmlNode& child) {
               switch (tag) {
                   case Tag::Options:
                       return readOptions(child, feature.compatible);
                   case Tag::MessageText:
                       return readNumber(child, feature.message);
                   case Tag::ForcedOption:
                       return readKeyword(child.value(), feature.forced);
                   case Tag::Action:
                       return readWord(child.value().value_or(u""), kActions, feature.action);
                   case Tag::TipText:
                       return readNumber(child, feature.tip);
                   default:
                       return true;
               }
           });
}

bool read(const XmlNode& element, ReleasedFeature& feature) {
    // Fails in the same cases as a constrained feature, but has no list of compatible options and
    // no message: releasing a feature asks nothing.
    return readName(element, feature.feature) && readChildren(element, [&](Tag tag, const XmlNode& child) {
               switch (tag) {
                   case Tag::SetOption:
                       return readKeyword(child.value(), feature.option);
                   case Tag::Action:
                       return readWord(child.value().value_or(u""), kActions, feature.action);
                   case Tag::TipText:
                       return readNumber(child, feature.tip);
                   default:
                       return true;
               }
           });
}

bool read(const XmlNode& element, FeatureCondition& condition) {
    const XmlNodes lists = element.children();
    // The first child is taken as the list of options, whatever its name is. The check for
    // emptiness must come before front(). A condition without options is refused, since no current
    // option could ever meet it.
    return readName(element, condition.feature) && !lists.empty() &&
           readOptions(lists.front(), condition.options) && !condition.options.empty();
}

// Ties each type of entry to the element that holds it, so that one readList serves four types.
// The general case is the constrained feature: a new type without its own line here would be
// looked for under that tag.
template <class Feature>
constexpr Tag kTagOf = Tag::ConstrainedFeature;
template <>
constexpr Tag kTagOf<ReleasedFeature> = Tag::ReleasedFeature;
template <>
constexpr Tag kTagOf<Conditional<ConstrainedFeature>> = Tag::ConstrainedFeatureIf;
template <>
constexpr Tag kTagOf<Conditional<ReleasedFeature>> = Tag::ReleasedFeatureIf;

template <class Feature>
bool read(const XmlNode& element, Conditional<Feature>& conditional) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        // One condition or feature that can't be read fails the whole conditional, and readList
        // then removes it, half-filled entry included. Keeping it without its only condition would
        // be wrong, because an empty list of conditions holds everywhere.
        if (tag == Tag::Condition) return read(child, conditional.conditions.emplace_back());
        // Feature is the plain type here, so the tag is that of the inner element: a
        // multilevel_unconstrained_feature holds uc_feature elements.
        return tag != kTagOf<Feature> || read(child, conditional.features.emplace_back());
    });
}

/// A list loses the entries that can't be read and is never at fault itself.
template <class Entry>
bool readList(const XmlNode& element, std::vector<Entry>& entries) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        // The entry is filled in place at the end of the list and taken off again if it fails.
        // Returning true lets the next sibling have its turn.
        if (tag == kTagOf<Entry> && !read(child, entries.emplace_back())) entries.pop_back();
        return true;
    });
}

bool read(const XmlNode& element, ConstraintRecord& record) {
    return readChildren(element, [&](Tag tag, const XmlNode& child) {
        switch (tag) {
            case Tag::Answer:
                return readWord(child.value().value_or(u""), kAnswers, record.answer);
            case Tag::Options:
                // An empty list fails the record. A record with no opt_name_list at all is kept,
                // but as it names no option, no choice ever leads to it.
                return readOptions(child, record.options) && !record.options.empty();
            case Tag::ConstrainedFeatures:
                return readList(child, record.constrained);
            case Tag::ReleasedFeatures:
                return readList(child, record.released);
            case Tag::ConstrainedFeaturesIf:
                return readList(child, record.constrainedIf);
            case Tag::ReleasedFeaturesIf:
                return readList(child, record.releasedIf);
            default:
                return true;
        }
    });
}

void read(const XmlNode& element, FeatureConstraints& constraints) {
    readChildren(element, [&](Tag tag, const XmlNode& child) {
        if (tag == Tag::FeatureName) return readKeyword(child.value(), constraints.feature);
        // With three records of which the second is broken, the first is kept and the third never
        // read. A feature_name that stands behind the broken record is lost too, and the caller
        // then drops the whole entry for want of a name.
        if (tag != Tag::Record || read(child, constraints.records.emplace_back())) return true;
        constraints.records.pop_back();
        return false;
    });
}
}  // namespace

std::vector<FeatureConstraints> readConstraints(const XmlNode& document) {
    std::vector<FeatureConstraints> all;
    const XmlNodes sections = document.query(u"//constraints");
    // No section or more than one gives no constraints at all, so sections are never merged or
    // picked from.
    if (sections.size() != 1) return all;
    readChildren(sections.front(), [&](Tag tag, const XmlNode& child) {
        if (tag != Tag::FeatureConstraints) return true;
        read(child, all.emplace_back());
        // Reading reports no failure here, so the result is judged by what it holds: a name and at
        // least one record are both needed. Other features are read on regardless.
        if (all.back().feature.empty() || all.back().records.empty()) all.pop_back();
        return true;
    });
    return all;
}
