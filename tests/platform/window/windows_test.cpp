// Windows and messages: queues, threads, painting, places in mirrored windows.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "testing/windows.h"

using namespace platform::testing;
using testing::ElementsAre;

namespace {

using Answer = std::function<std::optional<LRESULT>(HWND, UINT, WPARAM, LPARAM)>;

LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // WM_NCCREATE brings the pointer given to CreateWindowExW, and it is kept with the window. A
    // message that comes before it, such as WM_GETMINMAXINFO, finds null and goes to the default
    // handling.
    if (message == WM_NCCREATE)
        SetWindowLongPtrW(
            window, GWLP_USERDATA,
            reinterpret_cast<LONG_PTR>(reinterpret_cast<CREATESTRUCTW*>(lParam)->lpCreateParams));
    const auto* answer = reinterpret_cast<const Answer*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    // An answer with a value ends the message here, even if the value is 0. An empty one passes it
    // on to DefWindowProcW, so a test can watch a message without changing what happens.
    if (answer && *answer)
        if (const auto result = (*answer)(window, message, wParam, lParam)) return *result;
    return DefWindowProcW(window, message, wParam, lParam);
}

// Makes a visible window that answers through the given function. The function isn't copied: the
// window keeps its address, so it must live at least as long as the window.
HWND make(DWORD style, int x, int y, int width, int height, HWND parent = nullptr,
          const Answer* answer = nullptr, DWORD extendedStyle = 0) {
    // A class can be registered only once under its name, so a static variable does it on the
    // first call and keeps the outcome for later ones.
    static const bool registered = [] {
        WNDCLASSW record{};
        // Without CS_DBLCLKS the second of two quick clicks would arrive as another WM_LBUTTONDOWN
        // and not as WM_LBUTTONDBLCLK.
        record.style = CS_DBLCLKS;
        record.lpfnWndProc = procedure;
        // A system colour stands for a brush when 1 is added to its number, which keeps colour 0
        // apart from a null brush. This background is the white that the painting tests look for.
        record.hbrBackground = reinterpret_cast<HBRUSH>(static_cast<std::intptr_t>(COLOR_WINDOW + 1));
        record.lpszClassName = u"TestWindow";
        return RegisterClassW(&record) != 0;
    }();
    EXPECT_TRUE(registered);
    return CreateWindowExW(extendedStyle, u"TestWindow", u"", style | WS_VISIBLE, x, y, width, height, parent,
                           nullptr, nullptr, const_cast<Answer*>(answer));
}

void fill(HDC context, const RECT& area, COLORREF colour) {
    const HBRUSH brush = CreateSolidBrush(colour);
    FillRect(context, &area, brush);
    DeleteObject(brush);
}

/// A WM_PAINT that fills everything it may with one colour.
Answer painter(COLORREF colour, std::vector<COLORREF>* order = nullptr) {
    // The colour and the pointer are captured by value, as they must outlast this call. The list
    // that order points to has to outlive the windows that use the answer.
    return [=](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message != WM_PAINT) return {};
        if (order) order->push_back(colour);
        PAINTSTRUCT paint;
        // BeginPaint also makes the area valid again. A WM_PAINT answered without it would come
        // back without end.
        BeginPaint(window, &paint);
        RECT all{};
        GetClientRect(window, &all);
        fill(paint.hdc, all, colour);
        EndPaint(window, &paint);
        return 0;
    };
}

constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);

TEST(Queues, OrderOfMessagesAndTheirEnd) {
    std::vector<UINT> seen;
    const Answer note = [&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message >= WM_APP || message == WM_PAINT || message == WM_TIMER) seen.push_back(message);
        return {};
    };
    const HWND window = make(WS_POPUP, 0, 0, 50, 50, nullptr, &note);
    // Deals with the messages that creation caused, including the first painting, so that the list
    // then holds only what follows.
    pump();
    seen.clear();
    InvalidateRect(window, nullptr, FALSE);
    PostMessageW(window, WM_APP + 1, 0, 0);
    PostMessageW(window, WM_APP + 2, 0, 0);
    // A sent message goes straight to the procedure and past the queue. So WM_APP comes first,
    // although two messages were posted before it.
    SendMessageW(window, WM_APP, 0, 0);
    // The quit message waits until the posted messages are taken, but it comes before painting.
    // The loop therefore ends with the window still invalid, and the pump after it brings the
    // WM_PAINT.
    PostQuitMessage(5);
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0)) DispatchMessageW(&message);
    EXPECT_EQ(message.wParam, 5u);
    EXPECT_THAT(seen, ElementsAre(WM_APP, WM_APP + 1, WM_APP + 2))
        << "painting waits until nothing else is there";
    pump();
    EXPECT_EQ(seen.back(), WM_PAINT);
    SetTimer(window, 7, 10, nullptr);
    // The filter lets only timer messages through, so the call waits until the timer with number 7
    // is due.
    ASSERT_TRUE(GetMessageW(&message, window, WM_TIMER, WM_TIMER));
    EXPECT_EQ(message.wParam, 7u);
    DestroyWindow(window);
}

