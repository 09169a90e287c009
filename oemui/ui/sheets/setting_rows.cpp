#include "sheets/setting_rows.h"

#include <commctrl.h>
#include <algorithm>

#include "options/feature_tests.h"
#include "rules/document_options.h"
#include "rules/feature_questions.h"
#include "rules/paper/paper_rules.h"
#include "sheets/settings_hooks.h"
#include "string_table.h"
#include "windows/window_tools.h"

namespace {
constexpr int kCustomPaperText = 1018;

/// Whoever moves in it keeps his place when nothing changes.
void setFieldText(HWND field, const std::u16string& text) {
    if (windowText(field) != text) SetWindowTextW(field, text.c_str());
}

void setState(HWND control, bool shown, bool enabled) {
    if (!control) return;
    EnableWindow(control, shown && enabled);
    ShowWindow(control, shown ? SW_SHOWNA : SW_HIDE);
}
}  // namespace

SettingRows::SettingRows(CZVUiContext& shared, HWND window, std::span<const SettingRow> table,
                         std::vector<SettingsHooks*> asked)
    : sheet(shared), dialog(window), parts(std::move(asked)) {
    change(table);
}

void SettingRows::change(std::span<const SettingRow> others) {
    const auto earlierNote = [&](const SettingRow& row) -> const Note* {
        const auto same = std::ranges::find_if(rows, [&](const SettingRow& each) {
            return each.control == row.control && each.read == row.read && each.words.read == row.words.read;
        });
        return same == rows.end() ? nullptr : &notes[placeOf(*same)];
    };
    std::vector<Note> kept;
    locked.clear();
    for (const SettingRow& row : others) {
        const Note* const earlier = earlierNote(row);
        kept.push_back(earlier ? *earlier : noteOf(row));
        locked.push_back(row.lock && sheet.core && BIsSettingLocked(sheet.core->hPrinter, row.lock));
        if (row.kind == RowKind::Number || row.words.isNumber) {
            readFromLeft(control(row.control));
            numbers[row.control].attach(control(row.control));
        }
        if (const auto longest = lettersOf(row)) SendMessageW(control(row.control), EM_LIMITTEXT, longest, 0);
    }
    const auto stays = [&](const SettingRow& row) {  // with the focus, where it has that
        return std::ranges::find(others, row.control, &SettingRow::control) != others.end();
    };
    for (const SettingRow& row : rows) {
        if (stays(row)) continue;
        for (const int id : {row.control, row.label, row.partner}) setState(control(id), false, false);
    }
    rows = others;
    notes = std::move(kept);
    typed = nullptr;
    lists.forget();
}

/// That people may type; 0 for any number of them.
std::size_t SettingRows::lettersOf(const SettingRow& row) const {
    if (row.kind != RowKind::Number) return static_cast<std::size_t>(row.words.longest);
    const auto [minimum, maximum] = rangeOf(row);
    if (minimum >= maximum) return 0;
    return std::max(formatText(u"%d", {minimum}).size(), formatText(u"%d", {maximum}).size());
}

const SettingRow* SettingRows::rowOf(int id) const {
    const auto row = std::find_if(rows.begin(), rows.end(), [&](const SettingRow& each) {
        return id && (each.control == id || each.partner == id);
    });
    return row == rows.end() ? nullptr : &*row;
}

const OPTITEM* itemOf(const CZVUiContext& sheet, const SettingRow& row) {
    const OptionItems options = sheet.options();
    if (row.item != DMPUB_NONE) return options.findById(row.item);
    if (row.feature) return options.find(*row.feature);
    return row.keyword.empty() ? nullptr : options.find(row.keyword);
}

// --- texts

std::u16string SettingRows::textOf(const SettingRow& row, const RowText& text) const {
    if (text.number == RowText::kNameOfFeature) {
        const OPTITEM* const item = itemOf(row);
        return item && !IS_INTRESOURCE(item->pName) ? item->pName : std::u16string();
    }
    if (text.number == RowText::kNameOfOption) {
        const OPTITEM* const item = itemOf(row);
        const auto value = valueOf(row);
        const OPTPARAM* const option = item && value ? optionAt(*item, *value) : nullptr;
        return option && nameOf(*option) ? nameOf(*option) : std::u16string();
    }
    return text.english ? translationOr(sheet.texts.get(), text.number, text.english)
                        : sheet.text(text.number);
}

