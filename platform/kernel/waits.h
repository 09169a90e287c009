// What CloseHandle closes, and what a thread can wait for.
#pragma once

#include <winbase.h>

#include "kernel/clock.h"
#include "kernel/handles.h"

namespace platform {

/// An object whose handles DuplicateHandle copies and CloseHandle closes.
class KernelObject : public Object {};

/// Its methods are called with waitLock() held. Whoever changes its state calls wakeWaiters().
class Waitable : public KernelObject {
public:
    /// Whether the calling thread's wait would be over.
    virtual bool signalled() const = 0;
    /// Ends the calling thread's wait: what it takes, or WAIT_ABANDONED.
    virtual DWORD take() { return WAIT_OBJECT_0; }
    /// Whether other programs have a part in it: nobody tells of what they do.
    virtual bool isShared() const { return false; }
    /// The calling thread's wait is over, and took something else or nothing.
    virtual void leave() {}
};

}  // namespace platform