TEST(Queues, SendsAcrossThreadsBothWays) {
    // Set by the other thread when its window exists, and awaited by this one. It is atomic
    // because both touch it at the same time.
    std::atomic<HWND> there = nullptr;
    HWND here = nullptr;
    const auto self = std::this_thread::get_id();
    const Answer back = [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message != WM_APP) return {};
        // A message must be handled in the thread that made the window, even when another thread
        // sends it.
        EXPECT_EQ(std::this_thread::get_id(), self);
        return static_cast<LRESULT>(wParam) + 1;
    };
    here = make(WS_POPUP, 0, 0, 10, 10, nullptr, &back);
    std::thread other([&] {
        const Answer forth = [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
            if (message == WM_APP) return 10 * SendMessageW(here, WM_APP, wParam, 0);
            if (message == WM_APP + 1) PostQuitMessage(0);
            return {};
        };
        const HWND window = make(WS_POPUP, 0, 0, 10, 10, nullptr, &forth);
        there = window;
        MSG message;
        while (GetMessageW(&message, nullptr, 0, 0)) DispatchMessageW(&message);
    });
    while (!there) std::this_thread::yield();
    // The 4 goes to the other thread, which sends it back here and gets 5, then returns 10 times
    // that. If this thread didn't answer while it waits, both would wait for each other forever.
    EXPECT_EQ(SendMessageW(there, WM_APP, 4, 0), 50) << "the waiting sender answers meanwhile";
    PostMessageW(there, WM_APP + 1, 0, 0);
    other.join();
    EXPECT_FALSE(IsWindow(there)) << "a thread's windows go with it";
    // A message to a window that is gone gives 0 and must not wait for the thread that has ended.
    EXPECT_EQ(SendMessageW(there, WM_APP, 4, 0), 0);
    DestroyWindow(here);
}

TEST(Painting, ChildrenAreInvalidWithTheirParentUnlessClipped) {
    for (const DWORD clipping : {DWORD{0}, WS_CLIPCHILDREN}) {
        std::vector<COLORREF> order;
        const Answer parent = painter(kRed, &order), child = painter(kGreen, &order);
        const HWND outer = make(WS_POPUP | clipping, 10, 10, 100, 60, nullptr, &parent);
        // The child's handle isn't needed, as the child is destroyed together with its parent.
        make(WS_CHILD, 20, 20, 30, 20, outer, &child);
        const QImage both = picture(outer);
        EXPECT_EQ(both.pixelColor(5, 5), QColor(Qt::red));
        // The child begins at 20, 20, so this is its first pixel. The others checked lie in the
        // parent, before and behind the child.
        EXPECT_EQ(both.pixelColor(20, 20), QColor(0, 255, 0));
        EXPECT_EQ(both.pixelColor(50, 40), QColor(Qt::red));
        order.clear();
        InvalidateRect(outer, nullptr, TRUE);
        EXPECT_EQ(picture(outer), both);
        // Without WS_CLIPCHILDREN, invalidating the parent reaches the child as well, and both
        // paint, the parent first. With it, the child's area is left out and only the parent
        // paints. The picture is the same either way.
        EXPECT_EQ(order, clipping ? std::vector{kRed} : (std::vector{kRed, kGreen}));
        DestroyWindow(outer);
    }
}