void SettingRows::setText(const SettingRow& row) const {
    const RowText text = row.textFor ? row.textFor(sheet) : row.text;
    if (text.number == RowText::kNone) return;
    const HWND window = control(row.label ? row.label : row.control);
    const std::u16string words = textOf(row, text);
    if (windowText(window) != words) SetWindowTextW(window, words.c_str());
}

void SettingRows::setTexts() const {
    for (const SettingRow& row : rows) setText(row);
}

std::optional<int> SettingRows::helpTopic(const SettingRow& row, int control) const {
    if (isLocked(row)) return kLockedHelpTopic;
    if (row.partnerHelp && control == row.partner) return row.partnerHelp;
    const RowHelp help = row.helpFor ? row.helpFor(sheet) : row.help;
    const OPTITEM* const item = help.other    ? sheet.options().find(*help.other)
                                : help.ofItem ? itemOf(row)
                                              : nullptr;
    if (item && item->HelpIndex) return static_cast<int>(item->HelpIndex);
    return help.topic >= 0 ? std::optional(help.topic) : std::nullopt;
}

// --- from the sheet to the controls

/// Some features end with an entry that only leads to a help topic.
int SettingRows::choicesOf(const OPTITEM& item) const {
    const auto feature = keywordOf(item);
    const auto keywords = feature ? sheet.options().keywords(*feature) : std::vector<std::u16string>();
    return optionCount(item) - (!keywords.empty() && keywords.back() == u"HelpIndex");
}

void SettingRows::judgeOptions() {
    std::vector<const OPTITEM*> items;
    const auto add = [&](const OPTITEM* item) {
        if (item && std::ranges::find(items, item) == items.end()) items.push_back(item);
    };
    for (const SettingRow& row : rows) {
        if (!row.onlyPossible || isLocked(row)) continue;
        add(itemOf(row));
        for (const Feature feature : row.givingWay) add(sheet.options().find(feature));
    }
    ruledOut = impossibleOptions(sheet, items);
}

bool SettingRows::isOffered(const SettingRow& row) const {
    const bool overOption = !row.read && (row.item != DMPUB_NONE || row.feature || !row.keyword.empty());
    const OPTITEM* const item = overOption ? itemOf(row) : nullptr;
    return !(overOption && !(item && choicesOf(*item) > 0)) &&
           !(row.needs && !exists(sheet.options(), *row.needs)) && !(row.isShown && !row.isShown(sheet)) &&
           !(row.applies && !row.applies(sheet)) &&
           std::ranges::all_of(parts, [&](const SettingsHooks* part) { return part->isShown(row); });
}

/// What one button stands for may be an option that can't be had now.
bool SettingRows::isOptionLocked(const SettingRow& row) const {
    const OPTITEM* const item =
        row.kind == RowKind::Radio || row.kind == RowKind::Check ? itemOf(row) : nullptr;
    const int value = item ? valueOf(row).value_or(item->Sel) : 0;
    const OPTPARAM* const option = item && value != item->Sel ? optionAt(*item, value) : nullptr;
    return option && (option->Flags & OPTPF_DISABLED || (row.onlyPossible && ruledOut.contains(option)));
}

bool SettingRows::isEnabled(const SettingRow& row) const {
    const OPTITEM* const item = itemOf(row);
    return !isOptionLocked(row) && !isLocked(row) && !(item && item->Flags & OPTIF_DISABLED) &&
           !(row.isEnabled && !row.isEnabled(sheet)) &&
           std::ranges::all_of(parts, [&](const SettingsHooks* part) { return part->isEnabled(row); });
}

std::optional<int> SettingRows::current(const SettingRow& row) const {
    for (const SettingsHooks* const part : parts)
        if (const auto own = part->ownValue(row)) return own;
    if (row.read) return row.read(sheet);
    if (const OPTITEM* const item = itemOf(row)) return item->Sel;
    return row.field ? std::optional(row.field.read(sheet.workingSettings)) : std::nullopt;
}

std::optional<int> SettingRows::valueOf(const SettingRow& row) const {
    if (!row.option) return row.value;
    const OPTITEM* const item = itemOf(row);
    const auto keyword = item ? keywordOf(*item) : std::nullopt;
    return keyword ? sheet.options().indexOfKeyword(row.option, *keyword) : std::nullopt;
}

