#include "device/alert_window.h"

#include <algorithm>
#include <atomic>

#include "owned.h"
#include "resources/page_controls.h"
#include "text.h"
#include "windows/window_tools.h"

namespace {
constexpr WCHAR kClass[] = u"A583A43E_6FD9_4DBF_97D6_B23A5DBBDFBB";
constexpr ScreenPixels kSign{32}, kBesideSign{34}, kLowest{36}, kGap{2};
constexpr int kNotch = 120;  // of the wheel
constexpr COLORREF kFresh = RGB(0, 0, 255), kVisited = RGB(128, 0, 128);

/// The font of the user interface, underlined for links.
Owned<HFONT, DeleteObject> guiFont(bool isLink) {
    LOGFONTW font{};
    GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    font.lfUnderline = isLink;
    return Owned<HFONT, DeleteObject>(CreateFontIndirectW(&font));
}

POINT placeOf(LPARAM lParam) {
    return {static_cast<short>(LOWORD(lParam)), static_cast<short>(HIWORD(lParam))};
}

SCROLLINFO scrollBar(HWND window) {
    SCROLLINFO bar{.cbSize = sizeof bar, .fMask = SIF_ALL};
    GetScrollInfo(window, SB_VERT, &bar);
    return bar;
}
}  // namespace

// --- the window

bool AlertWindowHost::create(HWND page, HINSTANCE owner, HMODULE icons, int warningIcon, int errorIcon,
                             const RECT& place) {
    static std::atomic<int> nextId = 0x7000;
    if (!IsWindow(page) || !owner) return false;
    WNDCLASSW known{};
    // The class stays when the library goes; one that is loaded again lies elsewhere and needs a new one.
    if (!GetClassInfoW(owner, kClass, &known) || known.lpfnWndProc != procedure) {
        UnregisterClassW(kClass, owner);
        WNDCLASSW wanted{};
        wanted.style = CS_HREDRAW | CS_VREDRAW;
        wanted.lpfnWndProc = procedure;
        wanted.hInstance = owner;
        wanted.hbrBackground = reinterpret_cast<HBRUSH>(std::uintptr_t{COLOR_BTNFACE + 1});
        wanted.lpszClassName = kClass;
        if (!RegisterClassW(&wanted)) return false;
    }
    // The templates of pages that are read from the right place their controls so; this window does it
    // itself.
    const LONG_PTR fromRight = GetWindowLongPtrW(page, GWL_EXSTYLE) & (WS_EX_LAYOUTRTL | WS_EX_RTLREADING);
    const int id = nextId.fetch_add(4);
    destroyWindow();
    window = CreateWindowExW(WS_EX_CLIENTEDGE | (fromRight ? WS_EX_LAYOUTRTL : 0), kClass, u"",
                             WS_CHILD | WS_VISIBLE | WS_VSCROLL | WS_TABSTOP, place.left, place.top,
                             place.right - place.left, place.bottom - place.top, page,
                             reinterpret_cast<HMENU>(static_cast<std::intptr_t>(id)), owner, nullptr);
    if (!window) return false;
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    signs[0] = LoadIconW(icons, MAKEINTRESOURCEW(warningIcon));
    signs[1] = LoadIconW(icons, MAKEINTRESOURCEW(errorIcon));
    // The next in the order of tabbing.
    if (const HWND before = GetDlgItem(page, IDC_BUTTON_REFRESHALERTS))
        SetWindowPos(window, before, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    layOut();
    return true;
}

bool AlertWindowHost::destroyWindow() {
    if (!window) return false;
    DestroyWindow(std::exchange(window, nullptr));
    return true;
}

void AlertWindowHost::show(bool visible) const {
    if (window) ShowWindow(window, visible ? SW_SHOW : SW_HIDE);
}

LRESULT CALLBACK AlertWindowHost::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const host = reinterpret_cast<AlertWindowHost*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!host) return DefWindowProcW(window, message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        // The page may go before its host does.
        host->window = nullptr;
        SetWindowLongPtrW(window, GWLP_USERDATA, 0);
        return DefWindowProcW(window, message, wParam, lParam);
    }
    return host->answer(message, wParam, lParam);
}

