// Memory, modules, threads, waits, files, INI files, processes, time and system information.
#pragma once

#include <windef.h>
#include <winnt.h>

// --- errors and diagnostics
PLATFORM_API DWORD GetLastError();
PLATFORM_API void SetLastError(DWORD error);
PLATFORM_API void OutputDebugStringA(LPCSTR text);
PLATFORM_API void OutputDebugStringW(LPCWSTR text);

// --- memory
inline constexpr UINT LMEM_FIXED = 0x0000;
inline constexpr UINT LMEM_ZEROINIT = 0x0040;
// LMEM_FIXED is 0, so LPTR is just 0x40: a fixed block filled with zeros. HeapAlloc has its own
// bit for zeroing, 0x8, and the two sets of flags can't be exchanged.
inline constexpr UINT LPTR = LMEM_FIXED | LMEM_ZEROINIT;
inline constexpr DWORD HEAP_ZERO_MEMORY = 0x8;
PLATFORM_API HLOCAL LocalAlloc(UINT flags, SIZE_T bytes);
PLATFORM_API HLOCAL LocalFree(HLOCAL memory);
PLATFORM_API HANDLE GetProcessHeap();
PLATFORM_API HANDLE HeapCreate(DWORD options, SIZE_T initialSize, SIZE_T maximumSize);
PLATFORM_API BOOL HeapDestroy(HANDLE heap);
PLATFORM_API LPVOID HeapAlloc(HANDLE heap, DWORD flags, SIZE_T bytes);
// A block goes back to the heap it came from, by the same family of calls: HeapAlloc with HeapFree
// and the same heap handle, LocalAlloc with LocalFree.
PLATFORM_API BOOL HeapFree(HANDLE heap, DWORD flags, LPVOID memory);

// --- modules and resources
inline constexpr DWORD DONT_RESOLVE_DLL_REFERENCES = 0x01;
inline constexpr DWORD LOAD_LIBRARY_AS_DATAFILE = 0x02;
inline constexpr DWORD LOAD_WITH_ALTERED_SEARCH_PATH = 0x08;
PLATFORM_API HMODULE LoadLibraryA(LPCSTR fileName);
PLATFORM_API HMODULE LoadLibraryW(LPCWSTR fileName);
PLATFORM_API HMODULE LoadLibraryExW(LPCWSTR fileName, HANDLE reserved, DWORD flags);
PLATFORM_API BOOL FreeLibrary(HMODULE module);
PLATFORM_API void FreeLibraryAndExitThread(HMODULE module, DWORD exitCode);
PLATFORM_API FARPROC GetProcAddress(HMODULE module, LPCSTR name);
PLATFORM_API HMODULE GetModuleHandleW(LPCWSTR fileName);
// Joined with FROM_ADDRESS this gives 0x2 | 0x4 = 0x6, which finds the library that holds an
// address without taking a reference; such a handle must not be passed to FreeLibrary.
inline constexpr DWORD GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT = 0x2;
inline constexpr DWORD GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS = 0x4;
/// With the second flag the name is an address in the library.
PLATFORM_API BOOL GetModuleHandleExW(DWORD flags, LPCWSTR fileName, HMODULE* module);
PLATFORM_API DWORD GetModuleFileNameA(HMODULE module, LPSTR buffer, DWORD characters);
PLATFORM_API DWORD GetModuleFileNameW(HMODULE module, LPWSTR buffer, DWORD characters);

using ENUMRESNAMEPROCW = BOOL(CALLBACK*)(HMODULE module, LPCWSTR type, LPWSTR name, LONG_PTR parameter);
using ENUMRESLANGPROCW = BOOL(CALLBACK*)(HMODULE module, LPCWSTR type, LPCWSTR name, WORD language,
                                         LONG_PTR parameter);
PLATFORM_API HRSRC FindResourceW(HMODULE module, LPCWSTR name, LPCWSTR type);
// Type comes before name here, but after it in FindResourceW. Both are LPCWSTR, so the compiler
// accepts swapped arguments and the search merely finds nothing or the wrong entry.
PLATFORM_API HRSRC FindResourceExW(HMODULE module, LPCWSTR type, LPCWSTR name, WORD language);
PLATFORM_API HGLOBAL LoadResource(HMODULE module, HRSRC resource);
PLATFORM_API LPVOID LockResource(HGLOBAL data);
PLATFORM_API DWORD SizeofResource(HMODULE module, HRSRC resource);
PLATFORM_API BOOL EnumResourceNamesW(HMODULE module, LPCWSTR type, ENUMRESNAMEPROCW visit,
                                     LONG_PTR parameter);
