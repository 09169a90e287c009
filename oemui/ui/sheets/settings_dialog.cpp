#include "sheets/settings_dialog.h"

#include <commctrl.h>
#include <algorithm>

#include "child_area.h"
#include "components/resource_files.h"
#include "resources/page_controls.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/excludable_options.h"
#include "rules/layout/layout_choices.h"
#include "rules/paper/page_papers.h"
#include "rules/trees/tree_rules.h"
#include "sheets/drawn_entry.h"
#include "sheets/settings_group.h"
#include "windows/tip_sign.h"
#include "windows/window_tools.h"

INT_PTR SettingsDialog::showModal(HWND owner, DialogTemplate dialog) {
    isModal = true;
    return Dialog::showModal(sheet.module, owner, dialog.usual, dialog.mirrored);
}

void SettingsDialog::setText(HWND control, int number) const {
    const std::u16string text = sheet.text(number);
    if (windowText(control) != text) SetWindowTextW(control, text.c_str());
}

std::vector<SettingsHooks*> SettingsDialog::parts() {
    std::vector<SettingsHooks*> parts(groups.begin(), groups.end());
    parts.push_back(this);
    return parts;
}

std::vector<SettingRow> SettingsDialog::allRows() const {
    std::vector<SettingRow> all;
    for (const SettingsGroup* const group : groups) std::ranges::copy(group->rows(), std::back_inserter(all));
    std::ranges::copy(rows(), std::back_inserter(all));
    return all;
}

BOOL SettingsDialog::onInit() {
    settings.reset();
    places = {};
    freeHeight = 0;
    picture.open(window);
    takeRows();
    for (SettingsHooks* const part : parts()) part->onOpen();
    refresh();
    return TRUE;
}

void SettingsDialog::takeRows() {
    hasOldRows = false;
    places.restore();
    for (SettingsHooks* const part : parts()) part->makeRows();
    std::vector<SettingRow> rows = allRows();
    if (settings)
        settings->change(rows);
    else
        settings.emplace(sheet, window, rows, parts());
    table = std::move(rows);  // in their places
    notePlaces();
    settings->setTexts();
    keepArrowKeysInChoices();
}

/// Arrow keys go round in a group of controls, and may change what they reach. Only radio buttons share one.
void SettingsDialog::keepArrowKeysInChoices() const {
    bool wasAlone = false;
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const SettingRow* const row = settings->rowOf(GetDlgCtrlID(child));
        const bool isRadio = (SendMessageW(child, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON) != 0;
        const bool isChoice = row && (isRadio || row->kind == RowKind::Slider);
        const bool isAlone = row && !isChoice && row->kind != RowKind::Text && row->kind != RowKind::Group;
        if (isAlone || (wasAlone && !isChoice))
            SetWindowLongW(child, GWL_STYLE, GetWindowLongW(child, GWL_STYLE) | static_cast<LONG>(WS_GROUP));
        wasAlone = isAlone;
    }
}

/// The same with its own topics, but for what is locked.
std::optional<int> SettingsDialog::helpTopic(int id) const {
    constexpr int kPictureTopic = 14060;
    if (PictureArea::isPicture(id)) return kPictureTopic;
    const auto row = std::find_if(table.begin(), table.end(), [&](const SettingRow& each) {
        return id && (each.control == id || each.partner == id || each.label == id);
    });
    const auto own = Dialog::helpTopic(id);
    return row == table.end() || (own && !settings->isLocked(*row)) ? own : settings->helpTopic(*row, id);
}

std::u16string SettingsDialog::helpFile() const {
    if (!sheet.core) return {};
    return helpFilePath(sheet.core->hPrinter, HelpFile::PopUps).value_or(std::u16string());
}

void SettingsDialog::refresh() {
    if (!settings || isRefreshing) return;
    const HWND focus = GetFocus();
    isRefreshing = true;
    if (hasOldRows) takeRows();
    // The paper may be that of single pages; all other settings go by the document's.
    const auto isPaper = [](const SettingRow& row) {
        return row.item == DMPUB_DEFSOURCE || row.item == DMPUB_MEDIATYPE;
    };
    showRows(isPaper);
    {
        const DocumentsPaper paper(sheet);
        showRows(std::not_fn(isPaper));
    }
    showCaptions();  // the dialog's own come before those of a group
    for (SettingsHooks* const part : parts()) part->onShow();
    if (picture.isOpen()) {
        PreviewSettings shown = picture.describe();
        describePicture(shown);
        picture.show(shown);
    }
    closeGaps();
    showSigns();
    tellWhetherChanged();
    isRefreshing = false;
    // Who left a list by the tab key may be on his way to what the choice disabled.
    if (focus && !GetFocus()) {
        const HWND next = IsWindowEnabled(focus) ? focus : GetNextDlgTabItem(window, focus, FALSE);
        SendMessageW(window, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(next), TRUE);
    }
}

