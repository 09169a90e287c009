// Making and ending windows, their tree, and what a window carries.
#include <algorithm>
#include <cstring>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "window/core.h"
#include "window/queue.h"

namespace platform::window {

// Recursive, because functions that hold it call others that take it, as PostQuitMessage does with
// thisQueue. Don't hold it while sending to another thread: that thread needs it to answer.
std::recursive_mutex& lock() {
    static auto* const one = new std::recursive_mutex;
    return *one;
}

// The root of the tree, whose children are the top-level windows. It has no queue, class or
// parent, so code that walks up or looks for a thread must allow for null. It is made at the first
// call and not freed.
const WindowPtr& desktop() {
    static const auto* const one = [] {
        auto window = std::make_shared<Window>();
        window->handle = handleFor<HWND>(window);
        window->style = WS_VISIBLE | WS_CLIPCHILDREN;
        window->procedure = DefWindowProcW;
        window->area = {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
        return new WindowPtr(window);
    }();
    return *one;
}

// Sets the last error for null and for ended handles alike; lookups that must leave it alone use
// objectOf directly. The result keeps the record alive even if the window is destroyed meanwhile.
WindowPtr windowOf(HWND handle) {
    WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    if (!window) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return window;
}

// Call it with the lock held, as parents are plain pointers. The desktop, having no parent, gives
// itself.
Window& topLevel(Window& window) {
    Window* top = &window;
    while (top->parent && top->parent != desktop().get()) top = top->parent;
    return *top;
}

HWND topLevelOf(HWND handle) {
    const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    Guard guard(lock());
    return window && window != desktop() ? topLevel(*window).handle : nullptr;
}

// The chain must also reach the desktop: a window that has been unlinked isn't shown, whatever its
// style says.
bool isShown(const Window& window) {
    for (const Window* one = &window; one; one = one->parent) {
        if (!one->isVisible()) return false;
        if (one == desktop().get()) return true;
    }
    return false;
}

// One disabled ancestor is enough to make a window unusable, whereas IsWindowEnabled looks at the
// window's own style alone.
bool isUsable(const Window& window) {
    for (const Window* one = &window; one; one = one->parent)
        if ((one->style & WS_DISABLED) != 0) return false;
    return true;
}

namespace {

// Siblings run from the topmost at the front to the lowest at the back. With T1 and T2 staying on
// top and A ordinary, a new ordinary B gives T1, T2, B, A, and a new topmost T3 goes before T1.
// The caller holds the lock.
void linkInto(Window& parent, const WindowPtr& window, bool onTop) {
    auto& siblings = parent.children;
    window->parent = &parent;
    if (!onTop) return siblings.push_back(window);
    // Ordinary windows go below those that stay on top.
    auto place = siblings.begin();
    if ((window->extendedStyle & WS_EX_TOPMOST) == 0)
        place = std::find_if(siblings.begin(), siblings.end(),
                             [](const WindowPtr& one) { return (one->extendedStyle & WS_EX_TOPMOST) == 0; });
    siblings.insert(place, window);
}

// The caller must hold a reference of its own: the parent's list may have the last other one, and
// the record is still written to after the erase.
void unlink(Window& window) {
    if (!window.parent) return;
    std::erase_if(window.parent->children, [&](const WindowPtr& one) { return one.get() == &window; });
    window.parent = nullptr;
}

// Sends and waits, possibly for another thread, so the lock must not be held. The low word of
// wParam carries the event, the high word the window's id.
void tellParent(const WindowPtr& window, UINT event) {
    if (!window->isChild() || (window->extendedStyle & WS_EX_NOPARENTNOTIFY) != 0) return;
    const HWND parent = GetParent(window->handle);
    if (parent)
        SendMessageW(parent, WM_PARENTNOTIFY, MAKEWPARAM(static_cast<WORD>(event), LOWORD(window->id)),
                     reinterpret_cast<LPARAM>(window->handle));
}

/// Where a window that leaves its place or size to the system goes: each a little below the one before.
QRect placeFor(int x, int y, int width, int height, bool child) {
    static int step = 0;
    // A default width decides the height as well, whatever was passed for it.
    if (width == CW_USEDEFAULT) {
        width = child ? 0 : 640;
        height = child ? 0 : 480;
    }
    if (x == CW_USEDEFAULT) {
        // A default x likewise replaces y. Top-level windows step through 40, 64 and so on up to
        // 256, and the eleventh starts at 40 again.
        x = y = child ? 0 : 40 + 24 * (step++ % 10);
    }
    // CW_USEDEFAULT is a negative number, so a height left to the system beside a given width
    // becomes 0.
    return {x, y, std::max(width, 0), std::max(height, 0)};
}

// Parents hear WM_DESTROY before their children do, and WM_NCDESTROY after the children are gone.
// The handle stays valid through both and is removed last.
void destroyTree(const WindowPtr& window) {
    // A handler of WM_DESTROY may ask for the same window to be destroyed again; the flag ends
    // that second round.
    if (std::exchange(window->beingDestroyed, true)) return;
    callProcedure(window, WM_DESTROY, 0, 0);
    while (true) {
        WindowPtr child;
        {
            Guard guard(lock());
            // Searched afresh each time, since the procedures called in between may add or remove
            // children. Children already being destroyed are skipped, or the loop could pick the
            // same one forever.
            const auto next = std::find_if(window->children.begin(), window->children.end(),
                                           [](const WindowPtr& one) { return !one->beingDestroyed; });
            if (next == window->children.end()) break;
            child = *next;
        }
        destroyTree(child);
    }
    callProcedure(window, WM_NCDESTROY, 0, 0);
    Guard guard(lock());
    releaseInput(*window);
    if (const auto& queue = window->queue) {
        // No tick or posted message may name the window once its handle is gone.
        std::erase_if(queue->timers, [&](const Timer& timer) { return timer.window == window->handle; });
        std::erase_if(queue->posted, [&](const MSG& one) { return one.hwnd == window->handle; });
    }
    unlink(*window);
    removeObject(reinterpret_cast<std::uintptr_t>(window->handle));
}

// Looks at top-level windows only. It returns handles, not references, because ending one window
// may end others in the list, and IsWindow can then tell.
std::vector<HWND> ownedBy(HWND owner) {
    Guard guard(lock());
    std::vector<HWND> owned;
    for (const auto& window : desktop()->children)
        if (window->owner == owner) owned.push_back(window->handle);
    return owned;
}

/// A field that is read and written by number: the record's own ones, else the extra bytes of its class.
template <class Value>
Value exchangeExtra(Window& window, int index, std::optional<Value> value) {
    // Negative numbers are refused before the cast would turn them into huge ones. With 8 extra
    // bytes, a 4-byte value fits at index 4 (4 + 4 = 8), but an 8-byte one doesn't (4 + 8 = 12).
    if (index < 0 || static_cast<std::size_t>(index) + sizeof(Value) > window.extra.size()) {
        SetLastError(ERROR_INVALID_INDEX);
        return 0;
    }
    Value old;
    // Copied bytewise, because the index need not be aligned for the type.
    std::memcpy(&old, window.extra.data() + index, sizeof old);
    if (value) std::memcpy(window.extra.data() + index, &*value, sizeof old);
    return old;
}

void changeStyle(const WindowPtr& window, int index, DWORD value) {
    struct Change {
        DWORD before;
        DWORD after;
    };
    DWORD& style = index == GWL_STYLE ? window->style : window->extendedStyle;
    // Laid out like STYLESTRUCT. A handler of WM_STYLECHANGING may alter the second member, so the
    // new style is read from here after the call and not from value.
    Change change{style, value};
    const auto which = static_cast<WPARAM>(static_cast<std::intptr_t>(index));
    callProcedure(window, WM_STYLECHANGING, which, reinterpret_cast<LPARAM>(&change));
    {
        Guard guard(lock());
        style = change.after;
    }
    callProcedure(window, WM_STYLECHANGED, which, reinterpret_cast<LPARAM>(&change));
}

LONG_PTR readField(const Window& window, int index) {
    switch (index) {
        case GWLP_WNDPROC:
            return reinterpret_cast<LONG_PTR>(window.procedure);
        case GWLP_HINSTANCE:
            return reinterpret_cast<LONG_PTR>(window.module);
        case GWLP_HWNDPARENT:
            return reinterpret_cast<LONG_PTR>(GetParent(window.handle));
        case GWLP_ID:
            return window.id;
        case GWL_STYLE:
            return window.style;
        case GWL_EXSTYLE:
            return window.extendedStyle;
        case GWLP_USERDATA:
            return window.userData;
        default:
            SetLastError(ERROR_INVALID_INDEX);
            return 0;
    }
}

LONG_PTR writeField(const WindowPtr& window, int index, LONG_PTR value) {
    // An index that names no field sets the last error here and gives 0; the switch below then
    // changes nothing.
    const LONG_PTR old = readField(*window, index);
    // Styles go their own way before the lock is taken, since changeStyle calls the window's
    // procedure.
    if (index == GWL_STYLE || index == GWL_EXSTYLE) {
        changeStyle(window, index, static_cast<DWORD>(value));
        return old;
    }
    Guard guard(lock());
    switch (index) {
        case GWLP_WNDPROC:
            // Takes effect with the next message, as callProcedure reads the field each time. The
            // old procedure is returned, so that the new one can pass messages on through
            // CallWindowProcW.
            window->procedure = reinterpret_cast<WNDPROC>(value);
            break;
        case GWLP_HINSTANCE:
            window->module = reinterpret_cast<HINSTANCE>(value);
            break;
        case GWLP_HWNDPARENT:
            window->owner = reinterpret_cast<HWND>(value);
            break;
        case GWLP_ID:
            window->id = value;
            break;
        case GWLP_USERDATA:
            window->userData = value;
            break;
        default:
            break;
    }
    return old;
}

/// The windows a visitor is to see, taken down first: the visitor may end some of them.
std::vector<HWND> handlesBelow(Window& parent, bool deep) {
    Guard guard(lock());
    std::vector<HWND> all;
    for (const auto& child : parent.children) {
        if (deep)
            forEachBelow(*child, [&](const Window& one) { all.push_back(one.handle); });
        else
            all.push_back(child->handle);
    }
    return all;
}

// Skips windows that ended since the list was made, and doesn't see those made since. The first
// FALSE from the visitor stops the walk and becomes the result. No lock is taken around the calls.
BOOL visitAll(const std::vector<HWND>& windows, WNDENUMPROC visit, LPARAM parameter) {
    for (const HWND window : windows)
        if (IsWindow(window) && !visit(window, parameter)) return FALSE;
    return TRUE;
}

// Drops all windows without sending them a message; the desktop itself stays. The list taken out
// by the exchange keeps the trees alive until the loop is over.
static const bool resetRegistered = onReset([] {
    Guard guard(lock());
    for (const WindowPtr& top : std::exchange(desktop()->children, {}))
        forEachBelow(*top, [](Window& window) {
            removeObject(reinterpret_cast<std::uintptr_t>(window.handle));
            window.parent = nullptr;
        });
});

}  // namespace
}  // namespace platform::window

using namespace platform;
using namespace platform::window;

// Links the window into the tree before its first message, so that its procedure can already use
// the handle. The procedure may refuse the window with 0 from WM_NCCREATE or -1 from WM_CREATE,
// and it may destroy it during any of the calls, which is why the handle is tested again and again
// up to the return.
HWND CreateWindowExW(DWORD extendedStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y,
                     int width, int height, HWND parent, HMENU menuOrId, HINSTANCE module, LPVOID parameter) {
    const auto windowClass = findClass(className, module);
    if (!windowClass) {
        SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
        return nullptr;
    }
    const bool child = (style & WS_CHILD) != 0;
    const bool messageOnly = parent == HWND_MESSAGE;
    const WindowPtr above = parent && !messageOnly ? windowOf(parent) : nullptr;
    // A parent that is given must exist, and a child can't do without one. HWND_MESSAGE doesn't
    // count as a parent, so a child with it fails.
    if ((parent && !messageOnly && !above) || (child && !above)) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return nullptr;
    }
    if (messageOnly) style &= ~WS_VISIBLE;
    // An overlapped window has no style bit of its own; it is known by having neither WS_CHILD nor
    // WS_POPUP.
    if (!child && (style & WS_POPUP) == 0) style |= WS_CAPTION | WS_CLIPSIBLINGS;
    auto window = std::make_shared<Window>();
    {
        Guard guard(lock());
        window->handle = handleFor<HWND>(window);
        window->windowClass = windowClass;
        window->queue = thisQueue();
        window->procedure = windowClass->procedure;
        // Hidden until ShowWindow at the end, so that it doesn't count as shown while it is being
        // set up. The creation record still carries the style that was asked for.
        window->style = style & ~WS_VISIBLE;
        window->extendedStyle = extendedStyle;
        if (child && above->isMirrored() && (above->extendedStyle & WS_EX_NOINHERITLAYOUT) == 0)
            window->extendedStyle |= WS_EX_LAYOUTRTL;
        window->id = reinterpret_cast<LONG_PTR>(menuOrId);
        window->module = module;
        window->extra.resize(static_cast<std::size_t>(windowClass->windowExtra));
        window->icon = windowClass->icon;
        window->area = placeFor(x, y, width, height, child);
        // Owners are top-level windows: if a button inside a dialog is passed as parent, the
        // dialog becomes the owner.
        if (!child && above && above != desktop()) window->owner = topLevel(*above).handle;
        // A new child goes below its siblings, a new top-level window above the others of its
        // kind.
        linkInto(child ? *above : *desktop(), window, !child);
    }
    // Size and place come from the area, so the procedure sees the numbers that placeFor chose and
    // not CW_USEDEFAULT.
    CREATESTRUCTW creation{parameter,
                           module,
                           menuOrId,
                           parent,
                           window->area.height(),
                           window->area.width(),
                           window->area.y(),
                           window->area.x(),
                           static_cast<LONG>(style),
                           text,
                           className,
                           window->extendedStyle};
    const auto asParameter = reinterpret_cast<LPARAM>(&creation);
    const HWND handle = window->handle;
    if (!callProcedure(window, WM_NCCREATE, 0, asParameter) ||
        callProcedure(window, WM_CREATE, 0, asParameter) == -1) {
        // The procedure may have destroyed the window itself before it refused.
        if (IsWindow(handle)) destroyTree(window);
        return nullptr;
    }
    if (!IsWindow(handle)) return nullptr;
    const QSize client = clientSize(*window);
    callProcedure(window, WM_SIZE, 0,
                  MAKELPARAM(static_cast<WORD>(client.width()), static_cast<WORD>(client.height())));
    callProcedure(window, WM_MOVE, 0,
                  MAKELPARAM(static_cast<WORD>(window->area.x()), static_cast<WORD>(window->area.y())));
    tellParent(window, WM_CREATE);
    if ((style & WS_VISIBLE) != 0) ShowWindow(handle, SW_SHOW);
    return IsWindow(handle) ? handle : nullptr;
}