// A page paints a preview into a button from its own WM_PAINT, with both contexts open.
TEST(Painting, BeginPaintOfAChildWithinTheParents) {
    HWND child = nullptr;
    RECT invalid{};
    int childPaints = 0;
    const Answer inner = [&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        childPaints += message == WM_PAINT;
        return {};
    };
    const Answer page = [&](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        // The page can be asked to paint before the child exists; that painting is left to the
        // default.
        if (message != WM_PAINT || !child) return {};
        PAINTSTRUCT own, preview;
        BeginPaint(window, &own);
        BeginPaint(child, &preview);
        invalid = preview.rcPaint;
        // Far larger than the child, to see that the context itself limits painting to the child's
        // invalid part.
        fill(preview.hdc, {-100, -100, 500, 500}, kBlue);
        fill(own.hdc, {0, 0, 10, 10}, kRed);
        EndPaint(child, &preview);
        EndPaint(window, &own);
        return 0;
    };
    const HWND outer = make(WS_POPUP, 0, 0, 100, 100, nullptr, &page);
    child = make(WS_CHILD, 40, 40, 40, 40, outer, &inner);
    picture(outer);
    childPaints = 0;
    // In the page this part ends at 60, 50. The child begins at 40, 40, so 20 by 10 pixels of it
    // are invalid, which is what rcPaint must say.
    const RECT part{0, 0, 60, 50};
    const HDC context = GetDC(child);
    // Paints the child green outside any WM_PAINT, so that later blue shows what the page painted
    // and green what it couldn't reach.
    fill(context, {0, 0, 40, 40}, kGreen);
    ReleaseDC(child, context);
    InvalidateRect(outer, &part, FALSE);
    const QImage image = picture(outer);
    EXPECT_EQ(childPaints, 0) << "the page has painted the child already";
    EXPECT_TRUE(invalid.left == 0 && invalid.top == 0 && invalid.right == 20 && invalid.bottom == 10);
    EXPECT_EQ(image.pixelColor(59, 49), QColor(Qt::blue));
    // The invalid part ends before x = 60 and y = 50. So 59, 49 is blue, while 61, 49 and 59, 51
    // are beyond it on one side each and stay green.
    EXPECT_EQ(image.pixelColor(61, 49), QColor(0, 255, 0)) << "only the invalid part can be painted";
    EXPECT_EQ(image.pixelColor(59, 51), QColor(0, 255, 0));
    EXPECT_EQ(image.pixelColor(5, 5), QColor(Qt::red));
    DestroyWindow(outer);
}

TEST(Painting, AWindowThatInvalidatesItselfDoesntHoldUp) {
    const Answer restless = [&](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        // Each erasing makes the window invalid again, so waiting until nothing is left to paint
        // would never end. The picture has to come all the same.
        if (message == WM_ERASEBKGND) InvalidateRect(window, nullptr, FALSE);
        return {};
    };
    const HWND window = make(WS_POPUP, 0, 0, 20, 20, nullptr, &restless);
    EXPECT_FALSE(picture(window).isNull());
    DestroyWindow(window);
}

TEST(Painting, ScrollsPixelsAndBaresTheRest) {
    const HWND window = make(WS_POPUP, 0, 0, 20, 40);
    picture(window);
    HDC context = GetDC(window);
    fill(context, {0, 0, 20, 10}, kRed);
    fill(context, {0, 10, 20, 40}, kGreen);
    ReleaseDC(window, context);
    RECT bare{};
    // Moves the content up by 10 rows. The red band is pushed out, green starts at the top, and
    // rows 30 to 39 are bared. SW_ERASE has these filled with the white background.
    EXPECT_EQ(ScrollWindowEx(window, 0, -10, nullptr, nullptr, nullptr, &bare, SW_INVALIDATE | SW_ERASE),
              SIMPLEREGION);
    EXPECT_EQ(bare.top, 30);
    const QImage image = picture(window);
    EXPECT_EQ(image.pixelColor(5, 2), QColor(0, 255, 0));
    EXPECT_EQ(image.pixelColor(5, 35), QColor(Qt::white));
    DestroyWindow(window);
}

TEST(Frames, ScrollBarTellsWhatIsPressed) {
    std::vector<WORD> told;
    const Answer note = [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_VSCROLL) told.push_back(LOWORD(wParam));
        return {};
    };
    const HWND window = make(WS_POPUP | WS_VSCROLL, 0, 0, 100, 200, nullptr, &note);
    const SCROLLINFO range{sizeof(SCROLLINFO), SIF_RANGE | SIF_PAGE | SIF_POS, 0, 99, 20, 90, 0};
    // The highest position is 99 - 20 + 1 = 80, so the 90 asked for is cut to that.
    EXPECT_EQ(SetScrollInfo(window, SB_VERT, &range, TRUE), 80) << "the last page ends at the range's end";
    const auto press = [&](int y) {
        // A press on a scroll bar runs a loop of its own until the button is let go. The release
        // is posted first and waits in the queue; sent afterwards, it would come too late, as the
        // call wouldn't return.
        PostMessageW(window, WM_LBUTTONUP, 0, 0);
        SendMessageW(window, WM_NCLBUTTONDOWN, HTVSCROLL, MAKELPARAM(95, y));
    };
    // The three places are the arrow at the top, the track above the thumb, which stands at the
    // end, and the arrow at the bottom. Each press reports its step and then SB_ENDSCROLL.
    press(3);
    press(50);
    press(197);
    EXPECT_THAT(told,
                ElementsAre(SB_LINEUP, SB_ENDSCROLL, SB_PAGEUP, SB_ENDSCROLL, SB_LINEDOWN, SB_ENDSCROLL));
    keepPicture(window, "scrolled_window");

    told.clear();
    EXPECT_TRUE(doubleClickAt(window, 95, 197));
    EXPECT_EQ(std::ranges::count(told, SB_LINEDOWN), 2) << "quick clicks are clicks";

    // Held down, it goes on.
    told.clear();
    // The button is let go by a timer after 600 milliseconds, which runs inside the loop of the
    // press. In that time the bar must repeat, so more than two steps are told.
    SetTimer(window, 1, 600, [](HWND self, UINT, UINT_PTR timer, DWORD) {
        KillTimer(self, timer);
        PostMessageW(self, WM_LBUTTONUP, 0, 0);
    });
    SendMessageW(window, WM_NCLBUTTONDOWN, HTVSCROLL, MAKELPARAM(95, 197));
    EXPECT_GT(std::ranges::count(told, SB_LINEDOWN), 2);
    DestroyWindow(window);
}

