/*
 * Translates a description's words into numbers by exact comparison with small tables. Results go
 * through a pointer, and the return value says whether there was one. For an unknown tag the
 * caller's number stays as it was; for an unknown action it becomes 0, since the lookup for plain
 * strings clears it first.
 */
#include "rules/description/xml_vocabulary.h"

#include <algorithm>

#include "text.h"

namespace {
struct Word {
    std::u16string_view text;
    int code;
};
// The codes must match ConstraintTag. They don't follow the order here: "unconstrained_features"
// is 18, "unconstrained_feature" is 11.
constexpr Word kConstraintTags[] = {{u"constraints", 1},
                                    {u"feature_constraints", 2},
                                    {u"feature_name", 3},
                                    {u"constraint_rec", 4},
                                    {u"opt_group", 5},
                                    {u"opt_name_list", 6},
                                    {u"opt_listitem", 7},
                                    {u"ui_action", 8},
                                    {u"constrained_features", 9},
                                    {u"constrained_feature", 10},
                                    {u"unconstrained_features", 18},
                                    {u"uc_feature", 12},
                                    {u"setoptval", 13},
                                    {u"msgbox_str_id", 14},
                                    {u"force_opt", 15},
                                    {u"action", 16},
                                    {u"bubble_str_id", 17},
                                    {u"unconstrained_feature", 11},
                                    {u"multilevel_constrained_features", 19},
                                    {u"multilevel_constrained_feature", 20},
                                    {u"multilevel_unconstrained_features", 21},
                                    {u"multilevel_unconstrained_feature", 22},
                                    {u"mc_feature", 23}};
// The empty word makes an empty action a success with code 0; an unknown one also stores 0 but
// returns FALSE.
constexpr Word kActions[] = {{u"disable", 1}, {u"enable", 2}, {u"", 0}};
constexpr Word kUiActions[] = {{u"displaymsgbox", 1}, {u"displaybubble", 2}, {u"", 0}};

template <std::size_t N>
BOOL findCode(const Word (&words)[N], std::u16string_view text, int* code) {
    for (const Word& word : words) {
        if (word.text != text) continue;
        *code = word.code;
        return true;
    }
    return false;
}
template <std::size_t N>
BOOL findCode(const Word (&words)[N], const WCHAR* text, int* code) {
    if (!text || !code) return false;
    *code = 0;
    // The explicit view picks the overload above; passing the pointer on would call this one again
    // without end.
    return findCode(words, std::u16string_view(text), code);
}
}  // namespace

// "12" gives 12, "-3" and "12a" give -1, as do digits that leadingNumber() has no result for.
// Emptiness is tested first because all_of() holds for an empty text, which counts as 0. Without a
// text, the number stays untouched.
BOOL BXmlGetNumber(const XmlNode& node, int* number) {
    const auto text = node.value();
    if (!number || !text) return false;
    const bool digits =
        std::all_of(text->begin(), text->end(), [](WCHAR c) { return c >= u'0' && c <= u'9'; });
    *number = text->empty() ? 0 : digits ? leadingNumber(*text).value_or(-1) : -1;
    return true;
}

BOOL BGetConstraintTagCode(const XmlNode& node, int* code) {
    return node && code && findCode(kConstraintTags, node.name(), code);
}
BOOL BGetActionCode(const WCHAR* text, int* code) {
    return findCode(kActions, text, code);
}
BOOL BGetUiActionCode(const WCHAR* text, int* code) {
    return findCode(kUiActions, text, code);
}
