// The dialog around the pages: tabs, OK, Cancel and Apply, and what the pages hear of them.
#include "sheets/property_sheet.h"

#include <algorithm>
#include <vector>

#include "draw/screen.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/pages.h"
#include "window/modal.h"
#include "window/unattended.h"

namespace platform::sheets {

namespace {

constexpr int kApplyId = 0x3021;
constexpr int kTabId = 0x3020;
constexpr int kMargin = 6;  // dialog units, as all sizes of this sheet
constexpr int kButtonWidth = 50;
constexpr int kButtonHeight = 14;
constexpr int kWidestForTabs = 420;  // titles may widen the sheet so far; then they go on in a second row
constexpr LPCWSTR kSheetProperty = u"platform.sheet";

// Runs one modal sheet. The constructor turns handles into pages, run opens the dialog and waits
// for ended_, and apply or cancel leads to close. A page's window is made by create when the page
// is first shown, or at once with PSP_PREMATURE, so code that walks over pages_ has to expect a
// null window. pages_ and handles_ run parallel, and active_ indexes both; it is -1 until a page
// is shown.
class Sheet {
public:
    Sheet(const PROPSHEETHEADERW& header, const std::vector<SheetSteps>& steps);
    INT_PTR run();
    HWND open(HWND owner);
    static INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

private:
    window::DialogTemplate layout() const;
    std::u16string title() const;
    INT_PTR answer(UINT message, WPARAM wParam, LPARAM lParam);
    INT_PTR reply(LONG_PTR result) const;
    std::optional<LONG_PTR> sheetMessage(UINT message, WPARAM wParam, LPARAM lParam);
    INT_PTR command(WORD id);
    INT_PTR tabNotification(const NMHDR& header);

    // places
    SIZE pageSize() const;
    void arrange();
    SIZE arrangeTabs(int gap) const;
    void growTo(SIZE inside) const;
    void place(HWND window, int x, int y, int width, int height) const;
    void fillTabs();

    // pages
    Page* active() const { return active_ >= 0 ? pages_[static_cast<std::size_t>(active_)].get() : nullptr; }
    int indexNamed(WPARAM place, LPARAM handle) const;
    int indexOf(HWND window) const;
    LONG_PTR tell(const Page& page, UINT code, LPARAM parameter = 0) const;
    bool create(Page& page);
    bool leave();
    void show(int index);
    bool select(int index);
    bool turnsPage(const MSG& message);
    void markChanged(WPARAM page, bool changed);
    bool hasChanged() const;

    // the end
    bool apply(bool closing);
    bool applyPages(bool closing);
    void cancel();
    void close();

