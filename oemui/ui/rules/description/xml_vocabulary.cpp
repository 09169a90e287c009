#include "rules/description/xml_vocabulary.h"

#include <algorithm>

#include "text.h"

namespace {
struct Word {
    std::u16string_view text;
    int code;
};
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
constexpr Word kAlertTags[] = {{u"alerts_pmloids", 1},
                               {u"alerts_pmloid", 2},
                               {u"alerts_pmlname", 3},
                               {u"alerts_oidvalue", 4},
                               {u"dependent_alerts_pmloids_list", 5},
                               {u"dependent_alerts_pmloids", 6},
                               {u"alerts_dynamic_pmloid", 7},
                               {u"alerts_msg_list", 8},
                               {u"alerts_msg", 9},
                               {u"cmdlineinfo", 10},
                               {u"cl_param", 11},
                               {u"alerts_range_pmloid", 12}};
constexpr Word kAlertAttributes[] = {
    {u"set_bit", 1},    {u"name", 2},        {u"alert_msg_strid", 3}, {u"severity", 4}, {u"set_val", 5},
    {u"param_name", 6}, {u"param_value", 7}, {u"msg_suffix", 8},      {u"range_hi", 9}, {u"range_lo", 10}};
constexpr Word kActions[] = {{u"disable", 1}, {u"enable", 2}, {u"", 0}};
constexpr Word kUiActions[] = {{u"displaymsgbox", 1}, {u"displaybubble", 2}, {u"", 0}};
constexpr Word kSeverities[] = {{u"error", 1}, {u"warning", 2}, {u"error_h", 3}, {u"warning_h", 4}};
constexpr Word kParameters[] = {
    {u"pu_exepath", 1}, {u"printername", 2}, {u"currlocale", 3}, {u"currpaperid", 4}, {u"", 5}};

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
BOOL findCode(const Word (&words)[N], const WCHAR* text, int* code, int preset) {
    if (!text || !code) return false;
    *code = preset;
    return findCode(words, text, code);
}

BOOL copyWhole(const std::optional<std::u16string>& text, WCHAR* buffer, int capacity) {
    return text && capacity > 0 && copyText(buffer, static_cast<std::size_t>(capacity), *text) == S_OK;
}
}  // namespace

BOOL BXmlGetText(const XmlNode& node, WCHAR* buffer, int capacity) {
    return copyWhole(node.value(), buffer, capacity);
}

BOOL BXmlGetNumber(const XmlNode& node, int* number) {
    const auto text = node.value();
    if (!number || !text) return false;
    const bool digits =
        std::all_of(text->begin(), text->end(), [](WCHAR c) { return c >= u'0' && c <= u'9'; });
    *number = text->empty() ? 0 : digits ? leadingNumber(*text).value_or(-1) : -1;
    return true;
}

BOOL BXmlGetNodeName(const XmlNode& node, WCHAR* buffer, int capacity) {
    return node && copyWhole(node.name(), buffer, capacity);
}

BOOL BXmlGetAttribute(const XmlNode& node, const WCHAR* name, WCHAR* buffer, int capacity) {
    return name && copyWhole(node.attribute(name), buffer, capacity);
}

BOOL BGetConstraintTagCode(const XmlNode& node, int* code) {
    return node && code && findCode(kConstraintTags, node.name(), code);
}
BOOL BGetAlertTagCode(const XmlNode& node, int* code) {
    return node && code && findCode(kAlertTags, node.name(), code);
}
BOOL BGetAlertAttributeCode(const WCHAR* attribute, int* code) {
    return attribute && code && findCode(kAlertAttributes, attribute, code);
}
BOOL BGetActionCode(const WCHAR* text, int* code) {
    return findCode(kActions, text, code, 0);
}
BOOL BGetUiActionCode(const WCHAR* text, int* code) {
    return findCode(kUiActions, text, code, 0);
}
BOOL BGetSeverityCode(const WCHAR* text, int* code) {
    return findCode(kSeverities, text, code, 5);
}
BOOL BGetCmdLineParamCode(const WCHAR* text, int* code) {
    return findCode(kParameters, text, code, 6);
}