TEST(Frames, CaptionsAreReadFromTheSideOfTheText) {
    for (const DWORD direction : {DWORD{0}, WS_EX_RTLREADING, WS_EX_LAYOUTRTL}) {
        const HWND window = make(WS_POPUP | WS_CAPTION | WS_SYSMENU, 0, 0, 200, 100, nullptr, nullptr,
                                 direction | WS_EX_CONTEXTHELP);
        const auto partAt = [&](int x) { return SendMessageW(window, WM_NCHITTEST, 0, MAKELPARAM(x, 10)); };
        // Counts from the side where the text begins. The window is 200 wide, so in the two
        // right-to-left styles 10 becomes 189, and the close button is looked for near the left
        // edge.
        const auto fromStart = [&](int x) { return partAt(direction ? 199 - x : x); };
        EXPECT_EQ(fromStart(10), HTCAPTION) << direction;
        EXPECT_EQ(fromStart(150), HTHELP) << direction;
        EXPECT_EQ(fromStart(190), HTCLOSE) << direction;
        DestroyWindow(window);
    }
}

TEST(Mirroring, ClientCoordinatesCountFromTheRight) {
    const Answer child = painter(kGreen);
    std::vector<POINT> clicks;
    const Answer parent = [&](HWND window, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_LBUTTONDOWN) clicks.push_back({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        if (message != WM_PAINT) return {};
        PAINTSTRUCT paint;
        BeginPaint(window, &paint);
        fill(paint.hdc, {0, 0, 5, 5}, kRed);
        EndPaint(window, &paint);
        return 0;
    };
    // In this mirrored window, 80 pixels wide, client x = 0 is the rightmost column, 79 in the
    // picture. The red square from 0 to 5 thus covers columns 75 to 79.
    const HWND outer = make(WS_POPUP, 100, 100, 80, 40, nullptr, &parent, WS_EX_LAYOUTRTL);
    const HWND inner = make(WS_CHILD, 10, 10, 20, 20, outer, &child);
    EXPECT_NE(GetWindowLongW(inner, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_LAYOUTRTL), 0)
        << "children inherit it";
    const QImage image = picture(outer);
    EXPECT_EQ(image.pixelColor(79, 0), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(75, 0), QColor(Qt::red));
    EXPECT_EQ(image.pixelColor(74, 0), QColor(Qt::white));
    // The child lies from 10 to 30 counted from the right, which is columns 50 to 69 of the
    // picture and, with the window at 100, 150 to 170 on the screen.
    EXPECT_EQ(image.pixelColor(50, 10), QColor(0, 255, 0));
    EXPECT_EQ(image.pixelColor(70, 10), QColor(Qt::white));

    RECT area{};
    GetWindowRect(inner, &area);
    EXPECT_EQ(area.left, 150);
    EXPECT_EQ(area.right, 170);
    // Given two points, the call treats them as a rectangle and swaps left and right when it
    // mirrors. Otherwise left would come out as 30 and right as 10.
    MapWindowPoints(nullptr, outer, reinterpret_cast<POINT*>(&area), 2);
    EXPECT_TRUE(area.left == 10 && area.right == 30) << "a rectangle stays one";
    MoveWindow(inner, area.left, area.top, 20, 20, FALSE);
    GetWindowRect(inner, &area);
    EXPECT_EQ(area.left, 150) << "and leads back to the same place";

    // The click is given from the left edge of the picture, so column 79 must arrive as client x =
    // 0.
    clickAt(outer, 79, 30);
    ASSERT_EQ(clicks.size(), 1u);
    EXPECT_EQ(clicks[0].x, 0);
    DestroyWindow(outer);
}

TEST(Mouse, CursorLeavingCaptureAndDoubleClick) {
    std::vector<UINT> seen;
    const Answer note = [&](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_SETCURSOR || (message >= WM_MOUSEMOVE && message <= WM_RBUTTONUP) ||
            message == WM_MOUSELEAVE)
            seen.push_back(message);
        if (message == WM_MOUSEMOVE) {
            // A request for WM_MOUSELEAVE holds for one leaving only, so it is made again with
            // each move.
            TRACKMOUSEEVENT track{sizeof(TRACKMOUSEEVENT), TME_LEAVE, window, 0};
            TrackMouseEvent(&track);
        }
        return {};
    };
    const HWND outer = make(WS_POPUP, 0, 0, 100, 100);
    const HWND inner = make(WS_CHILD, 0, 0, 50, 50, outer, &note);
    // Both moves are given in the outer window. The point 10, 10 lies over the child and brings it
    // the move; 80, 80 is outside it and brings the leaving.
    movePointer(outer, 10, 10);
    movePointer(outer, 80, 80);
    EXPECT_THAT(seen, ElementsAre(WM_SETCURSOR, WM_MOUSEMOVE, WM_MOUSELEAVE));
    seen.clear();
    doubleClickAt(inner, 10, 10);
    // Cursor questions go with the mouse messages. They are taken out so that only the order of
    // move, presses and releases is compared.
    std::erase(seen, WM_SETCURSOR);
    EXPECT_THAT(seen,
                ElementsAre(WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP));
    seen.clear();
    // At 90, 90 the pointer is outside the child, which gets the move only because it holds the
    // capture. No WM_SETCURSOR comes first, unlike in the free move above.
    SetCapture(inner);
    movePointer(outer, 90, 90);
    ASSERT_FALSE(seen.empty());
    EXPECT_EQ(seen.front(), WM_MOUSEMOVE) << "who holds the mouse gets it everywhere";
    ReleaseCapture();
    EnableWindow(inner, FALSE);
    seen.clear();
    clickAt(outer, 10, 10);
    EXPECT_THAT(seen, ElementsAre()) << "a disabled child's clicks are its parent's";
    DestroyWindow(outer);
}