    const PROPSHEETHEADERW header_;
    // Only a reference: the caller's list has to live until run returns.
    const std::vector<SheetSteps>& steps_;
    std::vector<std::shared_ptr<Page>> pages_;
    std::vector<HPROPSHEETPAGE> handles_;
    HWND window_ = nullptr;
    HWND tabs_ = nullptr;
    int active_ = -1;
    bool ended_ = false;
    // Stays true once any apply has succeeded, so a sheet that was applied and then cancelled
    // still reports success.
    bool applied_ = false;
};

Sheet::Sheet(const PROPSHEETHEADERW& header, const std::vector<SheetSteps>& steps)
    : header_(header), steps_(steps) {
    for (UINT index = 0; index < header.nPages; ++index) {
        // Handles that name no page are left out, and the later ones move up: of a good, a bad and
        // a good handle, the last becomes page 1. The start page counts in this shortened list.
        if (auto page = objectOf<Page>(header.phpage[index])) {
            pages_.push_back(std::move(page));
            handles_.push_back(header.phpage[index]);
        }
    }
}

// --- the dialog

std::u16string Sheet::title() const {
    const std::u16string name = textOf(header_.hInstance, header_.pszCaption);
    return header_.dwFlags & PSH_PROPTITLE ? systemText(u"%1 Properties", {name}) : name;
}

window::DialogTemplate Sheet::layout() const {
    window::DialogTemplate result;
    result.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_SHELLFONT | DS_CENTER;
    result.extendedStyle = readsRightToLeft() ? WS_EX_LAYOUTRTL : 0;
    const auto wantsHelp = [](const auto& page) { return (page->layout->style & DS_CONTEXTHELP) != 0; };
    // One page that wants help is enough to give the whole sheet the question mark.
    if (std::any_of(pages_.begin(), pages_.end(), wantsHelp)) result.extendedStyle |= WS_EX_CONTEXTHELP;
    result.title = title();
    result.font.emplace();
    // Only a size to begin with; arrange fits the sheet to its pages and tabs.
    result.width = 250;
    result.height = 200;
    result.add(u"Button", systemText(u"OK"), IDOK, BS_DEFPUSHBUTTON | WS_GROUP | WS_TABSTOP);
    result.add(u"Button", systemText(u"Cancel"), IDCANCEL, BS_PUSHBUTTON | WS_TABSTOP);
    // Without this button GetDlgItem gives null for its id, which arrange and markChanged allow
    // for.
    if (!(header_.dwFlags & PSH_NOAPPLYNOW))
        result.add(u"Button", systemText(u"&Apply"), kApplyId, BS_PUSHBUTTON | WS_DISABLED | WS_TABSTOP);
    // The pages are siblings of the tab control and lie over it; WS_CLIPSIBLINGS keeps it from
    // painting across them.
    result.add(WC_TABCONTROLW, u"", kTabId, WS_GROUP | WS_CLIPSIBLINGS | TCS_MULTILINE | WS_TABSTOP);
    return result;
}

HWND Sheet::open(HWND owner) {
    window_ = window::createDialog(layout(), header_.hInstance, owner, &Sheet::procedure,
                                   reinterpret_cast<LPARAM>(this));
    return window_;
}

INT_PTR Sheet::run() {
    if (pages_.empty()) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return -1;
    }
    window::Modal modal(header_.hwndParent);
    if (!open(modal.owner())) return -1;
    // With nobody there to answer, the sheet is never shown: it acts as if OK were pressed, and
    // cancels if a page or step refuses. In the attended case the loop is skipped if the sheet was
    // already ended while it was being made.
    if (window::isUnattended()) {
        if (!apply(true)) cancel();
    } else if (!ended_) {
        ShowWindow(window_, SW_SHOWNORMAL);
        modal.run(window_, [this] { return ended_; });
    }
    modal.release();
    if (IsWindow(window_)) DestroyWindow(window_);
    // The handles go after the window, as the page dialogs work with the pages' records. The
    // returns of -1 above leave them undestroyed.
    for (const HPROPSHEETPAGE handle : handles_) DestroyPropertySheetPage(handle);
    return applied_;
}

INT_PTR CALLBACK Sheet::procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        auto* sheet = reinterpret_cast<Sheet*>(lParam);
        // Set here as well as in open, because answer needs it before createDialog has returned.
        sheet->window_ = dialog;
        SetPropW(dialog, kSheetProperty, sheet);
    }
    auto* sheet = static_cast<Sheet*>(GetPropW(dialog, kSheetProperty));
    return sheet ? sheet->answer(message, wParam, lParam) : FALSE;
}

INT_PTR Sheet::reply(LONG_PTR result) const {
    SetWindowLongPtrW(window_, DWLP_MSGRESULT, result);
    return TRUE;
}