PLATFORM_API BOOL EnumResourceLanguagesW(HMODULE module, LPCWSTR type, LPCWSTR name, ENUMRESLANGPROCW visit,
                                         LONG_PTR parameter);

// dwFlags tells which optional fields count, so filling in lpResourceName or hModule without its
// flag has no effect. To take a manifest from a loaded module, set both flags below, 0x08 | 0x80 =
// 0x88, and cbSize to the record's size.
struct ACTCTXW {
    ULONG cbSize;
    DWORD dwFlags;
    LPCWSTR lpSource;
    USHORT wProcessorArchitecture;
    LANGID wLangId;
    LPCWSTR lpAssemblyDirectory;
    LPCWSTR lpResourceName;
    LPCWSTR lpApplicationName;
    HMODULE hModule;
};
inline constexpr DWORD ACTCTX_FLAG_RESOURCE_NAME_VALID = 0x08;
inline constexpr DWORD ACTCTX_FLAG_HMODULE_VALID = 0x80;
PLATFORM_API HANDLE CreateActCtxW(const ACTCTXW* context);
PLATFORM_API void ReleaseActCtx(HANDLE context);
PLATFORM_API BOOL ActivateActCtx(HANDLE context, ULONG_PTR* cookie);
PLATFORM_API BOOL DeactivateActCtx(DWORD flags, ULONG_PTR cookie);

// --- handles, threads and waits
struct SECURITY_ATTRIBUTES {
    DWORD nLength;
    LPVOID lpSecurityDescriptor;
    BOOL bInheritHandle;
};
using LPSECURITY_ATTRIBUTES = SECURITY_ATTRIBUTES*;
using LPTHREAD_START_ROUTINE = DWORD(WINAPI*)(LPVOID parameter);

// Const rather than constexpr, since a constant expression can't contain reinterpret_cast. It
// differs from null, so a caller must know which of the two a call returns on failure: CreateFileW
// and FindFirstFileW use this value, CreateEventW and CreateThread null.
inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(static_cast<std::intptr_t>(-1));
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr DWORD WAIT_OBJECT_0 = 0;
// A wait on several handles adds the index to its base: 2 means handles[2] was signalled, 0x80 + 2
// = 130 that mutex 2 was left by a thread that ended. With at most 64 handles the ranges 0 to 63
// and 128 to 191 can't meet, nor reach WAIT_TIMEOUT at 258.
inline constexpr DWORD WAIT_ABANDONED = 0x80;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
// Also a possible exit code: a thread or process that ends with 259 looks as if it still ran.
// Waiting on the handle with a timeout of 0 settles the matter.
inline constexpr DWORD STILL_ACTIVE = 259;
inline constexpr DWORD MAXIMUM_WAIT_OBJECTS = 64;
inline constexpr DWORD DUPLICATE_SAME_ACCESS = 2;

PLATFORM_API BOOL CloseHandle(HANDLE handle);
PLATFORM_API BOOL DuplicateHandle(HANDLE sourceProcess, HANDLE source, HANDLE targetProcess, HANDLE* target,
                                  DWORD access, BOOL inherit, DWORD options);
PLATFORM_API HANDLE CreateThread(LPSECURITY_ATTRIBUTES security, SIZE_T stackSize,
                                 LPTHREAD_START_ROUTINE start, LPVOID parameter, DWORD flags,
                                 LPDWORD threadId);
PLATFORM_API void ExitThread(DWORD exitCode);
PLATFORM_API BOOL GetExitCodeThread(HANDLE thread, LPDWORD exitCode);
PLATFORM_API HANDLE GetCurrentThread();
PLATFORM_API DWORD GetCurrentThreadId();
PLATFORM_API HANDLE GetCurrentProcess();
PLATFORM_API DWORD GetCurrentProcessId();
PLATFORM_API HANDLE CreateEventW(LPSECURITY_ATTRIBUTES security, BOOL manualReset, BOOL initialState,
                                 LPCWSTR name);