void SettingsDialog::showRows(const std::function<bool(const SettingRow& row)>& wanted) {
    if (std::ranges::none_of(table, wanted)) return;
    settings->judgeOptions();
    for (const SettingRow& row : table) {
        if (!wanted(row)) continue;
        if ((row.kind == RowKind::List || row.kind == RowKind::OpenList) && settings->isOffered(row)) {
            ListEntries entries = settings->entriesOf(row);
            for (const SettingsHooks* const part : parts()) part->changeEntries(row, entries);
            settings->fill(row, entries);
        }
        settings->show(row);
    }
}

void SettingsDialog::stretchControls(LONG from, LONG to) {
    places.restore();
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto area = childArea(window, child);
        if (!area) continue;
        int left = MulDiv(area->left, to, from), right = MulDiv(area->right, to, from);
        const int id = GetDlgCtrlID(child), width = area->right - area->left;
        if (id == IDC_BTN_PREVIEW_LAND || id == IDC_BTN_PREVIEW_PORT) {  // in proportion to its button
            left += (right - left - width) / 2;
            right = left + width;
        }
        setWindowBounds(child, left, area->top, right - left, area->bottom - area->top);
    }
    notePlaces();
    if (!settings) return;
    closeGaps();
    showSigns();
}

/// Signs beside controls come and go with what is chosen, and have no places of their own.
void SettingsDialog::notePlaces() {
    removeOtherTipSigns(window, nullptr);
    places = ControlPlaces(window, fixedControls());
}

void SettingsDialog::closeGaps() {
    constexpr int kFrame = 4;
    for (const SettingRow& row : table) {
        if (row.kind != RowKind::OpenList || !settings->isOffered(row)) continue;
        const HWND list = control(row.control);
        const auto lines = std::max<LRESULT>(SendMessageW(list, LB_GETCOUNT, 0, 0), 1);
        places.setNeeded(list, static_cast<int>(lines * SendMessageW(list, LB_GETITEMHEIGHT, 0, 0)) + kFrame);
    }
    const int free = places.closeGaps();
    if (isModal) makeLower(free);
}

/// Why constraints limit a setting: one sign for all controls that show it, beside one that is locked.
void SettingsDialog::showSigns() const {
    struct Sign {
        HWND control;
        std::u16string tip;
    };
    std::vector<Sign> signs;
    for (const SettingRow& row : table) {
        const OPTITEM* item = settings->itemOf(row);
        if (!item && row.needs) item = sheet.options().find(*row.needs);
        const HWND shown = control(row.control);
        if (!item || !shown || row.kind == RowKind::Group || !sheet.constraints || !settings->isOffered(row))
            continue;
        const std::u16string tip = sheet.constraints->tipFor(*item);
        const auto same = std::ranges::find(signs, tip, &Sign::tip);
        if (same == signs.end())
            signs.push_back({shown, tip});
        else if (IsWindowEnabled(same->control) && !IsWindowEnabled(shown))
            same->control = shown;
    }
    const std::u16string title = sheet.text(kFeatureTip);
    for (const SettingRow& row : table) {
        const auto sign = std::ranges::find(signs, control(row.control), &Sign::control);
        showTipSign(control(row.control), sign == signs.end() ? std::u16string() : sign->tip,
                    sheet.rightToLeft ? SignSide::Right : SignSide::Left, title);
    }
}

