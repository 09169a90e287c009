/*
 * Implements events, semaphores, mutexes and the calls that wait for them. A wait turns its
 * handles into objects, then asks signalled() under waitLock() and calls take(), which uses the
 * state up, only after a yes; at the end leave() lets go of what was only tried. Whoever changes a
 * state holds the same lock and calls wakeWaiters(), or sleeping threads wouldn't look again.
 */
#include "kernel/waits.h"

#include <windows.h>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "kernel/file_lock.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "kernel/threads.h"

using namespace platform;

namespace {

class Event : public Waitable {
public:
    Event(bool staysSet, bool set) : set(set), staysSet_(staysSet) {}
    bool signalled() const override { return set; }
    DWORD take() override {
        // An event that doesn't stay set is cleared by the first wait that takes it, so each
        // SetEvent() lets at most one waiter through.
        set = set && staysSet_;
        return WAIT_OBJECT_0;
    }
    bool set;

private:
    const bool staysSet_;
};

// The count stays between 0 and most: take() is called only when signalled() has seen a count
// above 0, and ReleaseSemaphore() refuses what would go beyond most.
class Semaphore : public Waitable {
public:
    Semaphore(LONG count, LONG most) : count(count), most(most) {}
    bool signalled() const override { return count > 0; }
    DWORD take() override {
        --count;
        return WAIT_OBJECT_0;
    }
    LONG count;
    const LONG most;
};

// Has an owner within this program and, when named, a file lock against other programs. The file
// lock belongs to the program as a whole, so owner and depth still tell its threads apart.
class Mutex : public Waitable {
public:
    /// With a name, other programs can have it as well.
    explicit Mutex(std::u16string_view name = {}) {
        std::string file = toUtf8(name);
        // Separators would lead into other folders: "Global\Desk" becomes the file "Global,Desk".
        std::ranges::replace_if(
            file, [](char c) { return c == '/' || c == '\\'; }, ',');
        constexpr std::size_t kLongest = 200;
        if (!file.empty()) others.emplace(machineFolder() / "locks" / file.substr(0, kLongest));
    }
    // More than a question: for a free mutex with a name it also tries to take the file lock, and
    // isHeld remembers the success. The owning thread gets a yes at once, which makes nested waits
    // possible. An owner that has ended no longer blocks.
    bool signalled() const override {
        if (owner == currentThread()) return true;
        if (owner && !owner->ended) return false;
        isHeld = isHeld || !others || others->tryTake();
        return isHeld;
    }
    bool isShared() const override { return others.has_value(); }
    // Without an owner, the file lock was taken by signalled() but the wait didn't end in take(),
    // for instance because another object of a wait for all wasn't ready. Keeping it would shut
    // other programs out.
    void leave() override {
        if (!owner) giveBack();
    }
    void giveBack() {
        owner = nullptr;
        if (others && isHeld) others->giveBack();
        isHeld = false;
    }
    DWORD take() override {
        // signalled() lets another owner pass only when its thread has ended, so a different owner
        // here means an abandoned mutex. Its depth is dropped, and the new owner starts at 1.
        const bool abandoned = owner && owner != currentThread();
        if (abandoned) depth = 0;
        owner = currentThread();
        ++depth;
        return abandoned ? WAIT_ABANDONED : WAIT_OBJECT_0;
    }
    std::shared_ptr<Thread> owner;
    int depth = 0;

private:
    mutable std::optional<FileLock> others;
    mutable bool isHeld = false;  // by this program
};

/// Makes the object, or opens the one that has this name already.
template <class T, class... Arguments>
HANDLE createNamed(LPCWSTR name, Arguments... arguments) {
    // There is one map for each type, so an event and a mutex may share a name. Weak pointers let
    // an object go with its last user; the name then makes a new one.
    static auto* const named = new std::map<std::u16string, std::weak_ptr<T>>;
    if (!name || !*name) {
        SetLastError(ERROR_SUCCESS);
        return handleFor<HANDLE>(std::make_shared<T>(arguments...));
    }
    // Held over both search and creation, so that two threads asking for one name get the same
    // object.
    std::lock_guard guard(waitLock());
    std::weak_ptr<T>& known = (*named)[name];
    std::shared_ptr<T> object = known.lock();
    // Set on success as well, because callers tell a new object from an existing one by it. An
    // existing object keeps its state, and the arguments are ignored.
    SetLastError(object ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS);
    if (!object) known = object = std::make_shared<T>(arguments...);
    return handleFor<HANDLE>(object);
}

std::shared_ptr<Object> objectBehind(HANDLE handle) {
    return handle == GetCurrentThread() ? currentThread()
                                        : findObject(reinterpret_cast<std::uintptr_t>(handle));
}

template <class T>
std::shared_ptr<T> objectOrError(HANDLE handle) {
    // A handle to another kind of object fails the cast and is reported like an unknown one.
    auto object = std::dynamic_pointer_cast<T>(objectBehind(handle));
    if (!object) SetLastError(ERROR_INVALID_HANDLE);
    return object;
}

using Objects = std::vector<std::shared_ptr<Waitable>>;

/// The wait's result when it is over, WAIT_TIMEOUT when it isn't yet.
DWORD takeOne(const Objects& objects) {
    // The lowest index wins, and only that object is taken. The index is added to its result: an
    // abandoned mutex in place 2 gives 128 + 2 = 130.
    for (std::size_t index = 0; index < objects.size(); ++index)
        if (objects[index]->signalled()) return objects[index]->take() + static_cast<DWORD>(index);
    return WAIT_TIMEOUT;
}

DWORD takeAll(const Objects& objects) {
    // Nothing is taken until everything is ready, so a wait that goes on holds none of its objects
    // back from other threads.
    if (!std::all_of(objects.begin(), objects.end(), [](const auto& object) { return object->signalled(); }))
        return WAIT_TIMEOUT;
    DWORD result = WAIT_OBJECT_0;
    // WAIT_ABANDONED is greater than WAIT_OBJECT_0, so one abandoned mutex shows in the result of
    // the whole wait.
    for (const auto& object : objects) result = std::max(result, object->take());
    return result;
}

}  // namespace

