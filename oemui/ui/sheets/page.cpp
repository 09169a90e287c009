/*
 * Runs one page of the printer's property sheet, from its creation to applying or resetting. The
 * window procedure has open set the page up, gives notifications of the sheet to notified and the
 * rest to answer. The pages share the sheet's settings, so after applying, each is asked again
 * whether it has changes. When a page is shown or left, its own hook runs before those of its
 * groups.
 */
#include "sheets/page.h"

#include <algorithm>

#include "child_area.h"
#include "components/product_help.h"
#include "device/outside_programs.h"
#include "dialog_controls.h"
#include "options/feature_tests.h"
#include "resources/page_controls.h"
#include "rules/colour/colour_choice.h"
#include "rules/finalize_settings.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"
#include "rules/sheet_window.h"
#include "sheets/settings_group.h"
#include "windows/control_tips.h"
#include "windows/window_tools.h"

namespace {
/// The maker's support starts its tool by a double click on the logo, with Ctrl held.
bool offersSupport(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::RegionalPenErrorRecovery).has_value();
}
}  // namespace

INT_PTR CALLBACK Page::pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) {
        // The sheet's record holds the object as it was given: as a page.
        auto* const page = reinterpret_cast<Page*>(reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
        if (page) return page->open(window);
    }
    auto* const page = static_cast<Page*>(objectOf(window));
    // Some messages, such as WM_SETFONT, come before WM_INITDIALOG, when the window has no object
    // yet; FALSE leaves them to the dialog manager.
    if (!page) return FALSE;
    // Codes that notified doesn't know give FALSE and go on to answer, since controls send
    // WM_NOTIFY too.
    if (message == WM_NOTIFY && lParam)
        if (const INT_PTR done = page->notified(*reinterpret_cast<const NMHDR*>(lParam))) return done;
    return page->answer(message, wParam, lParam);
}

std::vector<const OPTITEM*> Page::itemsShown() const {
    const std::vector<int> controls = templateControls();
    // A group may have rows that this page has no place for.
    const auto hasPlace = [&](const SettingRow& row) {
        // A template without any listed controls excludes no row.
        return (controls.empty() || std::ranges::find(controls, row.control) != controls.end()) &&
               !(row.needs && !exists(sheet.options(), *row.needs)) && !(row.isShown && !row.isShown(sheet));
    };
    std::vector<const OPTITEM*> items;
    for (const SettingRow& row : allRows()) {
        if (!hasPlace(row)) continue;
        items.push_back(itemOf(sheet, row));
        for (const auto& others : {row.alsoShows, row.inDialog})
            for (const Feature feature : others) items.push_back(sheet.options().find(feature));
    }
    // Lookups without a result have left null pointers, which callers mustn't get. An item that
    // several rows name stays in the list several times.
    std::erase(items, nullptr);
    return items;
}

std::vector<int> Page::templateControls() const {
    return controlsOf(sheet.module, dialogTemplate().usual);
}

INT_PTR Page::open(HWND created) {
    constexpr int kHelp = 797, kAskPrinter = 9427;
    RECT area{}, usual{0, 0, 320, 266};  // the page that the foot's places are for
    GetClientRect(created, &area);
    // Until here the rectangle is in dialog units; now it is in pixels for the font of this
    // dialog.
    MapDialogRect(created, &usual);
    size = {area.right, area.bottom};
    // Must come before moveFoot, which finds the list by the number that it takes over from the
    // page's control.
    alerts.open(created);
    // Static controls report clicks only on request, and onCommand waits for a double click on
    // this one.
    if (offersSupport(sheet)) reportClicks(GetDlgItem(created, IDC_ZVLOGO_HOLDER));
    setText(GetDlgItem(created, IDC_BTN_HELP), kHelp);
    const HWND askPrinter = GetDlgItem(created, IDC_BUTTON_REFRESHALERTS);  // shows a picture alone
    setText(askPrinter, kAskPrinter);
    ControlTips(created).add(askPrinter, sheet.text(kAskPrinter));
    const BOOL choosesFocus = init(created);
    // On a page of 520 by 500 pixels whose usual size is 480 by 432, the foot moves 40 to the side
    // and 68 down. On a smaller page it stays where the template has it.
    moveFoot({std::max(0, area.right - usual.right), std::max(0, area.bottom - usual.bottom)});
    alerts.fill();
    // This goes back as the answer to WM_INITDIALOG: TRUE has the dialog manager set the focus,
    // FALSE leaves it where init put it.
    return choosesFocus;
}

