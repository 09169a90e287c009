#include "sheets/option_items.h"

#include <algorithm>

#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/pages.h"

namespace platform::sheets {

namespace {

using controls::Sign;

BYTE typeOf(const OPTITEM& item) {
    return item.pOptType->Type;
}

const OPTPARAM* optionOf(const OPTITEM& item, LONG index) {
    if (!item.pOptType || !item.pOptType->pOptParam || index < 0 || index >= item.pOptType->Count)
        return nullptr;
    return item.pOptType->pOptParam + index;
}

constexpr DWORD kRuleFlags = OPTIF_HIDE | OPTIF_DISABLED | OPTIF_EXT_HIDE | OPTIF_EXT_DISABLED;
constexpr BYTE kOptionRuleFlags = OPTPF_HIDE | OPTPF_DISABLED;

std::span<OPTPARAM> optionsOf(const OPTITEM& item) {
    if (!item.pOptType || !item.pOptType->pOptParam) return {};
    return {item.pOptType->pOptParam, item.pOptType->Count};
}

const EXTCHKBOX* checkBoxOf(const OPTITEM& item) {
    return item.Flags & OPTIF_EXT_IS_EXTPUSH ? nullptr : item.pExtChkBox;
}

}  // namespace

bool hasValue(const OPTITEM& item) {
    return item.pOptType != nullptr && typeOf(item) != TVOT_PUSHBUTTON;
}
/// Some say with the highest number that they have none.
bool hasHelp(const OPTITEM& item) {
    return item.HelpIndex != 0 && item.HelpIndex != 0xFFFFFFFF;
}
bool isText(const OPTITEM& item) {
    return item.pOptType && typeOf(item) == TVOT_EDITBOX;
}

bool isChoice(const OPTITEM& item) {
    if (!item.pOptType) return false;
    const BYTE type = typeOf(item);
    return type == TVOT_2STATES || type == TVOT_3STATES || type == TVOT_LISTBOX || type == TVOT_COMBOBOX;
}

bool isNumber(const OPTITEM& item) {
    if (!item.pOptType) return false;
    const BYTE type = typeOf(item);
    return type == TVOT_UDARROW || type == TVOT_TRACKBAR || type == TVOT_SCROLLBAR;
}

/// The second option's numbers bound the value.
Range rangeOf(const OPTITEM& item) {
    const OPTPARAM* bounds = optionOf(item, 1);
    if (!bounds) return {0, 100};
    const auto low = static_cast<LONG>(bounds->IconID);
    return {low, std::max(low, static_cast<LONG>(bounds->lParam))};
}

std::span<WCHAR> textRoom(const OPTITEM& item) {
    const OPTPARAM* size = optionOf(item, 1);
    if (!isText(item) || !item.pSel || !size) return {};
    return {item.pSel, std::min<std::size_t>(size->IconID, 0x7FFF)};
}

HINSTANCE ItemTexts::moduleOf(const OPTITEM& item) const {
    const bool own = (item.Flags & OPTIF_HAS_POIEXT) && item.pOIExt && item.pOIExt->hInstCaller;
    return own ? item.pOIExt->hInstCaller : module;
}

std::u16string ItemTexts::name(const OPTITEM& item) const {
    return textOf(moduleOf(item), item.pName);
}

std::u16string ItemTexts::option(const OPTITEM& item, int index) const {
    const OPTPARAM* option = optionOf(item, index);
    return option ? textOf(moduleOf(item), option->pData) : std::u16string();
}

std::u16string ItemTexts::value(const OPTITEM& item) const {
    if (!hasValue(item)) return {};
    std::u16string result;
    if (isChoice(item)) {
        result = option(item, item.Sel);
    } else if (typeOf(item) == TVOT_CHKBOX) {
        result = systemText(item.Sel ? u"Yes" : u"No");
    } else {
        const std::span<WCHAR> typed = textRoom(item);
        result = isText(item) ? std::u16string(typed.begin(), std::find(typed.begin(), typed.end(), u'\0'))
                              : toUtf16(std::to_string(item.Sel));
        const std::u16string unit = option(item, 0);
        if (!unit.empty() && !result.empty()) result += (unit.front() == u' ' ? u"" : u" ") + unit;
    }
    const EXTCHKBOX* box = checkBoxOf(item);
    if (!box || !(item.Flags & OPTIF_ECB_CHECKED) || (item.Flags & OPTIF_EXT_HIDE)) return result;
    const std::u16string checked = textOf(moduleOf(item), box->pCheckedName);
    const std::u16string between = box->pSeparator ? textOf(moduleOf(item), box->pSeparator) : u", ";
    if (checked.empty()) return result;
    if (box->Flags & ECBF_CHECKNAME_ONLY) return checked;
    return box->Flags & ECBF_CHECKNAME_AT_FRONT ? checked + between + result : result + between + checked;
}

std::u16string ItemTexts::line(const OPTITEM& item) const {
    std::u16string words = name(item);
    const std::u16string held = value(item);
    while (!words.empty() && !held.empty() && (words.back() == u':' || words.back() == u' '))
        words.pop_back();
    return held.empty() ? words : words + u": " + held;
}

Sign signOf(BYTE flags) {
    if (flags & OPTPF_OVERLAY_STOP_ICON) return Sign::Stop;
    if (flags & OPTPF_OVERLAY_NO_ICON) return Sign::No;
    return flags & OPTPF_OVERLAY_WARNING_ICON ? Sign::Warning : Sign::None;
}

Sign signOf(const OPTITEM& item) {
    if (item.Flags & OPTIF_OVERLAY_STOP_ICON) return Sign::Stop;
    if (item.Flags & OPTIF_OVERLAY_WARNING_ICON) return Sign::Warning;
    const OPTPARAM* chosen = isChoice(item) ? optionOf(item, item.Sel) : nullptr;
    return chosen ? signOf(chosen->Flags) : Sign::None;
}

std::vector<bool> shownItems(std::span<const OPTITEM> items) {
    std::vector<bool> result(items.size());
    int hiddenLevel = 256;
    for (std::size_t index = 0; index < items.size(); ++index) {
        if (items[index].Level > hiddenLevel) continue;
        const bool hidden = (items[index].Flags & OPTIF_HIDE) != 0;
        hiddenLevel = hidden ? items[index].Level : 256;
        result[index] = !hidden;
    }
    for (std::size_t index = items.size(); index-- > 0;) {
        if (!result[index] || items[index].pOptType) continue;
        bool hasEntries = false;
        bool showsEntry = false;
        for (std::size_t below = index + 1; below < items.size() && items[below].Level > items[index].Level;
             ++below) {
            hasEntries = true;
            showsEntry = showsEntry || result[below];
        }
        if (hasEntries && !showsEntry) result[index] = false;
    }
    return result;
}

ItemValue valueOf(const OPTITEM& item) {
    ItemValue value;
    value.checked = (item.Flags & OPTIF_ECB_CHECKED) != 0;
    if (isText(item)) {
        const std::span<WCHAR> typed = textRoom(item);
        value.text.assign(typed.begin(), std::find(typed.begin(), typed.end(), u'\0'));
    } else {
        value.selection = item.Sel;
    }
    return value;
}

void setValue(OPTITEM& item, const ItemValue& value) {
    item.Flags = value.checked ? item.Flags | OPTIF_ECB_CHECKED : item.Flags & ~OPTIF_ECB_CHECKED;
    if (!isText(item)) {
        item.Sel = value.selection;
        return;
    }
    const std::span<WCHAR> room = textRoom(item);
    if (room.empty()) return;
    const std::size_t copied = std::min(value.text.size(), room.size() - 1);
    std::copy_n(value.text.begin(), copied, room.begin());
    room[copied] = 0;
}

ItemRules rulesOf(const OPTITEM& item) {
    ItemRules rules{item.Flags & kRuleFlags, {}};
    for (const OPTPARAM& option : optionsOf(item))
        rules.options.push_back(static_cast<BYTE>(option.Flags & kOptionRuleFlags));
    return rules;
}

void setRules(OPTITEM& item, const ItemRules& rules) {
    item.Flags = (item.Flags & ~kRuleFlags) | rules.flags;
    const std::span<OPTPARAM> options = optionsOf(item);
    for (std::size_t i = 0; i < std::min(options.size(), rules.options.size()); ++i)
        options[i].Flags = static_cast<BYTE>((options[i].Flags & ~kOptionRuleFlags) | rules.options[i]);
}

}  // namespace platform::sheets