ListEntries SettingRows::entriesOf(const SettingRow& row) const {
    ListEntries entries;
    for (const ListChoice& choice : row.choices) entries.push_back({textOf(row, choice.text), choice.value});
    const OPTITEM* const item = itemOf(row);
    if (!item || !row.choices.empty()) return entries;
    for (int i = 0; i < choicesOf(*item); ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        const bool isHidden = option && i != item->Sel &&
                              (option->Flags & (OPTPF_HIDE | OPTPF_DISABLED) ||
                               (row.onlyPossible && ruledOut.contains(option)));
        // One blank is the name of a place that nothing took.
        if (option && nameOf(*option) && !isHidden && textAt(nameOf(*option)) != u" ")
            entries.push_back({nameOf(*option), i});
    }
    if (row.item == DMPUB_FORMNAME) offerOwnSizes(*item, entries);
    return entries;
}

/// The driver's paper of any size can't be told one by a person, so it only shows what a program asked for.
void SettingRows::offerOwnSizes(const OPTITEM& papers, ListEntries& entries) const {
    const auto keywords = sheet.options().keywords(Feature::PaperSize);
    std::erase_if(entries, [&](const ListEntry& entry) {
        const auto place = static_cast<std::size_t>(entry.value);
        return entry.value != papers.Sel && place < keywords.size() && isOfAnySize(keywords[place]) &&
               !isUsersForm(sheet, entry.text);
    });
    if (hasOwnSizeEntry(sheet)) entries.push_back({sheet.text(kCustomPaperText), kCustomPaperEntry});
}

void SettingRows::fill(const SettingRow& row, const ListEntries& entries) {
    if (row.kind == RowKind::OpenList)
        lists.fillBox(control(row.control), entries, sheet.pictures, row.mark);
    else if (&row != typed)
        lists.fill(control(row.control), entries);
}

std::pair<int, int> SettingRows::rangeOf(const SettingRow& row) const {
    if (row.range) return row.range(sheet);
    const OPTITEM* const item = itemOf(row);
    if (row.minimum < row.maximum || !item) return {row.minimum, row.maximum};
    return {0, choicesOf(*item) - 1};
}

void SettingRows::showNumber(const SettingRow& row, int value) const {
    const HWND field = control(row.control), partner = control(row.partner);
    if (&row != typed) setFieldText(field, formatText(u"%d", {value}));
    if (!partner) return;
    WCHAR name[32] = {};
    GetClassNameW(partner, name, static_cast<int>(std::size(name)));
    const auto [minimum, maximum] = rangeOf(row);
    if (equalNoCase(textIn(name), textAt(UPDOWN_CLASSW))) {
        SendMessageW(partner, UDM_SETRANGE32, static_cast<WPARAM>(minimum), maximum);
        SendMessageW(partner, UDM_SETPOS32, 0, value);
        return;
    }
    const SCROLLINFO range{sizeof range, SIF_RANGE | SIF_POS, minimum, maximum, 0, value, 0};
    SetScrollInfo(partner, SB_CTL, &range, TRUE);
}

void SettingRows::show(const SettingRow& row) const {
    const HWND window = control(row.control);
    if (row.textFor) setText(row);
    const bool offered = isOffered(row), enabled = offered && isEnabled(row);
    for (const int id : {row.control, row.label, row.partner}) setState(control(id), offered, enabled);
    const bool isLeftAlone = &row == typed && row.kind != RowKind::Number;
    const bool isOpen = row.kind == RowKind::List && isDroppedDown(window);
    if (!offered || isLeftAlone || isOpen) return;
    if (row.kind == RowKind::Words) return setFieldText(window, row.words.read(sheet));
    const auto value = current(row);
    if (!value) return;
    switch (row.kind) {
        case RowKind::List:
        case RowKind::OpenList:
            lists.select(window, *value);
            break;
        case RowKind::Check:
        case RowKind::Radio:
            SendMessageW(window, BM_SETCHECK, valueOf(row) == value ? BST_CHECKED : BST_UNCHECKED, 0);
            break;
        case RowKind::Slider: {
            const auto [minimum, maximum] = rangeOf(row);
            SendMessageW(window, TBM_SETRANGEMIN, FALSE, minimum);
            SendMessageW(window, TBM_SETRANGEMAX, FALSE, maximum);
            SendMessageW(window, TBM_SETPOS, TRUE, *value);
            break;
        }
        case RowKind::Number:
            showNumber(row, *value);
            break;
        case RowKind::Words:
        case RowKind::Button:
        case RowKind::Text:
        case RowKind::Group:
            break;
    }
}

// --- from the controls to the sheet