LRESULT AlertWindowHost::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT:
            paint();
            return 0;
        case WM_SIZE:  // a page grows with its sheet
            layOut();
            return 0;
        case WM_VSCROLL:
            scroll(LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL:
            turned += static_cast<short>(HIWORD(wParam));
            for (; turned >= kNotch; turned -= kNotch) scroll(SB_LINEUP);
            for (; turned <= -kNotch; turned += kNotch) scroll(SB_LINEDOWN);
            return 0;
        case WM_KEYDOWN:
            pressKey(wParam);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            InvalidateRect(window, nullptr, TRUE);
            return 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SETCURSOR:
            if (setCursor()) return TRUE;
            break;
        case WM_LBUTTONDOWN:
            press(inList(placeOf(lParam)));
            return 0;
        case WM_LBUTTONUP:
            release(inList(placeOf(lParam)));
            return 0;
        default:
            break;
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

// --- its lines

bool AlertWindowHost::addItem(std::u16string_view text, AlertLineKind kind, std::u16string_view commandLine) {
    if (!window || text.empty()) return false;
    lines.push_back({std::u16string(text), std::u16string(commandLine), kind});
    layOut();
    return true;
}

void AlertWindowHost::clearItems() {
    lines.clear();
    layOut();
}

std::u16string AlertWindowHost::commandOf(std::size_t line) const {
    return line < lines.size() && lines[line].isLink() ? lines[line].commandLine : std::u16string();
}

std::u16string AlertWindowHost::shownText(std::size_t line) const {
    return formatText(u"[%d/%d] ", {static_cast<int>(line + 1), static_cast<int>(lines.size())}) +
           lines[line].text;
}

/// Each number changes with the number of lines, and so may the heights.
void AlertWindowHost::layOut() {
    if (!window) return;
    RECT client;
    GetClientRect(window, &client);
    LONG top = kGap;
    {
        const HDC context = GetDC(window);
        const auto font = guiFont(false);
        const SelectedObject selected(context, font.get());
        for (std::size_t i = 0; i < lines.size(); ++i) {
            RECT text{client.left + kBesideSign, 0, client.right, 0};
            const std::u16string shown = shownText(i);
            DrawTextW(context, shown.c_str(), -1, &text, DT_CALCRECT | DT_WORDBREAK);
            const LONG height = std::max<LONG>(text.bottom, kLowest);
            lines[i].area = {client.left, top, client.right, top + height};
            OffsetRect(&text, 0, top + (height - text.bottom) / 2);
            lines[i].textArea = text;
            top += height + kGap;
        }
        ReleaseDC(window, context);
    }
    SCROLLINFO bar{.cbSize = sizeof bar, .fMask = SIF_RANGE | SIF_PAGE | SIF_DISABLENOSCROLL};
    bar.nMax = top - kGap;
    bar.nPage = static_cast<UINT>(client.bottom);
    SetScrollInfo(window, SB_VERT, &bar, TRUE);
    InvalidateRect(window, nullptr, TRUE);
}

void AlertWindowHost::paint() const {
    PAINTSTRUCT painting;
    const HDC context = BeginPaint(window, &painting);
    SetViewportOrgEx(context, 0, -scrollPosition(), nullptr);
    SetBkMode(context, TRANSPARENT);
    for (std::size_t i = 0; i < lines.size(); ++i) paintLine(context, i);
    EndPaint(window, &painting);
}

void AlertWindowHost::paintLine(HDC context, std::size_t i) const {
    const Line& line = lines[i];
    const bool isError = line.kind == AlertLineKind::Error || line.kind == AlertLineKind::ErrorLink;
    DrawIconEx(context, line.area.left, line.area.top, signs[isError], kSign, kSign, 0, nullptr, DI_NORMAL);
    const auto font = guiFont(line.isLink());
    const SelectedObject selected(context, font.get());
    SetTextColor(context, !line.isLink() ? GetSysColor(COLOR_BTNTEXT) : line.isVisited ? kVisited : kFresh);
    RECT area = line.textArea;
    area.right = line.area.right;
    DrawTextW(context, shownText(i).c_str(), -1, &area, DT_WORDBREAK);
    if (GetFocus() == window) DrawFocusRect(context, &line.area);
}

// --- scrolling

int AlertWindowHost::scrollPosition() const {
    return scrollBar(window).nPos;
}

/// Where the window has to stand for the next line below to begin it, or for the one before.
int AlertWindowHost::nextLine(int position, bool isBelow) const {
    const auto start = [](const Line& line) { return line.area.top - kGap; };
    if (!isBelow) {
        const auto first = std::ranges::lower_bound(lines, position, {}, start);
        return first == lines.begin() ? 0 : start(*std::prev(first));
    }
    const auto next = std::ranges::upper_bound(lines, position, {}, start);
    return next != lines.end() ? start(*next) : lines.empty() ? 0 : lines.back().area.bottom;
}

/// A line that is higher than the window takes several steps.
void AlertWindowHost::scroll(int code) {
    SCROLLINFO bar = scrollBar(window);
    const int before = bar.nPos, page = static_cast<int>(bar.nPage);
    switch (code) {
        case SB_LINEUP:
            bar.nPos = std::max(nextLine(before, false), before - page);
            break;
        case SB_LINEDOWN:
            bar.nPos = std::min(nextLine(before, true), before + page);
            break;
        case SB_PAGEUP:
            bar.nPos -= page;
            break;
        case SB_PAGEDOWN:
            bar.nPos += page;
            break;
        case SB_THUMBTRACK:
            bar.nPos = bar.nTrackPos;
            break;
        case SB_TOP:
            bar.nPos = bar.nMin;
            break;
        case SB_BOTTOM:
            bar.nPos = bar.nMax;
            break;
        default:
            return;
    }
    bar.fMask = SIF_POS;
    SetScrollInfo(window, SB_VERT, &bar, TRUE);
    const int now = scrollPosition();  // within its range
    if (now == before) return;
    ScrollWindowEx(window, 0, before - now, nullptr, nullptr, nullptr, nullptr, SW_ERASE | SW_INVALIDATE);
    UpdateWindow(window);
}

void AlertWindowHost::pressKey(WPARAM key) {
    constexpr struct {
        WPARAM key;
        const WCHAR* name;
        int code;
    } kKeys[] = {{VK_PRIOR, u"VK_PRIOR", SB_PAGEUP}, {VK_NEXT, u"VK_NEXT", SB_PAGEDOWN},
                 {VK_END, u"VK_END", SB_BOTTOM},     {VK_HOME, u"VK_HOME", SB_TOP},
                 {VK_UP, u"VK_UP", SB_LINEUP},       {VK_DOWN, u"VK_DOWN", SB_LINEDOWN}};
    for (const auto& one : kKeys) {
        if (one.key != key) continue;
        OutputDebugStringW((u"CZVAlertWnd::OnKeyDown::" + std::u16string(one.name) + u"\n").c_str());
        scroll(one.code);
    }
}

// --- links

POINT AlertWindowHost::inList(POINT place) const {
    return {place.x, place.y + scrollPosition()};
}

std::size_t AlertWindowHost::linkAt(POINT place) const {
    const auto found = std::find_if(lines.begin(), lines.end(), [&](const Line& line) {
        return line.isLink() && PtInRect(&line.textArea, place);
    });
    return static_cast<std::size_t>(found - lines.begin());
}

bool AlertWindowHost::setCursor() const {
    if (std::none_of(lines.begin(), lines.end(), [](const Line& line) { return line.isLink(); }))
        return false;
    POINT pointer;
    GetCursorPos(&pointer);
    ScreenToClient(window, &pointer);
    const bool isOnLink = linkAt(inList(pointer)) < lines.size();
    SetCursor(LoadCursorW(nullptr, isOnLink ? IDC_HAND : IDC_ARROW));
    return true;
}

void AlertWindowHost::press(POINT place) {
    pressed = place;
    const std::size_t link = linkAt(place);
    if (link == lines.size() || lines[link].isVisited) return;
    lines[link].isVisited = true;
    RECT changed = lines[link].textArea;
    OffsetRect(&changed, 0, -scrollPosition());
    InvalidateRect(window, &changed, TRUE);
}

void AlertWindowHost::release(POINT place) {
    const std::size_t link = linkAt(place);
    if (link == lines.size() || link != linkAt(pressed)) return;
    // The page may fill the list anew while it answers.
    std::u16string commandLine = lines[link].commandLine;
    SendMessageW(GetParent(window), kAlertClicked, link, reinterpret_cast<LPARAM>(commandLine.data()));
}