/// A page keeps the size of its sheet.
void SettingsDialog::makeLower(int free) {
    const int more = free - std::exchange(freeHeight, free);
    RECT area;
    if (more == 0 || !GetWindowRect(window, &area)) return;
    SetWindowPos(window, nullptr, 0, 0, area.right - area.left, area.bottom - area.top - more,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool SettingsDialog::hasChangedRows() const {
    return settings && std::any_of(table.begin(), table.end(),
                                   [&](const SettingRow& row) { return settings->hasChanged(row); });
}

// --- choices

void SettingsDialog::takeChoice(const SettingRow& row) {
    const auto value = settings->shown(row);
    const bool isAnother = value && (value != settings->current(row) || row.takesAgain);
    if (isAnother && *value < 0 && row.kind == RowKind::List)
        for (SettingsHooks* const part : parts()) part->onOwnEntry(row, *value);
    else if (isAnother)
        choose(row, *value);
    refresh();  // also what was typed beyond the limits
}

void SettingsDialog::choose(const SettingRow& row, int value) {
    if (value == settings->current(row) && !row.takesAgain) return;
    EarlierChoices before(sheet);
    if (!take(row, value) || !before.areLocksKept(window)) return before.putBack();
    for (SettingsHooks* const part : parts()) part->onAccepted(row);
}

bool SettingsDialog::take(const SettingRow& row, int value) {
    const auto before = layoutChoices(sheet);
    const auto others = excludableOptions(sheet);
    if (std::ranges::all_of(parts(), [&](SettingsHooks* part) { return part->mayChoose(row, value); })) {
        settings->store(row, value);
        if (!acceptsConstraints()) return false;
        runMacros(row);
        for (SettingsHooks* const part : parts()) part->onChosen(row);
        BApplyChangeRules(sheet);
    }
    if (!row.choosesAll) {
        settleLayout(sheet, before);
        settleExcluded(sheet, others, settings->itemOf(row));
    }
    return acceptsConstraints();
}

bool SettingsDialog::acceptsConstraints() const {
    return !sheet.constraints || sheet.constraints->accept(window);
}

void SettingsDialog::runMacros(const SettingRow& row) {
    const auto wants = [&](const SettingsHooks* part) { return part->hasMacros(row); };
    if (!row.macro || !std::ranges::all_of(parts(), wants)) return;
    const OPTITEM* const item = settings->itemOf(row);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    if (textAt(row.macro) != kMacrosOfFeature)
        runMacro(sheet, row.macro);
    else if (feature)
        runNodeMacros(sheet, *feature);
}

void SettingsDialog::storeTyped() {
    if (settings) takeTyped(settings->endTyping());
}

void SettingsDialog::followTyping() {
    if (settings) takeTyped(settings->typedIn());
}

void SettingsDialog::takeTyped(const SettingRow* row) {
    if (!row) return;
    if (row->kind == RowKind::Number) return takeChoice(*row);
    // A name typed into a list is no choice, though an entry may have it.
    if (row->kind == RowKind::Words && settings->storeWords(*row))
        for (SettingsHooks* const part : parts()) part->onChosen(*row);
    refresh();
}

void SettingsDialog::pressed(int id) {
    for (SettingsHooks* const part : parts()) part->onButton(id);
    refresh();
}

/// A list tells of each choice, and then of one that it didn't show yet. It also shows an entry whose name
/// somebody types.
bool SettingsDialog::isChoice(const SettingRow& row, int code) const {
    const auto entry = settings->shown(row);
    const bool wasShown =
        entry && (settings->typedIn() == &row || (row.takesAgain && entry == settings->current(row)));
    return code == CBN_SELCHANGE || (code == CBN_SELENDOK && wasShown);
}

bool SettingsDialog::onList(const SettingRow& row, int code) {
    const HWND list = control(row.control);
    if (code == CBN_DROPDOWN) fitComboDropWidth(list);
    // A new name replaces the one that stands there, also after a click, which sets the caret.
    if (code == CBN_SETFOCUS) PostMessageW(list, CB_SETEDITSEL, 0, MAKELPARAM(0, -1));
    // Who erased a name and goes on has typed none.
    if (code == CBN_KILLFOCUS && settings->typedIn() == &row && windowText(list).empty()) storeTyped();
    if (isChoice(row, code)) {
        settings->endTyping();
        takeChoice(row);
    }
    if (code == CBN_EDITCHANGE) {
        settings->startTyping(row);
        refresh();  // what depends on a name that no entry has
    }
    return code == CBN_DROPDOWN || code == CBN_SELENDOK || code == CBN_SELCHANGE || code == CBN_EDITCHANGE;
}

bool SettingsDialog::onField(const SettingRow& row, int code) {
    if (code == EN_CHANGE) {
        settings->startTyping(row);
        tellWhetherChanged();
        // The sheet's picture shows each digit.
        if (row.kind == RowKind::Number && picture.isOpen()) followTyping();
    }
    if (code == EN_KILLFOCUS) storeTyped();
    return code == EN_CHANGE || code == EN_KILLFOCUS;
}

bool SettingsDialog::onCommand(int id, int code) {
    if (code == BN_CLICKED && picture.onClick(id)) return refresh(), true;
    if (isModal && code == BN_CLICKED && (id == IDOK || id == IDCANCEL)) {
        if (id == IDOK) storeTyped();
        if (id == IDCANCEL || onAccept()) EndDialog(window, id);
        return true;
    }
    const SettingRow* const row = settings && !isRefreshing ? settings->rowOf(id) : nullptr;
    if (!row) return false;
    switch (row->kind) {
        case RowKind::List:
            return onList(*row, code);
        case RowKind::OpenList:
            if (code == LBN_SELCHANGE) takeChoice(*row);
            if (code == LBN_DBLCLK) pressed(id);
            return code == LBN_SELCHANGE || code == LBN_DBLCLK;
        case RowKind::Number:
        case RowKind::Words:
            return onField(*row, code);
        case RowKind::Check:
        case RowKind::Radio:
            if (code == BN_CLICKED) takeChoice(*row);
            return code == BN_CLICKED;
        case RowKind::Button:
        case RowKind::Text:
            if (code == BN_CLICKED) pressed(id);
            return code == BN_CLICKED;
        default:
            return false;
    }
}

bool SettingsDialog::onDraw(const DRAWITEMSTRUCT& drawn) {
    if (PictureArea::isPicture(static_cast<int>(drawn.CtlID))) return picture.draw(drawn), true;
    if (std::ranges::any_of(groups, [&](SettingsGroup* group) { return group->onDraw(drawn); })) return true;
    const SettingRow* const row = settings ? settings->rowOf(static_cast<int>(drawn.CtlID)) : nullptr;
    if (row && row->kind == RowKind::OpenList) return settings->draw(drawn);
    const OPTITEM* const item = row && row->kind == RowKind::List ? settings->itemOf(*row) : nullptr;
    return item && VDrawOptionListItem(sheet, item, drawn, control(row->control));
}

// --- sliders, spin buttons and scroll bars

/// Where a scroll bar or spin button goes. A spin button has gone there already.
static int placeOf(HWND bar, int code, int place) {
    SCROLLINFO bounds{.cbSize = sizeof bounds, .fMask = SIF_ALL};
    if (!GetScrollInfo(bar, SB_CTL, &bounds) || bounds.nMax <= bounds.nMin)
        return static_cast<int>(SendMessageW(bar, UDM_GETPOS32, 0, 0));
    const int page = std::clamp((bounds.nMax - bounds.nMin) / 10, 1, 10);
    int to = bounds.nPos;
    switch (code) {
        case SB_LINELEFT:
            to -= 1;
            break;
        case SB_LINERIGHT:
            to += 1;
            break;
        case SB_PAGELEFT:
            to -= page;
            break;
        case SB_PAGERIGHT:
            to += page;
            break;
        case SB_LEFT:
            to = bounds.nMin;
            break;
        case SB_RIGHT:
            to = bounds.nMax;
            break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            to = place;
            break;
        default:
            break;
    }
    return std::clamp(to, bounds.nMin, bounds.nMax);
}

void SettingsDialog::scrolled(HWND bar, int code, int place) {
    const int id = GetDlgCtrlID(bar);
    const SettingRow* const row = settings->rowOf(id);
    if (!row) return;
    if (row->kind == RowKind::Slider) return takeChoice(*row);
    if (row->kind != RowKind::Number) return;
    const HWND field = control(row->control);
    const int to = placeOf(bar, code, place);
    SetFocus(field);
    SetWindowTextW(field, formatText(u"%d", {to}).c_str());
    settings->startTyping(*row);
    storeTyped();
    SendMessageW(field, EM_SETSEL, 0, -1);  // the next digit replaces it
}

INT_PTR SettingsDialog::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if ((message != WM_HSCROLL && message != WM_VSCROLL) || !lParam || !settings) return FALSE;
    scrolled(reinterpret_cast<HWND>(lParam), LOWORD(wParam), static_cast<short>(HIWORD(wParam)));
    return TRUE;
}