// Only the thread that made a window may end it, and the desktop can't be ended. The parent is
// told and the window hidden while it is still whole; then its owned windows go, then its own
// tree.
BOOL DestroyWindow(HWND handle) {
    const WindowPtr window = windowOf(handle);
    if (!window || window == desktop()) return FALSE;
    if (window->queue != thisQueue()) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    // Reached when a handler asks again while the destruction is under way.
    if (window->beingDestroyed) return TRUE;
    tellParent(window, WM_DESTROY);
    ShowWindow(handle, SW_HIDE);
    for (const HWND owned : ownedBy(handle))
        if (IsWindow(owned)) DestroyWindow(owned);
    // Hiding it or ending the owned windows runs procedures that may already have ended this one.
    if (IsWindow(handle)) destroyTree(window);
    return TRUE;
}

// Stays true during WM_DESTROY and WM_NCDESTROY, as the handle is removed after them. The last
// error is left alone.
BOOL IsWindow(HWND window) {
    return window && objectOf<Window>(window) != nullptr;
}

BOOL IsWindowVisible(HWND handle) {
    const WindowPtr window = windowOf(handle);
    Guard guard(lock());
    return window && isShown(*window);
}

BOOL IsWindowEnabled(HWND handle) {
    const WindowPtr window = windowOf(handle);
    Guard guard(lock());
    return window && (window->style & WS_DISABLED) == 0;
}

