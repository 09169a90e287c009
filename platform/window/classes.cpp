// Window classes, by name or atom.
#include <algorithm>

#include "controls/register.h"
#include "kernel/text.h"
#include "window/core.h"

namespace platform::window {
namespace {

// The vector is allocated once and never deleted, so it can still be used while other statics are
// torn down at exit. Callers hold lock() for as long as they use the reference.
std::vector<std::shared_ptr<Class>>& classes() {
    static auto* const all = new std::vector<std::shared_ptr<Class>>;
    return *all;
}

void registerOwn(LPCWSTR name, WNDPROC procedure, int extra, int background) {
    // hInstance stays null here, so these classes are filed under no module; findClass still
    // reaches them from a program's module through its fallback.
    WNDCLASSW own{};
    own.style = CS_GLOBALCLASS | CS_DBLCLKS;
    own.lpfnWndProc = procedure;
    own.cbWndExtra = extra;
    // A class may name a system colour instead of a brush, stored as index plus one so that index
    // 0 doesn't read as "no brush". eraseBackground takes the one off again.
    own.hbrBackground = reinterpret_cast<HBRUSH>(static_cast<std::intptr_t>(background + 1));
    own.lpszClassName = name;
    RegisterClassW(&own);
}

/// The dialog and the desktop are ours, the controls are ordinary classes of their own room.
void registerBuiltIn() {
    // Registering looks for the classes itself, so others wait by the lock that this thread may take again.
    static bool done = false;
    Guard guard(lock());
    // The flag is set before anything is registered, so a nested call on this thread returns at
    // once.
    if (std::exchange(done, true)) return;
    registerOwn(u"#32770", DefDlgProcW, 3 * sizeof(LONG_PTR), COLOR_BTNFACE);
    registerOwn(u"#32769", DefWindowProcW, 0, COLOR_APPWORKSPACE);
    controls::registerClasses();
}

bool isNamed(const Class& one, LPCWSTR name) {
    // This test must come first: an atom travels as a small number in the pointer, and reading it
    // as a string would fault.
    if (IS_INTRESOURCE(name)) return one.atom == static_cast<ATOM>(reinterpret_cast<std::uintptr_t>(name));
    return equalNoCase(one.name, name);
}

}  // namespace

std::shared_ptr<Class> findClass(LPCWSTR name, HINSTANCE module) {
    registerBuiltIn();
    Guard guard(lock());
    // The best match from another module so far: the first one found, replaced by any later one
    // with CS_GLOBALCLASS. An exact module match ends the search at once.
    std::shared_ptr<Class> shared;
    for (const auto& one : classes()) {
        if (!name || !isNamed(*one, name)) continue;
        if (one->module == module) return one;
        // A program's window may use a class that one of its other modules registered.
        if (!shared || (one->style & CS_GLOBALCLASS) != 0) shared = one;
    }
    return shared;
}

}  // namespace platform::window

using namespace platform;
using namespace platform::window;

ATOM RegisterClassW(const WNDCLASSW* given) {
    static ATOM nextAtom = 0xC100;
    if (!given || !given->lpszClassName || !given->lpfnWndProc || IS_INTRESOURCE(given->lpszClassName)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    Guard guard(lock());
    // Only the pair of module and name must be unique, whatever the case of the letters.
    for (const auto& one : classes())
        if (one->module == given->hInstance && equalNoCase(one->name, given->lpszClassName)) {
            SetLastError(ERROR_CLASS_ALREADY_EXISTS);
            return 0;
        }
    auto added = std::make_shared<Class>();
    added->name = given->lpszClassName;
    added->module = given->hInstance;
    added->style = given->style;
    added->procedure = given->lpfnWndProc;
    // A negative size counts as 0 and one above 4096 as 4096.
    added->windowExtra = std::clamp(given->cbWndExtra, 0, 4096);
    added->icon = given->hIcon;
    added->cursor = given->hCursor;
    added->background = given->hbrBackground;
    added->atom = nextAtom++;
    classes().push_back(added);
    return added->atom;
}

BOOL UnregisterClassW(LPCWSTR name, HINSTANCE module) {
    Guard guard(lock());
    auto& all = classes();
    // There is no fallback to other modules as in findClass: a module can only remove what was
    // registered under its own handle.
    const auto found = std::find_if(all.begin(), all.end(), [&](const auto& one) {
        return one->module == module && name && isNamed(*one, name);
    });
    if (found == all.end()) {
        SetLastError(ERROR_CLASS_DOES_NOT_EXIST);
        return FALSE;
    }
    if (found->use_count() > 1) {  // a window still lives by it
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    all.erase(found);
    return TRUE;
}

// The name handed out points into the class record itself, so it is good only while that record
// lives. The module reported is the one asked for, even if the class was found under another.
BOOL GetClassInfoW(HINSTANCE module, LPCWSTR name, WNDCLASSW* windowClass) {
    const auto found = findClass(name, module);
    if (!found || !windowClass) {
        SetLastError(ERROR_CLASS_DOES_NOT_EXIST);
        return FALSE;
    }
    *windowClass = {found->style,  found->procedure,  0,       found->windowExtra, module, found->icon,
                    found->cursor, found->background, nullptr, found->name.c_str()};
    return TRUE;
}