std::optional<int> SettingRows::shown(const SettingRow& row) const {
    const HWND window = control(row.control);
    const auto value = valueOf(row);
    switch (row.kind) {
        case RowKind::List:
        case RowKind::OpenList:
            return lists.selected(window);
        case RowKind::Check:
            if (SendMessageW(window, BM_GETCHECK, 0, 0) == BST_CHECKED) return value;
            return value ? std::optional(*value == 0 ? 1 : 0) : std::nullopt;
        case RowKind::Radio:
            return SendMessageW(window, BM_GETCHECK, 0, 0) == BST_CHECKED ? value : std::nullopt;
        case RowKind::Slider:
            return static_cast<int>(SendMessageW(window, TBM_GETPOS, 0, 0));
        case RowKind::Number: {
            WCHAR text[32] = {};
            GetWindowTextW(window, text, static_cast<int>(std::size(text)));
            auto number = text[0] ? leadingNumber(textIn(text)) : row.ifEmpty;
            if (number == 0 && row.zeroIsEmpty) number = row.ifEmpty;
            const auto [minimum, maximum] = rangeOf(row);
            if (number > maximum && row.ifBeyond) number = row.ifBeyond;
            return number ? std::optional(std::clamp(*number, minimum, maximum)) : std::nullopt;
        }
        default:
            return {};
    }
}

void SettingRows::store(const SettingRow& row, int value) {
    if (row.choose) return row.choose(sheet, value);
    if (const OPTITEM* const item = itemOf(row)) {
        ChangeableItems options = sheet.options();
        if (item->DMPubID != DMPUB_NONE)
            options.selectById(item->DMPubID, value);
        else if (optionAt(*item, value) && item->Sel != value)
            options.apply(*item, {.select = value, .unmarked = value});
    }
    if (row.field) row.field.write(sheet.workingSettings, value);
}

void SettingRows::startTyping(const SettingRow& row) {
    typed = &row;
    if (row.kind != RowKind::Words || !row.words.takes) return;
    const HWND field = control(row.control);
    const std::u16string whole = windowText(field);
    const auto cleaned = [&](std::u16string words) {
        std::erase_if(words, [&](WCHAR letter) { return !row.words.takes(letter); });
        return words;
    };
    if (cleaned(whole) == whole) return;
    DWORD place = 0;
    SendMessageW(field, EM_GETSEL, reinterpret_cast<WPARAM>(&place), 0);
    place = static_cast<DWORD>(cleaned(whole.substr(0, place)).size());
    SetWindowTextW(field, cleaned(whole).c_str());
    SendMessageW(field, EM_SETSEL, place, place);
}

bool SettingRows::storeWords(const SettingRow& row) const {
    const std::u16string words = windowText(control(row.control));
    if (words == row.words.read(sheet)) return false;
    row.words.write(sheet, words);
    return true;
}

SettingRows::Note SettingRows::noteOf(const SettingRow& row) const {
    return {row.read ? row.read(sheet) : std::nullopt,
            row.words.read ? row.words.read(sheet) : std::u16string()};
}

void SettingRows::noteValues() {
    std::ranges::transform(rows, notes.begin(), [&](const SettingRow& row) { return noteOf(row); });
}

bool SettingRows::isTypedAnew(const SettingRow& row) const {
    if (row.kind == RowKind::Words) return windowText(control(row.control)) != row.words.read(sheet);
    return row.kind == RowKind::Number && shown(row) != current(row);
}

bool SettingRows::hasChanged(const SettingRow& row) const {
    const auto hasFeatureChanged = [&](Feature feature) {
        const OPTITEM* const item = sheet.options().find(feature);
        return item && ::hasChanged(sheet, *item);
    };
    if (&row == typed && isTypedAnew(row)) return true;
    if (std::ranges::any_of(row.inDialog, hasFeatureChanged)) return true;
    if (row.hasChanged) return row.hasChanged(sheet);
    if (std::ranges::any_of(row.alsoShows, hasFeatureChanged)) return true;
    if (row.words.read) return row.words.read(sheet) != notes[placeOf(row)].words;
    if (const OPTITEM* const item = itemOf(row)) return ::hasChanged(sheet, *item);
    if (row.read && !row.field) return row.read(sheet) != notes[placeOf(row)].value;
    const PrivateDevmode* const stored = sheet.storedSettings();
    return row.field && stored && row.field.read(*stored) != row.field.read(sheet.workingSettings);
}