// True at any depth, but not for the window itself. The walk stops at the first window that isn't
// a child, so a popup doesn't count as a child of its owner.
BOOL IsChild(HWND parent, HWND handle) {
    const WindowPtr window = handle ? objectOf<Window>(handle) : nullptr;
    Guard guard(lock());
    for (const Window* one = window.get(); one && one->isChild(); one = one->parent)
        if (one->parent && one->parent->handle == parent) return TRUE;
    return FALSE;
}

HWND GetParent(HWND handle) {
    const WindowPtr window = windowOf(handle);
    Guard guard(lock());
    if (!window) return nullptr;
    if (window->isChild()) return window->parent ? window->parent->handle : nullptr;
    // The owner is kept as a handle and may have ended. An owned window without WS_POPUP gives
    // null here, while GetWindow with GW_OWNER still names the owner.
    return (window->style & WS_POPUP) != 0 && IsWindow(window->owner) ? window->owner : nullptr;
}

HWND GetWindow(HWND handle, UINT relation) {
    const WindowPtr window = windowOf(handle);
    Guard guard(lock());
    if (!window) return nullptr;
    if (relation == GW_OWNER) return IsWindow(window->owner) ? window->owner : nullptr;
    if (relation == GW_CHILD) return window->children.empty() ? nullptr : window->children.front()->handle;
    // The desktop and unlinked windows have no siblings.
    if (!window->parent) return nullptr;
    const auto& siblings = window->parent->children;
    // linkInto and unlink change the parent and its list together, so a window with a parent is
    // found there. Next means lower, previous means higher.
    const auto own = std::find(siblings.begin(), siblings.end(), window);
    switch (relation) {
        case GW_HWNDFIRST:
            return siblings.front()->handle;
        case GW_HWNDLAST:
            return siblings.back()->handle;
        case GW_HWNDNEXT:
            return own + 1 == siblings.end() ? nullptr : (*(own + 1))->handle;
        case GW_HWNDPREV:
            return own == siblings.begin() ? nullptr : (*(own - 1))->handle;
        default:
            SetLastError(ERROR_INVALID_PARAMETER);
            return nullptr;
    }
}