PLATFORM_API BOOL SetEvent(HANDLE event);
PLATFORM_API BOOL ResetEvent(HANDLE event);
PLATFORM_API HANDLE CreateSemaphoreW(LPSECURITY_ATTRIBUTES security, LONG initialCount, LONG maximumCount,
                                     LPCWSTR name);
PLATFORM_API BOOL ReleaseSemaphore(HANDLE semaphore, LONG count, LPLONG previous);
PLATFORM_API HANDLE CreateMutexW(LPSECURITY_ATTRIBUTES security, BOOL initialOwner, LPCWSTR name);
PLATFORM_API BOOL ReleaseMutex(HANDLE mutex);
PLATFORM_API DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
PLATFORM_API DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds);
PLATFORM_API void Sleep(DWORD milliseconds);
PLATFORM_API LONG InterlockedIncrement(volatile LONG* value);
// Returns the new value as part of the same atomic step, so a reference count must act on this
// result: reading the variable again could show another thread's change, and two threads might
// both see 0.
PLATFORM_API LONG InterlockedDecrement(volatile LONG* value);

// --- time
struct FILETIME {
    // Low and high halves of one 64-bit count of 100-nanosecond steps. High 1 with low 0 is
    // 4294967296 steps, about 429.5 seconds. Join the halves through ULARGE_INTEGER: the record is
    // aligned to just 4 bytes, so it mustn't be read through a 64-bit pointer.
    DWORD dwLowDateTime;
    DWORD dwHighDateTime;
};
struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;
    WORD wDayOfWeek;
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
};
PLATFORM_API void GetSystemTime(SYSTEMTIME* time);
PLATFORM_API void GetLocalTime(SYSTEMTIME* time);
// Milliseconds in 32 bits run over after about 49.7 days. Subtract as DWORD to survive that: from
// 0xFFFFFFF0 to 0x10 the difference is 0x20, 32 ms, whereas comparing the two values directly
// would give the wrong order.
PLATFORM_API DWORD GetTickCount();
PLATFORM_API BOOL QueryPerformanceCounter(LARGE_INTEGER* count);
PLATFORM_API BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency);
/// Of the current process alone.
PLATFORM_API BOOL GetProcessTimes(HANDLE process, FILETIME* creation, FILETIME* exit, FILETIME* kernel,
                                  FILETIME* user);
PLATFORM_API BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* systemTime);
PLATFORM_API BOOL SystemTimeToFileTime(const SYSTEMTIME* systemTime, FILETIME* fileTime);
PLATFORM_API BOOL FileTimeToLocalFileTime(const FILETIME* utc, FILETIME* local);
PLATFORM_API LONG CompareFileTime(const FILETIME* first, const FILETIME* second);

// --- system information and environment
struct SYSTEM_INFO {
    WORD wProcessorArchitecture;
    WORD wReserved;
    DWORD dwPageSize;
    LPVOID lpMinimumApplicationAddress;
    LPVOID lpMaximumApplicationAddress;
    DWORD_PTR dwActiveProcessorMask;
    DWORD dwNumberOfProcessors;
    DWORD dwProcessorType;
    DWORD dwAllocationGranularity;
    WORD wProcessorLevel;
    WORD wProcessorRevision;
};
PLATFORM_API BOOL GetVersionExW(LPOSVERSIONINFOW version);
PLATFORM_API void GetNativeSystemInfo(SYSTEM_INFO* information);
// Leaves out the terminating zero, so a buffer needs 16 characters.
inline constexpr DWORD MAX_COMPUTERNAME_LENGTH = 15;
PLATFORM_API BOOL GetComputerNameW(LPWSTR buffer, LPDWORD characters);
PLATFORM_API BOOL GetUserNameW(LPWSTR buffer, LPDWORD characters);
PLATFORM_API DWORD GetEnvironmentVariableW(LPCWSTR name, LPWSTR buffer, DWORD characters);
PLATFORM_API BOOL SetEnvironmentVariableW(LPCWSTR name, LPCWSTR value);
PLATFORM_API UINT GetWindowsDirectoryW(LPWSTR buffer, UINT characters);

