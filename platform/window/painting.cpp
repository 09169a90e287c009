// What has to be painted anew, in which order, and the contexts that paint it.
#include <algorithm>

#include <QPainter>

#include "draw/device.h"
#include "draw/screen.h"
#include "kernel/text.h"
#include "window/core.h"
#include "window/display.h"
#include "window/queue.h"

namespace platform::window {
namespace {

/// An empty region would mean "everything" to a device.
const QRegion& nothing() {
    // Pictures begin at 0,0, so this single pixel lies outside them and clipping to it lets
    // nothing through.
    static const QRegion outside(-8, -8, 1, 1);
    return outside;
}

bool clips(const Window& window, DWORD style) {
    return (window.style & style) != 0;
}

// Children are kept uppermost first, so those met before the window itself are the ones above it.
// The window must have a parent.
QRegion coveredAbove(const Window& window) {
    QRegion covered;
    for (const auto& sibling : window.parent->children) {
        if (sibling.get() == &window) break;
        if (sibling->isVisible()) covered += screenArea(*sibling);
    }
    return covered;
}

/// What a context of the window may paint, in pixels of the top-level window's picture.
QRegion paintable(Window& window, bool whole) {
    if (!isShown(window)) return nothing();
    QRegion region = whole ? screenArea(window) : clientOnScreen(window);
    if (!whole && clips(window, WS_CLIPCHILDREN))
        for (const auto& child : window.children)
            if (child->isVisible()) region -= screenArea(*child);
    // Climbs to the top-level window. Each step cuts the region to the parent's client area and,
    // with WS_CLIPSIBLINGS, takes away what stands above that ancestor. It stops short of the
    // desktop: top-level windows have pictures of their own, so one lying over another takes
    // nothing from it.
    for (const Window* one = &window; one->parent && one->parent != desktop().get(); one = one->parent) {
        region &= clientOnScreen(*one->parent);
        if (clips(*one, WS_CLIPSIBLINGS)) region -= coveredAbove(*one);
    }
    // All was in screen pixels so far. With the top-level window at 300,200, a client area at
    // 310,240 ends up at 10,40 in its picture.
    region.translate(-screenArea(topLevel(window)).topLeft());
    return region.isEmpty() ? nothing() : region;
}

std::shared_ptr<QImage> pictureOf(Window& top) {
    // A QImage without width or height is null and can't be painted on, hence at least one pixel.
    const QSize size = top.area.size().expandedTo({1, 1});
    if (!top.picture || top.picture->size() != size) {
        const auto old = top.picture;
        top.picture = std::make_shared<QImage>(size, QImage::Format_RGB32);
        const COLORREF face = GetSysColor(COLOR_BTNFACE);
        // A COLORREF holds red in its lowest byte, so the parts are taken out one by one. The old
        // pixels then go on top, and only newly gained space shows this colour until it is
        // painted.
        top.picture->fill(qRgb(face & 0xFF, face >> 8 & 0xFF, face >> 16 & 0xFF));
        if (old) QPainter(top.picture.get()).drawImage(0, 0, *old);
    }
    return top.picture;
}

// Asks the window for place, size and clipping at each call instead of keeping them, so a context
// held across a move or resize still fits. The shared pointer keeps the object alive after the
// window has gone; a missing parent is the sign of that.
class WindowDevice : public draw::Device {
public:
    WindowDevice(WindowPtr window, bool whole, std::optional<QRegion> only)
        : window_(std::move(window)), whole_(whole), only_(std::move(only)) {}

    QPaintDevice* canvas() override {
        Guard guard(lock());
        if (window_ == desktop()) return &screen();
        if (!window_->parent) return &screen();  // it has gone, the context hasn't
        picture_ = pictureOf(topLevel(*window_));
        return picture_.get();
    }
    QPoint origin() const override {
        Guard guard(lock());
        if (window_ == desktop() || !window_->parent) return {};
        const QPoint at = (whole_ ? screenArea(*window_) : clientOnScreen(*window_)).topLeft();
        return at - screenArea(topLevel(*window_)).topLeft();
    }
    QRegion visible() const override {
        Guard guard(lock());
        if (window_ == desktop() || !window_->parent) return nothing();
        const QRegion region = paintable(*window_, whole_);
        if (!only_) return region;
        // `only_` is in pixels of the client area, the region in pixels of the picture, hence the
        // shift. origin() takes the lock again while it is held here, so the lock has to be
        // re-entrant.
        const QRegion both = region & only_->translated(origin());
        return both.isEmpty() ? nothing() : both;
    }
    int width() const override {
        Guard guard(lock());
        return whole_ ? window_->area.width() : clientSize(*window_).width();
    }
    int capability(int index) const override { return draw::screenCapability(index); }

private:
    /// Contexts of the whole screen measure; what they paint is lost.
    static QImage& screen() {
        static QImage pixel = [] {
            QImage image(1, 1, QImage::Format_RGB32);
            image.fill(Qt::white);
            return image;
        }();
        return pixel;
    }