// --- the sheet's protocol

INT_PTR Page::notified(const NMHDR& notification) {
    LONG result = PSNRET_NOERROR;
    switch (notification.code) {
        case PSN_SETACTIVE:
            // The highest position shown so far, by which apply knows the page that works for the
            // whole sheet.
            sheet.highestActivatedPage = std::max(sheet.highestActivatedPage, position);
            // The exchange lets this happen once for the sheet, on whichever page is shown first.
            if (!std::exchange(sheet.versionInTitle, true)) VAppendVersionToTitle(sheet, window);
            learnPapers(sheet);
            onActivate();
            for (SettingsGroup* const group : groups) group->onActivate();
            refresh();
            break;
        case PSN_KILLACTIVE:
            // Here TRUE means that the page stays, so the answer of leave is turned round.
            result = leave() ? FALSE : TRUE;
            break;
        case PSN_APPLY:
            // PSNRET_INVALID keeps the sheet open and returns to the page.
            result = apply() ? PSNRET_NOERROR : PSNRET_INVALID;
            break;
        case PSN_RESET:
            onReset();
            SendMessageW(GetParent(window), PSM_UNCHANGED, reinterpret_cast<WPARAM>(window), 0);
            break;
        default:
            return FALSE;
    }
    // The sheet reads its answer from DWLP_MSGRESULT; the TRUE returned only says that there is
    // one.
    SetWindowLongPtrW(window, DWLP_MSGRESULT, result);
    return TRUE;
}

bool Page::leave() {
    // Typed text is stored first, so that onLeave can judge it. If that refuses, the page stays
    // and the groups aren't told.
    storeTyped();
    if (!onLeave()) return false;
    // Groups are left in the reverse of the order in which they are activated.
    std::for_each(groups.rbegin(), groups.rend(), [](SettingsGroup* group) { group->onLeave(); });
    if (PrivateDevmode* const stored = sheet.storedSettings()) stored->startPage = startMark;
    return true;
}

/// The last page in tab order that was shown applies for all.
bool Page::apply() {
    storeTyped();
    if (!onApply()) return false;
    // With pages 0, 2 and 3 shown, 3 does the common work, while 0 and 2 only store and check
    // their own.
    const bool isLast = sheet.highestActivatedPage == position;
    const bool isDocument = kind != SheetPage::About;  // else the printer's own settings
    if (isLast && isDocument) {
        VResolveManualDuplexChange(sheet);
        BRefreshConstrainedColorItems(sheet);
    }
    if (isLast) VFinalizeSettings(sheet);
    // Reports success for this page to the common property sheet interface. Without a callback the
    // result counts as accepted; an answer of 0 or less refuses it.
    const bool accepted = !common.call || common.call(common.handle, CPSFUNC_SET_RESULT,
                                                      static_cast<LPARAM>(handle), CPSUI_OK) > 0;
    // Exported by one page alone, and only after its result was accepted.
    if (isLast && accepted && sheet.ports.exchange) sheet.ports.exchange->exportSettings(u"Printing/");
    if (accepted) noteValues();
    tellWhetherChanged();
    return accepted;
}

/// What changes here may stand on other pages as well, or have consequences there.
void Page::tellWhetherChanged() const {
    // The sheet passes this on to its pages, this one included, and each reports its state in
    // onMessage.
    SendMessageW(GetParent(window), PSM_QUERYSIBLINGS, 0, 0);
}

// --- what nearly every page has

std::optional<int> Page::helpTopic(int control) const {
    constexpr int kAlertsTopic = 15725, kButtonTopic = 15054;
    if (control == IDC_BUTTON_REFRESHALERTS) return kAlertsTopic;
    return control == IDC_BTN_HELP ? kButtonTopic : SettingsDialog::helpTopic(control);
}

/// What the Help button tells of.
void Page::showPageHelp() const {
    constexpr int kPaperTopic = 15400, kPagesTopic = 15243;
    const bool hasPaper =
        kind == SheetPage::PaperQuality || kind == SheetPage::Features || kind == SheetPage::WideFeatures;
    showControlHelp(control(IDC_BTN_HELP), hasPaper ? kPaperTopic : kPagesTopic, helpFile());
}