INT_PTR Sheet::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_INITDIALOG:
            tabs_ = GetDlgItem(window_, kTabId);
            window::watchKeys(window_, [this](const MSG& message) { return turnsPage(message); });
            if (header_.hIcon) SendMessageW(window_, WM_SETICON, 0, reinterpret_cast<LPARAM>(header_.hIcon));
            // Tabs come before arrange, which measures them, and both come before the first page,
            // whose window is fitted into the area found.
            fillTabs();
            arrange();
            for (const auto& page : pages_)
                if (page->record.dwFlags & PSP_PREMATURE) create(*page);
            // A start page out of range is brought back into it: 7 with three pages gives 2, and a
            // number that turns negative in the cast gives 0.
            show(std::clamp(static_cast<int>(header_.nStartPage), 0, static_cast<int>(pages_.size()) - 1));
            return active() && active()->window ? FALSE : TRUE;  // the page has placed the focus
        case WM_COMMAND:
            return command(LOWORD(wParam));
        case WM_NOTIFY:
            return tabNotification(*reinterpret_cast<const NMHDR*>(lParam));
        case WM_NCDESTROY:
            RemovePropW(window_, kSheetProperty);
            return FALSE;
        default:
            // An empty optional means that the message isn't one of the sheet's; an answer of 0 is
            // still an answer and is handed on.
            if (const auto result = sheetMessage(message, wParam, lParam)) return reply(*result);
            return FALSE;
    }
}

INT_PTR Sheet::command(WORD id) {
    switch (id) {
        case IDOK:
            apply(true);
            return TRUE;
        case IDCANCEL:
            cancel();
            return TRUE;
        case kApplyId:
            apply(false);
            return TRUE;
        default:
            return FALSE;
    }
}

INT_PTR Sheet::tabNotification(const NMHDR& header) {
    if (header.hwndFrom != tabs_) return FALSE;
    // A nonzero answer stops the tab control from changing, so a page that won't be left keeps its
    // tab.
    if (header.code == TCN_SELCHANGING) return reply(!leave());
    // The control has moved its selection by now; the old page gave its consent in the
    // notification before this one.
    if (header.code == TCN_SELCHANGE) show(static_cast<int>(SendMessageW(tabs_, TCM_GETCURSEL, 0, 0)));
    return TRUE;
}

std::optional<LONG_PTR> Sheet::sheetMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case PSM_CHANGED:
        case PSM_UNCHANGED:
            markChanged(wParam, message == PSM_CHANGED);
            return 0;
        case PSM_PRESSBUTTON: {
            const int id = wParam == PSBTN_OK         ? IDOK
                           : wParam == PSBTN_CANCEL   ? IDCANCEL
                           : wParam == PSBTN_APPLYNOW ? kApplyId
                                                      : 0;
            // Posted, not sent: the page that asks gets back from its call before the button acts,
            // which may end the sheet.
            if (id) PostMessageW(GetDlgItem(window_, id), BM_CLICK, 0, 0);
            return 0;
        }
        case PSM_QUERYSIBLINGS:
            for (const auto& page : pages_) {
                // Pages that were never shown have no window and aren't asked. The first nonzero
                // answer ends the round and goes back to the sender.
                if (!page->window) continue;
                if (const LRESULT result = SendMessageW(page->window, message, wParam, lParam)) return result;
            }
            return 0;
        case PSM_SETCURSEL:
            return select(indexNamed(wParam, lParam));
        case PSM_GETTABCONTROL:
            return reinterpret_cast<LONG_PTR>(tabs_);
        case PSM_GETCURRENTPAGEHWND:
            // Gives 0 once the sheet has ended, even though the page's window may still exist.
            return ended_ || !active() ? 0 : reinterpret_cast<LONG_PTR>(active()->window);
        case PSM_INDEXTOPAGE:
            return wParam < handles_.size() ? reinterpret_cast<LONG_PTR>(handles_[wParam]) : 0;
        default:
            return std::nullopt;
    }
}

// --- places

/// The largest page decides.
SIZE Sheet::pageSize() const {
    SIZE size{0, 0};
    for (const auto& page : pages_) {
        RECT area{0, 0, page->layout->width, page->layout->height};
        MapDialogRect(window_, &area);
        if (page->window) {  // its own font may have made it larger
            RECT own{};
            GetWindowRect(page->window, &own);
            area.right = std::max(area.right, own.right - own.left);
            area.bottom = std::max(area.bottom, own.bottom - own.top);
        }
        size.cx = std::max(size.cx, area.right);
        size.cy = std::max(size.cy, area.bottom);
    }
    return size;
}