// --- files
inline constexpr DWORD FILE_SHARE_READ = 1;
inline constexpr DWORD FILE_SHARE_WRITE = 2;
// The dispositions are plain numbers, of which a call takes one. Joining them goes wrong unseen:
// CREATE_NEW | CREATE_ALWAYS is 3, which is OPEN_EXISTING.
inline constexpr DWORD CREATE_NEW = 1;
inline constexpr DWORD CREATE_ALWAYS = 2;
inline constexpr DWORD OPEN_EXISTING = 3;
inline constexpr DWORD OPEN_ALWAYS = 4;
inline constexpr DWORD TRUNCATE_EXISTING = 5;
inline constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x01;
inline constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr DWORD FILE_ATTRIBUTE_ARCHIVE = 0x20;
inline constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
inline constexpr DWORD FILE_ATTRIBUTE_REPARSE_POINT = 0x400;  // leads to another place
// Has all bits set, so it passes any test for a single attribute: a path that doesn't exist would
// look like a directory. Compare with this value first.
inline constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;
// Equally the low half of a real size, such as 4294967295 bytes. It means failure only together
// with an error from GetLastError; the same goes for INVALID_SET_FILE_POINTER.
inline constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;
inline constexpr DWORD INVALID_SET_FILE_POINTER = 0xFFFFFFFF;
inline constexpr DWORD FILE_END = 2;

struct WIN32_FIND_DATAW {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    // The high half comes first here, unlike in FILETIME. Widen it before shifting: high 1 and low
    // 5 make 4294967301 bytes, while a shift by 32 in DWORD is undefined.
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
    DWORD dwReserved0;
    DWORD dwReserved1;
    WCHAR cFileName[260];
    WCHAR cAlternateFileName[14];
};
PLATFORM_API HANDLE CreateFileW(LPCWSTR path, DWORD access, DWORD share, LPSECURITY_ATTRIBUTES security,
                                DWORD disposition, DWORD flags, HANDLE templateFile);
PLATFORM_API BOOL ReadFile(HANDLE file, LPVOID buffer, DWORD bytes, LPDWORD read, LPVOID overlapped);
PLATFORM_API BOOL WriteFile(HANDLE file, LPCVOID buffer, DWORD bytes, LPDWORD written, LPVOID overlapped);
PLATFORM_API DWORD SetFilePointer(HANDLE file, LONG distance, PLONG distanceHigh, DWORD method);
PLATFORM_API DWORD GetFileSize(HANDLE file, LPDWORD high);
PLATFORM_API BOOL GetFileTime(HANDLE file, FILETIME* creation, FILETIME* access, FILETIME* write);
PLATFORM_API BOOL SetFileTime(HANDLE file, const FILETIME* creation, const FILETIME* access,
                              const FILETIME* write);
PLATFORM_API DWORD GetFileAttributesW(LPCWSTR path);
PLATFORM_API BOOL SetFileAttributesW(LPCWSTR path, DWORD attributes);
PLATFORM_API BOOL CreateDirectoryW(LPCWSTR path, LPSECURITY_ATTRIBUTES security);
PLATFORM_API BOOL RemoveDirectoryW(LPCWSTR path);
PLATFORM_API BOOL CopyFileW(LPCWSTR source, LPCWSTR target, BOOL failIfExists);
PLATFORM_API BOOL MoveFileW(LPCWSTR source, LPCWSTR target);
/// The replaced file's name and rights pass on to the other one, at once. The file must exist.
PLATFORM_API BOOL ReplaceFileW(LPCWSTR replaced, LPCWSTR replacement, LPCWSTR backup, DWORD flags,
                               LPVOID exclude, LPVOID reserved);
PLATFORM_API BOOL DeleteFileW(LPCWSTR path);
// Stores the first match at once, so handle the record before calling FindNextFileW or that entry
// is lost. The search ends when that call returns FALSE with ERROR_NO_MORE_FILES, and its handle
// goes to FindClose, not CloseHandle.
PLATFORM_API HANDLE FindFirstFileW(LPCWSTR pattern, WIN32_FIND_DATAW* data);
PLATFORM_API BOOL FindNextFileW(HANDLE search, WIN32_FIND_DATAW* data);
PLATFORM_API BOOL FindClose(HANDLE search);
PLATFORM_API DWORD GetTempPathW(DWORD characters, LPWSTR buffer);
PLATFORM_API DWORD GetLongPathNameW(LPCWSTR path, LPWSTR buffer, DWORD characters);
PLATFORM_API BOOL SetCurrentDirectoryW(LPCWSTR path);
PLATFORM_API BOOL DeviceIoControl(HANDLE device, DWORD code, LPVOID in, DWORD inSize, LPVOID out,
                                  DWORD outSize, LPDWORD returned, LPVOID overlapped);