TEST(Windows, SubclassingExtraDataAndOrder) {
    const HWND outer = make(WS_POPUP, 0, 0, 100, 100);
    const HWND first = make(WS_CHILD, 0, 0, 10, 10, outer), second = make(WS_CHILD, 0, 0, 10, 10, outer);
    EXPECT_EQ(GetWindow(outer, GW_CHILD), first)
        << "the first made is the uppermost, and first in the tab order";
    // The second window is the one to be placed behind, so first comes after second. The two flags
    // keep its place and size, and the zeros are ignored.
    SetWindowPos(first, second, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(GetWindow(outer, GW_CHILD), second);
    EXPECT_EQ(GetWindow(second, GW_HWNDNEXT), first);

    // Static because a lambda can become a window procedure only if it captures nothing, and it
    // has to call the earlier procedure.
    static WNDPROC before = nullptr;
    const WNDPROC loud = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        return message == WM_GETTEXTLENGTH ? 99 : CallWindowProcW(before, window, message, wParam, lParam);
    };
    before =
        reinterpret_cast<WNDPROC>(SetWindowLongPtrW(first, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(loud)));
    EXPECT_EQ(reinterpret_cast<ULONG_PTR>(before), GetClassLongPtrW(first, GCLP_WNDPROC));
    SetWindowTextW(first, u"abc");
    // The new procedure answers the question for the length with 99 and passes the rest on, so the
    // text itself is still stored and read as "abc".
    EXPECT_EQ(GetWindowTextLengthW(first), 99);
    WCHAR text[3];
    // Three places hold two characters and the closing zero, and the result counts only the
    // characters. The false length of 99 has no influence on it.
    EXPECT_EQ(GetWindowTextW(first, text, 3), 2);
    EXPECT_EQ(std::u16string(text), u"ab");

    // The class was registered without extra bytes, so even index 0 is out of range. As 0 could
    // also be a stored value, the last error tells the difference.
    EXPECT_EQ(GetWindowLongPtrW(first, 0), 0);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_INDEX);
    DestroyWindow(outer);
    EXPECT_FALSE(IsWindow(first));
    // The child went with its parent, and its old handle must be refused with an error.
    EXPECT_EQ(SetWindowPos(first, nullptr, 0, 0, 0, 0, 0), FALSE);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_WINDOW_HANDLE);
}

}  // namespace