void Sheet::place(HWND window, int x, int y, int width, int height) const {
    if (window) SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}

void Sheet::fillTabs() {
    // Deletes the first tab until the control reports that none is left.
    while (SendMessageW(tabs_, TCM_DELETEITEM, 0, 0)) {
    }
    for (std::size_t index = 0; index < pages_.size(); ++index) {
        TCITEMW item{};
        item.mask = TCIF_TEXT;
        item.pszText = pages_[index]->title.data();
        SendMessageW(tabs_, TCM_INSERTITEMW, index, reinterpret_cast<LPARAM>(&item));
    }
    if (active_ >= 0) SendMessageW(tabs_, TCM_SETCURSEL, static_cast<WPARAM>(active_), 0);
}

void Sheet::arrange() {
    RECT units{kMargin, kMargin, kButtonWidth, kButtonHeight};
    MapDialogRect(window_, &units);
    const int gap = units.left;
    const SIZE tabs = arrangeTabs(gap);
    const int buttonsTop = gap + tabs.cy + gap;
    int right = gap + tabs.cx;
    // Placed from the right edge inwards. A missing Apply button takes no room, so Cancel then
    // stands at the edge. At one pixel per unit each step is 50 and two thirds of the gap of 6, so
    // 54.
    for (const int id : {kApplyId, IDCANCEL, IDOK}) {
        const HWND button = GetDlgItem(window_, id);
        if (!button) continue;
        place(button, right - units.right, buttonsTop, units.right, units.bottom);
        right -= units.right + gap * 2 / 3;
    }
    growTo({tabs.cx + 2 * gap, buttonsTop + units.bottom + gap});

    RECT inner{gap, gap, gap + tabs.cx, gap + tabs.cy};
    // FALSE turns the control's outer rectangle into the area below its tabs, where each page that
    // has a window is then laid.
    SendMessageW(tabs_, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&inner));
    for (const auto& each : pages_) {
        if (each->window)
            SetWindowPos(each->window, HWND_TOP, inner.left, inner.top, inner.right - inner.left,
                         inner.bottom - inner.top, SWP_NOACTIVATE);
    }
}

/// Room for the largest page and, within limits, for all titles in one row. Answers the size.
SIZE Sheet::arrangeTabs(int gap) const {
    const SIZE page = pageSize();
    // TRUE asks the opposite way, for the outer size around a page. The answer depends on how many
    // rows of tabs there are at that moment, so it must be asked again after the width changes.
    const auto around = [&] {
        RECT outer{0, 0, page.cx, page.cy};
        SendMessageW(tabs_, TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&outer));
        return SIZE{outer.right - outer.left, outer.bottom - outer.top};
    };
    // Tabs first lie in one long row, to see how much they want.
    RECT widest{0, 0, kWidestForTabs, 0};
    MapDialogRect(window_, &widest);
    place(tabs_, gap, gap, 8 * widest.right, page.cy);
    int wanted = 0;
    for (std::size_t index = 0; index < pages_.size(); ++index) {
        RECT tab{};
        SendMessageW(tabs_, TCM_GETITEMRECT, index, reinterpret_cast<LPARAM>(&tab));
        wanted += tab.right - tab.left;
    }
    // With a limit of 840 pixels, titles that want 300 give a width of 306, while titles that want
    // 900 stop at 840 and wrap. A page that needs more than either decides the width alone.
    const int width = std::max<int>(around().cx, std::min<int>(wanted + 6, widest.right));
    place(tabs_, gap, gap, width, page.cy);
    const int height = around().cy;  // now with its rows
    place(tabs_, gap, gap, width, height);
    return {width, height};
}

