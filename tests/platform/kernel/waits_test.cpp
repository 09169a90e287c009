/*
 * Checks what a wait takes, when it times out and how it ends, for events, semaphores, threads and
 * mutexes. Threads are lined up by events and exit codes, not by guessing at delays. A lock file
 * in the machine folder plays the part of another program that holds a named mutex. The last test
 * replaces real time with a clock that it steers itself, so an hour passes without being waited
 * for.
 */
#include "kernel/waits.h"

#include <windows.h>

#include <gmock/gmock.h>
#include <thread>

#include "kernel/file_lock.h"
#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;

namespace {
class Waits : public ::testing::Test {
protected:
    Waits() { useMachineFolder({}); }
};
}  // namespace

TEST_F(Waits, TakeWhatTheyWaitFor) {
    const HANDLE automatic = CreateEventW(nullptr, FALSE, TRUE, nullptr);
    const HANDLE manual = CreateEventW(nullptr, TRUE, TRUE, nullptr);
    const HANDLE semaphore = CreateSemaphoreW(nullptr, 1, 1, nullptr);
    const HANDLE all[] = {automatic, manual, semaphore};
    // Taking all three resets the automatic event and brings the semaphore from 1 to 0; the manual
    // event stays set. That is why the same wait then times out, and why waiting for any of them
    // finds index 1.
    EXPECT_EQ(WaitForMultipleObjects(3, all, TRUE, 0), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForMultipleObjects(3, all, TRUE, 0), WAIT_TIMEOUT);
    EXPECT_EQ(WaitForMultipleObjects(3, all, FALSE, 0), WAIT_OBJECT_0 + 1);
    ResetEvent(manual);
    LONG before = -1;
    EXPECT_TRUE(ReleaseSemaphore(semaphore, 1, &before));
    EXPECT_EQ(before, 0);
    // The count is back at its maximum of 1, so another release is refused and changes nothing.
    EXPECT_FALSE(ReleaseSemaphore(semaphore, 1, nullptr));
    EXPECT_EQ(GetLastError(), ERROR_TOO_MANY_POSTS);
    EXPECT_EQ(WaitForMultipleObjects(3, all, FALSE, 0), WAIT_OBJECT_0 + 2);
    for (const HANDLE handle : all) EXPECT_TRUE(CloseHandle(handle));
    EXPECT_EQ(WaitForSingleObject(semaphore, 0), WAIT_FAILED);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_FALSE(CloseHandle(semaphore));
}

TEST_F(Waits, HearOfTheEndOfAnyThread) {
    HANDLE other = nullptr;
    HANDLE ready = CreateEventW(nullptr, TRUE, FALSE, nullptr),
           done = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    std::thread thread([&] {
        DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &other, 0, FALSE,
                        DUPLICATE_SAME_ACCESS);
        SetEvent(ready);
        WaitForSingleObject(done, INFINITE);
    });
    WaitForSingleObject(ready, INFINITE);
    EXPECT_EQ(WaitForSingleObject(other, 0), WAIT_TIMEOUT);
    SetEvent(done);
    EXPECT_EQ(WaitForSingleObject(other, INFINITE), WAIT_OBJECT_0);
    thread.join();
    for (const HANDLE handle : {other, ready, done}) CloseHandle(handle);
}

TEST_F(Waits, MutexBelongsToOneThreadUntilItEnds) {
    HANDLE mutex = CreateMutexW(nullptr, TRUE, u"door");
    const HANDLE again = CreateMutexW(nullptr, TRUE, u"door");
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    // The second CreateMutexW found the mutex and did not take it, whatever its TRUE asked for.
    // Creation and this wait make two holds, which the two releases below undo.
    EXPECT_EQ(WaitForSingleObject(again, 0), WAIT_OBJECT_0);
    const auto take = [](LPVOID handle) -> DWORD {
        const DWORD result = WaitForSingleObject(handle, 0);
        // After a successful wait null is passed instead, so the thread ends while it still owns
        // the mutex and leaves it abandoned.
        ReleaseMutex(result == WAIT_TIMEOUT ? handle : nullptr);  // refused: another's
        ExitThread(result);
        return 0;
    };
    const auto takenByAnother = [&] {
        const HANDLE thread = CreateThread(nullptr, 0, take, mutex, 0, nullptr);
        WaitForSingleObject(thread, INFINITE);
        DWORD result = WAIT_FAILED;
        GetExitCodeThread(thread, &result);
        CloseHandle(thread);
        return result;
    };
    EXPECT_EQ(takenByAnother(), WAIT_TIMEOUT);
    ReleaseMutex(mutex);
    ReleaseMutex(mutex);
    EXPECT_EQ(takenByAnother(), WAIT_OBJECT_0);
    // An abandoned mutex is still handed over; the result only tells that its last owner ended
    // without a release.
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_ABANDONED);
    CloseHandle(mutex);
    CloseHandle(again);
}

TEST_F(Waits, ANamedMutexKeepsOtherProgramsOut) {
    // The file bears the mutex's name, so whoever locks it holds the mutex for everyone who uses
    // this machine folder.
    FileLock other(machineFolder() / "locks" / "door");  // as another program has it
    other.take();
    const HANDLE mutex = CreateMutexW(nullptr, TRUE, u"door");
    // TRUE at creation could not take what the other program holds. Ownership comes only with the
    // wait below, once the lock is given back, so one release is enough.
    EXPECT_EQ(WaitForSingleObject(mutex, 30), WAIT_TIMEOUT);
    std::thread leaving([&] { other.giveBack(); });
    EXPECT_EQ(WaitForSingleObject(mutex, INFINITE), WAIT_OBJECT_0);
    leaving.join();
    EXPECT_FALSE(other.tryTake());
    ReleaseMutex(mutex);
    // A wait that takes something else keeps nothing.
    const HANDLE event = CreateEventW(nullptr, TRUE, FALSE, nullptr), both[] = {mutex, event};
    // The event is never set, so the wait for both fails. If it kept the file lock it had tried
    // for, tryTake would fail too.
    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, 0), WAIT_TIMEOUT);
    EXPECT_TRUE(other.tryTake());
    CloseHandle(event);
    CloseHandle(mutex);
}

TEST_F(Waits, FollowTheClockOfTheTest) {
    const SYSTEMTIME noon{.wYear = 2008, .wMonth = 2, .wDay = 29, .wHour = 12};
    useClock(ClockMode::Held);
    setSystemTime(noon);
    const HANDLE never = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    // Waits for an hour of the test's clock on an event that nobody sets, so only the clock can
    // end it.
    const HANDLE thread = CreateThread(
        nullptr, 0, [](LPVOID event) -> DWORD { return WaitForSingleObject(event, 3'600'000); }, never, 0,
        nullptr);
    useClock(ClockMode::Instant);
    Sleep(3'600'000);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    useClock(ClockMode::Held);
    SYSTEMTIME now{};
    GetSystemTime(&now);
    EXPECT_EQ(now.wDay, 29);
    // Noon and the hour slept make 13:00, the least the clock may show.
    EXPECT_GE(now.wHour, 13);
    // Days of the week count from Sunday as 0, so 5 is Friday.
    EXPECT_EQ(now.wDayOfWeek, 5);
    // Only the call of Sleep is recorded, not the other thread's wait of the same length.
    EXPECT_THAT(sleeps(), ::testing::ElementsAre(3'600'000u));
    CloseHandle(thread);
    CloseHandle(never);
}