BOOL CloseHandle(HANDLE handle) {
    if (handle == GetCurrentThread() || handle == GetCurrentProcess()) return TRUE;
    if (!objectOrError<KernelObject>(handle)) return FALSE;
    return removeObject(reinterpret_cast<std::uintptr_t>(handle)) != nullptr;
}

BOOL DuplicateHandle(HANDLE, HANDLE source, HANDLE, HANDLE* target, DWORD, BOOL, DWORD) {
    auto object = objectOrError<KernelObject>(source);
    // The new handle stands for the same object. For GetCurrentThread() this yields a real handle
    // that other threads can use.
    if (target) *target = object ? handleFor<HANDLE>(std::move(object)) : nullptr;
    return target && *target;
}

HANDLE CreateEventW(LPSECURITY_ATTRIBUTES, BOOL manualReset, BOOL initialState, LPCWSTR name) {
    return createNamed<Event>(name, manualReset != FALSE, initialState != FALSE);
}

static BOOL changeEvent(HANDLE handle, bool set) {
    const auto event = objectOrError<Event>(handle);
    if (!event) return FALSE;
    std::lock_guard guard(waitLock());
    event->set = set;
    wakeWaiters();
    return TRUE;
}
BOOL SetEvent(HANDLE event) {
    return changeEvent(event, true);
}
BOOL ResetEvent(HANDLE event) {
    return changeEvent(event, false);
}

HANDLE CreateSemaphoreW(LPSECURITY_ATTRIBUTES, LONG initialCount, LONG maximumCount, LPCWSTR name) {
    if (initialCount < 0 || maximumCount <= 0 || initialCount > maximumCount)
        return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    return createNamed<Semaphore>(name, initialCount, maximumCount);
}

BOOL ReleaseSemaphore(HANDLE handle, LONG count, LPLONG previous) {
    const auto semaphore = objectOrError<Semaphore>(handle);
    if (!semaphore) return FALSE;
    std::lock_guard guard(waitLock());
    if (count <= 0) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    // Subtracting can't overflow where adding could. With 3 of 5 in use as the count, releasing 3
    // fails and changes nothing.
    if (count > semaphore->most - semaphore->count) return SetLastError(ERROR_TOO_MANY_POSTS), FALSE;
    if (previous) *previous = semaphore->count;
    semaphore->count += count;
    wakeWaiters();
    return TRUE;
}

HANDLE CreateMutexW(LPSECURITY_ATTRIBUTES, BOOL initialOwner, LPCWSTR name) {
    const HANDLE mutex = createNamed<Mutex>(name, std::u16string_view(name ? name : u""));
    // A mutex that existed already isn't taken, whatever the caller asked for; this relies on the
    // last error that createNamed() leaves.
    if (initialOwner && GetLastError() != ERROR_ALREADY_EXISTS) WaitForSingleObject(mutex, 0);
    return mutex;
}

BOOL ReleaseMutex(HANDLE handle) {
    const auto mutex = objectOrError<Mutex>(handle);
    if (!mutex) return FALSE;
    std::lock_guard guard(waitLock());
    if (mutex->owner != currentThread()) return SetLastError(ERROR_NOT_OWNER), FALSE;
    // Only the release that matches the first wait frees it: after two waits, the first release
    // leaves depth 1 and the owner in place.
    if (--mutex->depth == 0) mutex->giveBack();
    wakeWaiters();
    return TRUE;
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds) {
    return WaitForMultipleObjects(1, &handle, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds) {
    if (count == 0 || count > MAXIMUM_WAIT_OBJECTS) return SetLastError(ERROR_INVALID_PARAMETER), WAIT_FAILED;
    Objects objects;
    for (DWORD index = 0; index < count; ++index) {
        // The shared pointers keep the objects alive even if another thread closes the handles
        // during the wait.
        objects.push_back(objectOrError<Waitable>(handles[index]));
        if (!objects.back()) return WAIT_FAILED;
    }
    currentThread();  // made before the lock is taken
    DWORD result = WAIT_TIMEOUT;
    std::unique_lock lock(waitLock());
    const auto isOver = [&] {
        result = all ? takeAll(objects) : takeOne(objects);
        return result != WAIT_TIMEOUT;
    };
    constexpr DWORD kLookAgain = 20;
    const bool isShared = std::ranges::any_of(objects, [](const auto& object) { return object->isShared(); });
    // Another program that gives back a file lock wakes nobody here, so shared objects are looked
    // at again every 20 milliseconds. A wait of 50 goes 50, 30, 10, and the last 10 are waited
    // below; INFINITE isn't counted down.
    while (isShared && milliseconds > kLookAgain && !waitUntil(lock, kLookAgain, isOver))
        if (milliseconds != INFINITE) milliseconds -= kLookAgain;
    // Skipped when the loop has already taken something, since looking again would take it twice.
    if (result == WAIT_TIMEOUT) waitUntil(lock, milliseconds, isOver);
    for (const auto& object : objects) object->leave();
    return result;
}
