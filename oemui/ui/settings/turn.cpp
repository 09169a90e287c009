/*
 * Lets programs take turns through a named mutex of the whole computer, which the constructor
 * waits for and the destructor releases if it was got.
 */
#include "settings/turn.h"

#include <algorithm>

namespace {
constexpr DWORD kPatience = 30000;

std::u16string mutexName(std::u16string_view work, std::u16string printer) {
    // After the prefix a mutex name may hold no backslash.
    std::ranges::replace(printer, u'\\', u',');
    return u"Global\\" + std::u16string(work) + u' ' + printer;
}
}  // namespace

Turn::Turn(std::u16string_view work, std::u16string printerName)
    : mutex(CreateMutexW(nullptr, FALSE, mutexName(work, std::move(printerName)).c_str())) {
    const DWORD result = mutex ? WaitForSingleObject(mutex.get(), kPatience) : WAIT_FAILED;
    isMine = result == WAIT_OBJECT_0 || result == WAIT_ABANDONED;
}
Turn::~Turn() {
    if (isMine) ReleaseMutex(mutex.get());
}