std::vector<int> Page::fixedControls() const {
    return {IDC_ZVLOGO_HOLDER,      IDC_BTN_HELP,
            IDC_BTN_PRINTINGHELP,   IDC_BTN_PAPERMEDIA_PRINTINGHELP,
            IDC_BTN_PREVIEW_LAND,   IDC_BTN_PREVIEW_PORT,
            IDC_PREVIEW_DIMENSIONS, IDC_PREVIEW_DOCSIZE,
            IDC_STATIC_ALERTWND,    IDC_BUTTON_REFRESHALERTS};
}

bool Page::onCommand(int id, int code) {
    if (alerts.onCommand(id)) return true;
    // GetKeyState sets the highest bit while the key is down, which makes the number negative.
    if (id == IDC_ZVLOGO_HOLDER && code == STN_DBLCLK && GetKeyState(VK_CONTROL) < 0)
        return BLaunchToolbox(sheet), true;
    if (code == BN_CLICKED) {
        switch (id) {
            case IDC_BTN_HELP:
                showPageHelp();
                return true;
            case IDC_BTN_PRINTINGHELP:
            case IDC_BTN_PAPERMEDIA_PRINTINGHELP:
                startProductHelp(sheet.core, static_cast<int>(kind));
                return true;
            default:
                break;
        }
    }
    return SettingsDialog::onCommand(id, code);
}

MaskedPicture Page::logo() const {
    return {103, 104, IDC_ZVLOGO_HOLDER, true};
}

void Page::paint() {
    PAINTSTRUCT area;
    MaskedPicture picture = logo();
    picture.atRight = sheet.rightToLeft;
    // BeginPaint also marks the area as painted, without which WM_PAINT would keep coming, so it
    // is called even for a page without a logo.
    if (const HDC context = BeginPaint(window, &area))
        if (control(picture.control)) drawMaskedPicture(window, context, sheet.pictures, picture);
    EndPaint(window, &area);
}

/// A larger page makes the whole sheet larger. From right to left, pages begin at its right edge.
void Page::fitSheet() {
    RECT whole{};
    GetClientRect(window, &whole);
    // The size is replaced at once, so each WM_SIZE moves things only by the difference from the
    // last.
    const SIZE before = std::exchange(size, SIZE{whole.right, whole.bottom});
    // A former width of 0 gives no ratio to stretch by.
    if (before.cx > 0 && size.cx != before.cx) stretchControls(before.cx, size.cx);
    // From 400 to 430 pixels of height the foot goes down by 30.
    moveFoot({0, size.cy - before.cy});
}

/// It stays along the lower edge, with the help in the corner.
void Page::moveFoot(SIZE more) {
    constexpr int kStart[] = {IDC_ZVLOGO_HOLDER, IDC_STATIC_ALERTWND, IDC_BUTTON_REFRESHALERTS};
    constexpr int kCorner[] = {IDC_BTN_HELP, IDC_BTN_PRINTINGHELP, IDC_BTN_PAPERMEDIA_PRINTINGHELP};
    const auto move = [&](int id, LONG right) {
        if (const auto area = childArea(window, control(id)))
            setWindowBounds(control(id), area->left + right, area->top + more.cy, area->right - area->left,
                            area->bottom - area->top);
    };
    for (const int id : kStart) move(id, 0);
    // 40 pixels more of width move the corner by 40, or by -40 on a sheet that reads from right to
    // left.
    for (const int id : kCorner) move(id, sheet.rightToLeft ? -more.cx : more.cx);
}

INT_PTR Page::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // The area sees messages first; what it doesn't know goes on to the page.
    if (alerts.onMessage(message, wParam)) return TRUE;
    switch (message) {
        case PSM_QUERYSIBLINGS:
            SendMessageW(GetParent(window),
                         hasChangedRows() || picture.hasTurned() ? PSM_CHANGED : PSM_UNCHANGED,
                         reinterpret_cast<WPARAM>(window), 0);
            // Any other answer would keep the sheet from asking the remaining pages.
            return FALSE;
        case WM_SIZE:
            fitSheet();
            return FALSE;
        case WM_PAINT:
            paint();
            return FALSE;
        case WM_SETCURSOR:
            SetCursor(LoadCursorW(nullptr, picture.isBelowPointer() ? IDC_HAND : IDC_ARROW));
            // Without this result the default handling would go on and set a cursor of its own.
            SetWindowLongPtrW(window, DWLP_MSGRESULT, TRUE);
            return TRUE;
        default:
            return SettingsDialog::onMessage(message, wParam, lParam);
    }
}