HWND GetDesktopWindow() {
    return desktop()->handle;
}

// A null parent means the desktop, and so windows at every depth; EnumWindows visits only the top
// level.
BOOL EnumChildWindows(HWND parent, WNDENUMPROC visit, LPARAM parameter) {
    const WindowPtr window = parent ? windowOf(parent) : desktop();
    return window && visit && visitAll(handlesBelow(*window, true), visit, parameter);
}

BOOL EnumWindows(WNDENUMPROC visit, LPARAM parameter) {
    return visit && visitAll(handlesBelow(*desktop(), false), visit, parameter);
}

int GetClassNameW(HWND handle, LPWSTR buffer, int characters) {
    const WindowPtr window = windowOf(handle);
    if (!window || !buffer || characters <= 0) return 0;
    // The desktop has no class record, so its class name is given here.
    const std::u16string name = window->windowClass ? window->windowClass->name : u"#32769";
    // One place is kept for the closing zero: "Button" in a buffer of 5 gives "Butt" and returns
    // 4.
    const auto count = std::min(name.size(), static_cast<std::size_t>(characters) - 1);
    std::copy_n(name.begin(), count, buffer);
    buffer[count] = 0;
    return static_cast<int>(count);
}

LONG_PTR GetWindowLongPtrW(HWND handle, int index) {
    const WindowPtr window = windowOf(handle);
    if (!window) return 0;
    Guard guard(lock());
    // Negative numbers name fields of the record, others are byte offsets into the extra bytes. A
    // result of 0 can be a value as well as a failure.
    return index < 0 ? readField(*window, index) : exchangeExtra<LONG_PTR>(*window, index, {});
}