/// The sheet grows around its middle, and stays on its screen.
void Sheet::growTo(SIZE inside) const {
    RECT whole{0, 0, inside.cx, inside.cy};
    AdjustWindowRectEx(&whole, static_cast<DWORD>(GetWindowLongW(window_, GWL_STYLE)), FALSE,
                       static_cast<DWORD>(GetWindowLongW(window_, GWL_EXSTYLE)));
    RECT now{};
    GetWindowRect(window_, &now);
    // Negative when the sheet has to shrink. Half of the difference goes to each side, so growing
    // by 100 moves the left edge by 50 and keeps the middle.
    const int grownX = (whole.right - whole.left) - (now.right - now.left);
    const int grownY = (whole.bottom - whole.top) - (now.bottom - now.top);
    if (grownX == 0 && grownY == 0) return;
    const LONG left = now.left - grownX / 2, top = now.top - grownY / 2;
    const RECT wanted{left, top, left + whole.right - whole.left, top + whole.bottom - whole.top};
    const POINT middle{(now.left + now.right) / 2, (now.top + now.bottom) / 2};
    const RECT area = draw::movedOnto(draw::screenAt(middle), wanted);
    place(window_, area.left, area.top, area.right - area.left, area.bottom - area.top);
}

// --- pages

/// Messages name a page by its handle, or by its place when there is no such handle.
int Sheet::indexNamed(WPARAM place, LPARAM handle) const {
    const auto found = std::find(handles_.begin(), handles_.end(), reinterpret_cast<HPROPSHEETPAGE>(handle));
    // The place is passed on unchecked; select refuses numbers outside the list.
    return found == handles_.end() ? static_cast<int>(place) : static_cast<int>(found - handles_.begin());
}

int Sheet::indexOf(HWND window) const {
    const auto found =
        std::find_if(pages_.begin(), pages_.end(), [&](const auto& page) { return page->window == window; });
    // Pages not yet made have a null window and would match a null argument, so null is ruled out
    // here. markChanged relies on this when apply passes it 0.
    return !window || found == pages_.end() ? -1 : static_cast<int>(found - pages_.begin());
}

LONG_PTR Sheet::tell(const Page& page, UINT code, LPARAM parameter) const {
    // A page without a window answers 0, which consents to every notification sent from here: it
    // may be left, and its apply succeeds.
    if (!IsWindow(page.window)) return 0;
    PSHNOTIFY record{};
    record.hdr.hwndFrom = window_;
    record.hdr.code = code;
    record.lParam = parameter;
    return SendMessageW(page.window, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&record));
}

bool Sheet::create(Page& page) {
    if (IsWindow(page.window)) return true;
    const bool asks = (page.record.dwFlags & PSP_USECALLBACK) && page.record.pfnCallback;
    // The page's owner can forbid the window by answering 0; show then goes on to the next page.
    if (asks && page.record.pfnCallback(nullptr, PSPCB_CREATE, &page.record) == 0) return false;
    window::DialogTemplate layout = *page.layout;
    // Whatever the template says, the page becomes a borderless child. It also starts hidden, and
    // show makes it visible later. DS_CONTROL lets the Tab key pass between its controls and the
    // sheet's.
    layout.style = (layout.style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_BORDER |
                                     WS_VISIBLE | WS_DISABLED)) |
                   WS_CHILD | DS_CONTROL;
    layout.extendedStyle &= ~(WS_EX_CONTEXTHELP | WS_EX_DLGMODALFRAME);
    const bool hasContext = (page.record.dwFlags & PSP_USEFUSIONCONTEXT) != 0;
    ULONG_PTR context = 0;
    if (hasContext && !ActivateActCtx(page.record.hActCtx, &context)) return false;
    // A template that was drawn for reading from the right has everything in its place already.
    const bool drawnMirrored = (layout.extendedStyle & WS_EX_RTLREADING) != 0;
    const LONG style = GetWindowLongW(window_, GWL_EXSTYLE);
    // A child would otherwise inherit the sheet's mirroring and be turned round a second time. The
    // sheet's style is put back as soon as the page exists.
    if (drawnMirrored) SetWindowLongW(window_, GWL_EXSTYLE, style | static_cast<LONG>(WS_EX_NOINHERITLAYOUT));
    // page.window is filled in only when this returns, so indexOf doesn't find a page during its
    // own WM_INITDIALOG.
    page.window = window::createDialog(layout, page.record.hInstance, window_, page.record.pfnDlgProc,
                                       reinterpret_cast<LPARAM>(&page.record));
    SetWindowLongW(window_, GWL_EXSTYLE, style);
    // Each activation needs its counterpart, also when no window came about; hence this stands
    // before the test.
    if (hasContext) DeactivateActCtx(0, context);
    if (!page.window) return false;
    SetWindowTextW(page.window, page.title.c_str());
    // The new window may be larger than its layout foretold, so tabs, buttons and sheet are
    // measured again.
    arrange();
    return true;
}