    WindowPtr window_;
    bool whole_;
    std::optional<QRegion> only_;
    std::shared_ptr<QImage> picture_;  // the one in use stays while the window gets a new one
};

HDC open(const WindowPtr& window, bool whole, std::optional<QRegion> only = {}) {
    draw::ensureGraphics();
    const HDC context = draw::createContext(std::make_shared<WindowDevice>(window, whole, std::move(only)));
    if (context && window->isMirrored()) SetLayout(context, LAYOUT_RTL);
    return context;
}

void pictureChanged(HWND handle) {
    const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    Guard guard(lock());
    if (window && window != desktop()) topLevel(*window).pictureChanged = true;
}

// Spreads dirty pixels, given in the window's client area, over it and its children. With
// WS_CLIPCHILDREN a child's area is taken from the window: in a client area of 100 by 100 with a
// child of 20 by 20 at 10,10, that square goes to the child if `children` is set and to nobody
// otherwise. Without the style both get it, whatever `children` says, because the window paints
// over the child.
void add(Window& window, const QRegion& pixels, bool erase, bool children) {
    QRegion own = pixels & QRect({0, 0}, clientSize(window));
    const bool clipped = clips(window, WS_CLIPCHILDREN);
    for (const auto& child : window.children) {
        if (!child->isVisible()) continue;
        const QRect area = flipped(window, child->area);
        const QRegion part = own & area;
        if (clipped) own -= area;
        if (part.isEmpty() || (clipped && !children)) continue;
        const QMargins frame = frameOf(*child);
        if (!frame.isNull()) child->frameDirty = true;
        // From the parent's client pixels to the child's: with the child at 10,10 and a frame of
        // 2, the point 15,15 becomes 3,3. What falls on the frame is cut off at the start of the
        // next call.
        add(*child, part.translated(-area.topLeft() - QPoint(frame.left(), frame.top())), erase, children);
    }
    if (own.isEmpty()) return;
    window.update += own;
    // A wish to erase stays until BeginPaint or a full validation; a later call without it doesn't
    // take it back.
    window.erase |= erase;
}

// Looks at a window before its children, so a parent that paints across them does so first.
HWND dirtyBelow(const Window& window) {
    if (!window.isVisible()) return nullptr;
    if (!window.update.isEmpty() || window.frameDirty) return window.handle;
    for (const auto& child : window.children)
        if (const HWND found = dirtyBelow(*child)) return found;
    return nullptr;
}

/// Paints a window and all that stands in it until nothing is left; a procedure that invalidates itself while
/// it paints doesn't hold us for ever.
void paintTree(HWND handle) {
    for (int rounds = 0; rounds < 2000; ++rounds) {
        // Looked up anew in each round, as the procedure that painted last may have destroyed the
        // window. The lock is given up before paintNow, which calls into the program.
        const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
        Guard guard(lock());
        const HWND dirty = window && isShown(*window) ? dirtyBelow(*window) : nullptr;
        guard.unlock();
        if (!dirty) return;
        paintNow(dirty);
    }
}

QRegion pixelsOf(const Window& window, const RECT* area) {
    // Callers count from the right edge in a mirrored window, update regions from the left, so the
    // rectangle is flipped on the way in.
    return area ? QRegion(flipped(window, toRect(*area).normalized()))
                : QRegion(QRect({0, 0}, clientSize(window)));
}

/// The field of a window that takes what is typed, for input methods: they keep out of secrets.
QRect fieldIn(const Window& top, HWND focus) {
    const WindowPtr window = focus ? objectOf<Window>(focus) : nullptr;
    if (!window || &topLevel(*window) != &top || !window->windowClass ||
        !equalNoCase(window->windowClass->name, u"Edit") ||
        (window->style & (ES_PASSWORD | ES_READONLY)) != 0)
        return {};
    return screenArea(*window).translated(-screenArea(top).topLeft());
}

void wake(Window& window) {
    if (!window.queue) return;
    window.queue->paintPending = true;
    window.queue->wakeUp();
}

}  // namespace

void invalidate(Window& window, const QRegion& pixels, bool erase, bool children) {
    // Hidden windows collect nothing; applyPlace invalidates the whole window when it is shown.
    if (!isShown(window)) return;
    add(window, pixels, erase, children);
    wake(window);
}

void invalidateAll(Window& window) {
    window.frameDirty = !frameOf(window).isNull();
    invalidate(window, QRect({0, 0}, clientSize(window)), true, true);
}

void uncover(Window& parent, const QRect& pixels) {
    if (&parent != desktop().get()) invalidate(parent, pixels, true, true);
}

HWND nextToPaint(Queue& queue) {
    Guard guard(lock());
    if (!queue.paintPending) return nullptr;
    for (const auto& top : desktop()->children)
        if (top->queue.get() == &queue)
            if (const HWND dirty = dirtyBelow(*top)) return dirty;
    // The flag only falls once a search finds nothing dirty, so the queue is handed one window
    // after another until all its windows are done.
    queue.paintPending = false;
    return nullptr;
}

void paintNow(HWND handle) {
    const WindowPtr window = windowOf(handle);
    if (!window) return;
    {
        Guard guard(lock());
        if (window->update.isEmpty()) {
            // Only the frame is left to do. The flag is taken before the message goes out, so a
            // frame made dirty meanwhile isn't lost.
            const bool frame = std::exchange(window->frameDirty, false);
            guard.unlock();
            if (frame) callProcedure(window, WM_NCPAINT, 1, 0);
            return;
        }
        // BeginPaint and RDW_VALIDATE set this again. It is cleared before WM_PAINT and read after
        // it, to tell a procedure that took up the update from one that ignored it.
        window->paintAnswered = false;
    }
    callProcedure(window, WM_PAINT, 0, 0);
    Guard guard(lock());
    if (!window->paintAnswered) {  // nobody began to paint: asking again and again would lead nowhere
        window->update = {};
        window->frameDirty = false;
    }
}

void present() {
    if (!hasDisplay()) return;
    const auto queue = thisQueue();
    std::vector<Shown> changed;
    {
        Guard guard(lock());
        for (const auto& top : desktop()->children) {
            // The exchange has to stay last: a hidden window or one of another thread is skipped
            // before it, and so keeps its mark for later.
            if (top->queue != queue || !top->isVisible() || !std::exchange(top->pictureChanged, false))
                continue;
            // The copy is a picture of its own, so the window can go on painting while the display
            // uses this one.
            changed.push_back({top->handle, top->owner, top->area, pictureOf(*top)->copy(),
                               QString::fromUtf16(top->text.data(), static_cast<qsizetype>(top->text.size())),
                               top->isPassing(), queue->active == top->handle, fieldIn(*top, queue->focus)});
        }
    }
    std::reverse(changed.begin(), changed.end());  // the uppermost comes last, on top of the others
    for (Shown& one : changed) showOnDisplay(std::move(one));
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

HDC GetDC(HWND handle) {
    const WindowPtr window = handle ? windowOf(handle) : desktop();
    return window ? open(window, false) : nullptr;
}

HDC GetWindowDC(HWND handle) {
    const WindowPtr window = handle ? windowOf(handle) : desktop();
    return window ? open(window, true) : nullptr;
}

// Marks the picture as changed, which is what `present` looks for; deleting the context alone
// would leave the new pixels off the display.
int ReleaseDC(HWND window, HDC context) {
    pictureChanged(window);
    return DeleteDC(context) ? 1 : 0;
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    const WindowPtr window = windowOf(handle);
    if (!window || !paint) return nullptr;
    *paint = {};
    QRegion region;
    bool erase = false;
    bool frame = false;
    {
        Guard guard(lock());
        // Update region and flags are taken together before any message is sent. What gets
        // invalidated during WM_NCPAINT or WM_ERASEBKGND then counts for the next WM_PAINT instead
        // of being wiped out here.
        region = std::exchange(window->update, {});
        erase = std::exchange(window->erase, false);
        frame = std::exchange(window->frameDirty, false);
        window->paintAnswered = true;
    }
    if (frame) callProcedure(window, WM_NCPAINT, 1, 0);
    // An empty region is passed on too: the context then paints nothing, whereas leaving it out
    // would open the whole client area.
    paint->hdc = open(window, false, region);
    paint->rcPaint = region.isEmpty() ? RECT{} : fromRect(flipped(*window, region.boundingRect()));
    if (erase && paint->hdc)
        paint->fErase = !callProcedure(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc), 0);
    return paint->hdc;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    if (!paint || !paint->hdc) return FALSE;
    ReleaseDC(window, paint->hdc);
    return TRUE;
}

BOOL InvalidateRect(HWND handle, const RECT* area, BOOL erase) {
    return RedrawWindow(handle, area, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL ValidateRect(HWND handle, const RECT* area) {
    return RedrawWindow(handle, area, nullptr, RDW_VALIDATE);
}

BOOL UpdateWindow(HWND window) {
    if (!windowOf(window)) return FALSE;
    runOn(window, [=] { paintTree(window); });
    return TRUE;
}

BOOL RedrawWindow(HWND handle, const RECT* area, HRGN region, UINT flags) {
    const WindowPtr window = handle ? windowOf(handle) : desktop();
    if (!window) return FALSE;
    RECT box{};
    // A region counts only when no rectangle is given, and then as its bounding box: an L shape
    // stands for the full rectangle around it. `box` is declared outside because `area` goes on
    // pointing to it.
    if (region && !area && GetRgnBox(region, &box) != ERROR_REGION) area = &box;
    {
        Guard guard(lock());
        const QRegion pixels = pixelsOf(*window, area);
        // Validating comes first, so with both flags the area ends up dirty.
        if ((flags & RDW_VALIDATE) != 0) {
            window->update -= pixels;
            window->paintAnswered = true;
            if (window->update.isEmpty()) window->erase = false;
        }
        if ((flags & RDW_INVALIDATE) != 0) {
            if ((flags & RDW_FRAME) != 0) window->frameDirty = !frameOf(*window).isNull();
            invalidate(*window, pixels, (flags & RDW_ERASE) != 0, (flags & RDW_ALLCHILDREN) != 0);
        }
    }
    // Outside the lock, since this runs window procedures.
    if ((flags & RDW_UPDATENOW) != 0) UpdateWindow(window->handle);
    return TRUE;
}

int ScrollWindowEx(HWND handle, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN, LPRECT updateBox,
                   UINT flags) {
    const WindowPtr window = windowOf(handle);
    if (!window) return ERROR_REGION;
    const QRect client({0, 0}, clientSize(*window));
    const QRect bounds = clip ? client & flipped(*window, toRect(*clip)) : client;
    const QRect source = scroll ? client & flipped(*window, toRect(*scroll)) : client;
    // In a mirrored window dx counts towards the left, while all that follows is in plain pixels.
    // For the same reason the context's layout is set back to 0 before the copy.
    const QPoint way(window->isMirrored() ? -dx : dx, dy);
    const QRect moved = source.translated(way) & bounds;
    if (isShown(*window) && !moved.isEmpty()) {
        const HDC context = open(window, false);
        SetLayout(context, 0);
        BitBlt(context, moved.x(), moved.y(), moved.width(), moved.height(), context, moved.x() - way.x(),
               moved.y() - way.y(), SRCCOPY);
        ReleaseDC(handle, context);
    }
    Guard guard(lock());
    // What waited to be painted moves along; what nothing was moved into is bare.
    const QRegion waiting = (window->update & source).translated(way) & bounds;
    // With a client area of 100 by 100 and dy = -10, `moved` is the upper 90 rows and the 10 rows
    // at the bottom are bare.
    const QRegion bare = ((QRegion(source) + source.translated(way)) & bounds) - moved;
    if ((flags & (SW_INVALIDATE | SW_ERASE)) != 0)
        invalidate(*window, bare + waiting, (flags & SW_ERASE) != 0);
    if (updateBox) *updateBox = bare.isEmpty() ? RECT{} : fromRect(flipped(*window, bare.boundingRect()));
    return bare.isEmpty() ? NULLREGION : bare.rectCount() == 1 ? SIMPLEREGION : COMPLEXREGION;
}