LONG_PTR SetWindowLongPtrW(HWND handle, int index, LONG_PTR value) {
    const WindowPtr window = windowOf(handle);
    if (!window) return 0;
    // Must come before the lock, as a change of style calls the window's procedure.
    if (index < 0) return writeField(window, index, value);
    Guard guard(lock());
    return exchangeExtra<LONG_PTR>(*window, index, value);
}

LONG GetWindowLongW(HWND handle, int index) {
    const WindowPtr window = windowOf(handle);
    if (!window) return 0;
    Guard guard(lock());
    // Fields are cut to 32 bits, so a 64-bit pointer needs the Ptr variant. Extra bytes are read
    // four at a time, so offsets 0 and 4 hold separate values.
    return index < 0 ? static_cast<LONG>(readField(*window, index)) : exchangeExtra<LONG>(*window, index, {});
}

LONG SetWindowLongW(HWND handle, int index, LONG value) {
    const WindowPtr window = windowOf(handle);
    if (!window) return 0;
    // The value is widened with its sign, so -1 stays -1 in a 64-bit field.
    if (index < 0) return static_cast<LONG>(writeField(window, index, value));
    Guard guard(lock());
    return exchangeExtra<LONG>(*window, index, value);
}

// Gives the procedure of the class, even if SetWindowLongPtrW has since replaced the window's own.
// No other index is answered.
ULONG_PTR GetClassLongPtrW(HWND handle, int index) {
    const WindowPtr window = windowOf(handle);
    if (!window || !window->windowClass || index != GCLP_WNDPROC) {
        SetLastError(window ? ERROR_INVALID_INDEX : ERROR_INVALID_WINDOW_HANDLE);
        return 0;
    }
    return reinterpret_cast<ULONG_PTR>(window->windowClass->procedure);
}