/// Asks the active page whether it may be left.
bool Sheet::leave() {
    // Any nonzero answer to PSN_KILLACTIVE holds the page. With no active page there is nobody to
    // object.
    return !active() || !tell(*active(), PSN_KILLACTIVE);
}

/// Brings a page to the front. A page that declines gives way to the next one.
void Sheet::show(int index) {
    const int count = static_cast<int>(pages_.size());
    Page* const before = active();
    // Each page gets one try, going round at the end: of three pages, starting at 2, the order is
    // 2, 0, 1.
    for (int tries = 0; tries < count; ++tries, index = (index + 1) % count) {
        Page& page = *pages_[static_cast<std::size_t>(index)];
        if (!create(page)) continue;
        // Set before the steps and the page are told, so that messages they send back to the sheet
        // already find the new page active.
        active_ = index;
        for (const SheetSteps& each : steps_)
            if (each.turn) each.turn();
        if (tell(page, PSN_SETACTIVE) != 0) continue;
        SendMessageW(tabs_, TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
        // The former page is hidden only now that a successor has accepted; a page that declined
        // was never made visible.
        if (before && before != &page && before->window) ShowWindow(before->window, SW_HIDE);
        SetWindowPos(page.window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        ShowWindow(page.window, SW_SHOWNA);
        // The keyboard must never stay with a control of the hidden page.
        const HWND first = GetNextDlgTabItem(page.window, nullptr, FALSE);
        // A person who walks along the tabs with the arrow keys keeps the focus there.
        // WM_NEXTDLGCTL also keeps the default button right, which a bare SetFocus would not.
        if (GetFocus() != tabs_ && !window::isUnattended())
            SendMessageW(window_, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(first ? first : tabs_), TRUE);
        return;
    }
}

bool Sheet::select(int index) {
    if (index < 0 || index >= static_cast<int>(pages_.size())) return false;
    if (index == active_) return true;
    if (!leave()) return false;
    show(index);
    // The wanted page may have declined and given way to another, so the outcome is checked and
    // not assumed.
    return active_ == index;
}

/// Ctrl with Tab or a page key, wherever the focus is.
bool Sheet::turnsPage(const MSG& message) {
    if (GetKeyState(VK_CONTROL) >= 0) return false;
    const bool forwards =
        message.wParam == VK_NEXT || (message.wParam == VK_TAB && GetKeyState(VK_SHIFT) >= 0);
    if (!forwards && message.wParam != VK_PRIOR && message.wParam != VK_TAB) return false;
    const int count = static_cast<int>(pages_.size());
    // Going back adds count - 1 in place of subtracting 1, so the sum never turns negative: with
    // three pages, page 0 leads to (0 + 2) % 3 = 2.
    select((active_ + (forwards ? 1 : count - 1)) % count);
    // The key counts as used even if the page refused to be left, so it doesn't reach a control.
    return true;
}

/// Apply can be pressed while some page has something to apply.
void Sheet::markChanged(WPARAM window, bool changed) {
    const int index = indexOf(reinterpret_cast<HWND>(window));
    // A window that is no page's changes no mark, but the button is still brought up to date.
    if (index >= 0) pages_[static_cast<std::size_t>(index)]->changed = changed;
    const HWND button = GetDlgItem(window_, kApplyId);
    if (!button) return;
    if (!hasChanged() && GetFocus() == button)  // the keyboard must go on somewhere
        SendMessageW(window_, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(GetDlgItem(window_, IDOK)), TRUE);
    EnableWindow(button, hasChanged());
}

bool Sheet::hasChanged() const {
    return std::any_of(pages_.begin(), pages_.end(), [](const auto& page) { return page->changed; });
}

// --- the end

/// The active page may hold everybody back; then every page that was made applies its part, in tab order.
/// What one of them refuses stays open, and what was applied stays applied, whatever ends the sheet.
bool Sheet::apply(bool closing) {
    if (!leave()) return false;
    // applyPages may bring another page to the front; the comparison below tells whether that
    // happened.
    const int left = active_;
    // Asked before the pages apply, because they may report themselves unchanged while doing so,
    // and the final steps need to know what held before.
    const bool changed = hasChanged();
    const auto begins = [this](const SheetSteps& step) { return !step.begin || step.begin(window_); };
    const auto ends = [&](const SheetSteps& step) { return !step.end || step.end(window_, changed); };
    // The order is fixed: every first step, then the pages, then the last steps. The first refusal
    // stops all that would follow.
    const bool done = std::all_of(steps_.begin(), steps_.end(), begins) && applyPages(closing) &&
                      std::all_of(steps_.begin(), steps_.end(), ends);
    if (done) {
        for (const auto& page : pages_) page->changed = false;
        // Names no page; it serves to disable the Apply button now that the marks are gone.
        markChanged(0, false);
        applied_ = true;
    }
    if (done && closing)
        close();
    else if (active() && active_ == left)
        tell(*active(), PSN_SETACTIVE);  // it was told to let go, and is used again
    return done;
}

bool Sheet::applyPages(bool closing) {
    for (std::size_t index = 0; index < pages_.size(); ++index) {
        // A pointer of its own keeps the page alive while its procedure runs.
        const std::shared_ptr<Page> page = pages_[index];
        if (!page->window) continue;
        // The page is told through lParam whether the sheet closes after this: 1 for OK, 0 for
        // Apply.
        const LONG_PTR answer = tell(*page, PSN_APPLY, closing);
        if (answer == PSNRET_NOERROR) continue;
        // PSNRET_INVALID brings the refusing page to the front. Any other refusal, such as
        // PSNRET_INVALID_NOCHANGEPAGE, leaves the present page where it is.
        if (answer == PSNRET_INVALID && static_cast<int>(index) != active_) show(static_cast<int>(index));
        return false;
    }
    return true;
}

void Sheet::cancel() {
    // A nonzero answer from the active page keeps the sheet open. Otherwise every page that has a
    // window hears that its changes are dropped.
    if (active() && tell(*active(), PSN_QUERYCANCEL)) return;
    for (const auto& page : std::vector<std::shared_ptr<Page>>(pages_)) {
        if (page->window) tell(*page, PSN_RESET);
    }
    close();
}

void Sheet::close() {
    ended_ = true;
    // The window isn't destroyed here, since a page may still be on the call stack; run does that
    // later. The empty message wakes the waiting loop so that it looks at ended_.
    PostMessageW(window_, WM_NULL, 0, 0);
}

}  // namespace

INT_PTR showPropertySheet(const PROPSHEETHEADERW& header, const std::vector<SheetSteps>& steps) {
    Sheet sheet(header, steps);
    return sheet.run();
}

}  // namespace platform::sheets

PLATFORM_API INT_PTR PropertySheetW(const PROPSHEETHEADERW* header) {
    // A header without pages passes this test even if its list is null; run then refuses it with
    // the same error.
    if (!header || header->dwSize < sizeof *header || (header->nPages > 0 && !header->phpage)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return -1;
    }
    return platform::sheets::showPropertySheet(*header, {});
}