// --- INI files
PLATFORM_API DWORD GetPrivateProfileStringW(LPCWSTR section, LPCWSTR key, LPCWSTR fallback, LPWSTR buffer,
                                            DWORD characters, LPCWSTR path);
// The fallback is signed and the result isn't: -1 comes back as 4294967295 and has to be cast to
// INT before a comparison with negative numbers.
PLATFORM_API UINT GetPrivateProfileIntW(LPCWSTR section, LPCWSTR key, INT fallback, LPCWSTR path);
PLATFORM_API BOOL WritePrivateProfileStringW(LPCWSTR section, LPCWSTR key, LPCWSTR value, LPCWSTR path);

// --- processes
struct STARTUPINFOW {
    DWORD cb;
    LPWSTR lpReserved;
    LPWSTR lpDesktop;
    LPWSTR lpTitle;
    DWORD dwX;
    DWORD dwY;
    DWORD dwXSize;
    DWORD dwYSize;
    DWORD dwXCountChars;
    DWORD dwYCountChars;
    DWORD dwFillAttribute;
    DWORD dwFlags;
    WORD wShowWindow;
    WORD cbReserved2;
    LPBYTE lpReserved2;
    HANDLE hStdInput;
    HANDLE hStdOutput;
    HANDLE hStdError;
};
struct PROCESS_INFORMATION {
    HANDLE hProcess;
    HANDLE hThread;
    DWORD dwProcessId;
    DWORD dwThreadId;
};
inline constexpr DWORD STARTF_USESHOWWINDOW = 1;
PLATFORM_API BOOL CreateProcessW(LPCWSTR application, LPWSTR commandLine, LPSECURITY_ATTRIBUTES process,
                                 LPSECURITY_ATTRIBUTES thread, BOOL inherit, DWORD flags, LPVOID environment,
                                 LPCWSTR directory, STARTUPINFOW* startup, PROCESS_INFORMATION* information);
PLATFORM_API BOOL GetExitCodeProcess(HANDLE process, LPDWORD exitCode);

// --- accounts (see also sddl.h and aclapi.h)
PLATFORM_API BOOL LookupAccountSidW(LPCWSTR system, PSID sid, LPWSTR name, LPDWORD nameCharacters,
                                    LPWSTR domain, LPDWORD domainCharacters, SID_NAME_USE* use);
PLATFORM_API BOOL LookupAccountNameW(LPCWSTR system, LPCWSTR name, PSID sid, LPDWORD sidBytes, LPWSTR domain,
                                     LPDWORD domainCharacters, SID_NAME_USE* use);

// Computes number * numerator / denominator with the result rounded to nearest, halves away from
// zero. MulDiv(11, 96, 72), an 11-point size at 96 dots per inch, is (1056 + 36) / 72 = 15. A
// result of -1 is ambiguous, as MulDiv(-1, 1, 1) is -1 too, so callers who must detect errors
// check the denominator and range themselves.
constexpr int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0) return -1;
    // Widened before multiplying: two 32-bit factors give at most 2^62, which fits, whereas an int
    // product could overflow.
    const std::int64_t product = static_cast<std::int64_t>(number) * numerator;
    const std::int64_t divisor = denominator;
    // The sign is dropped in 64 bits, where even INT32_MIN has a positive counterpart.
    const std::int64_t half = (divisor < 0 ? -divisor : divisor) / 2;
    // Division cuts towards zero, so half the divisor is first added away from zero: -5 over 2
    // becomes -6 / 2 = -3, and 5 over -2 becomes 6 / -2 = -3.
    const std::int64_t result = (product < 0 ? product - half : product + half) / divisor;
    // The quotient may exceed an int, as 2147483647 * 2 / 1 does; that yields -1, not a wrapped
    // number.
    return result > INT32_MAX || result < INT32_MIN ? -1 : static_cast<int>(result);
}