BOOL SetPropW(HWND handle, LPCWSTR name, HANDLE data) {
    const WindowPtr window = windowOf(handle);
    // Names given as numbers below 0x10000 are refused, and null with them.
    if (!window || IS_INTRESOURCE(name)) return FALSE;
    Guard guard(lock());
    // Folding makes the case of the name irrelevant. An existing entry is overwritten, and its old
    // data is neither freed nor returned.
    window->properties[foldCase(name)] = data;
    return TRUE;
}

HANDLE GetPropW(HWND handle, LPCWSTR name) {
    const WindowPtr window = windowOf(handle);
    if (!window || IS_INTRESOURCE(name)) return nullptr;
    Guard guard(lock());
    const auto found = window->properties.find(foldCase(name));
    return found == window->properties.end() ? nullptr : found->second;
}

// Hands the data back for the caller to release, since erasing the entry frees only the record of
// it. A property that holds null looks the same as a missing one and is left in place.
HANDLE RemovePropW(HWND handle, LPCWSTR name) {
    const HANDLE data = GetPropW(handle, name);
    if (const WindowPtr window = data ? windowOf(handle) : nullptr) {
        Guard guard(lock());
        window->properties.erase(foldCase(name));
    }
    return data;
}

// The text goes through the window's procedure, which may treat it in its own way, and on the
// window's own thread.
BOOL SetWindowTextW(HWND window, LPCWSTR text) {
    return windowOf(window) && SendMessageW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text)) != 0;
}

int GetWindowTextW(HWND window, LPWSTR buffer, int characters) {
    if (!buffer || characters <= 0) return 0;
    // Emptied first, so the caller finds an empty string if the window is gone or its procedure
    // writes nothing.
    buffer[0] = 0;
    return static_cast<int>(
        SendMessageW(window, WM_GETTEXT, static_cast<WPARAM>(characters), reinterpret_cast<LPARAM>(buffer)));
}

int GetWindowTextLengthW(HWND window) {
    return static_cast<int>(SendMessageW(window, WM_GETTEXTLENGTH, 0, 0));
}
