// Open files.
#include "kernel/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include "kernel/access_lists.h"
#include "kernel/file_attributes.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "kernel/times.h"
#include "kernel/waits.h"

namespace fs = std::filesystem;

namespace platform {

DWORD errorOf(std::error_code error) {
    constexpr struct {
        std::errc condition;
        DWORD error;
    } kErrors[] = {
        {std::errc::no_such_file_or_directory, ERROR_FILE_NOT_FOUND},
        {std::errc::not_a_directory, ERROR_PATH_NOT_FOUND},
        {std::errc::file_exists, ERROR_ALREADY_EXISTS},
        {std::errc::directory_not_empty, ERROR_DIR_NOT_EMPTY},
        {std::errc::filename_too_long, ERROR_INVALID_NAME},
        {std::errc::no_space_on_device, ERROR_DISK_FULL},
        {std::errc::bad_file_descriptor, ERROR_INVALID_HANDLE},
        {std::errc::invalid_argument, ERROR_INVALID_PARAMETER},
    };
    if (!error) return ERROR_SUCCESS;
    for (const auto& entry : kErrors)
        if (error == entry.condition) return entry.error;
    return ERROR_ACCESS_DENIED;
}

bool succeeded(std::error_code error) {
    if (error) SetLastError(errorOf(error));
    return !error;
}

std::error_code replaceFile(const fs::path& file, std::string_view content) {
    std::string temporary = file.string() + ".XXXXXX";
    const int made = mkstemp(temporary.data());
    std::error_code error(made < 0 ? errno : 0, std::generic_category());
    if (made < 0) return error;
    struct stat before {};
    fchmod(made, stat(file.c_str(), &before) == 0 ? before.st_mode & 0777 : 0600);
    while (!content.empty() && !error) {
        const ssize_t written = write(made, content.data(), content.size());
        if (written < 0 && errno != EINTR) error.assign(errno, std::generic_category());
        if (written > 0) content.remove_prefix(static_cast<std::size_t>(written));
    }
    if (!error && fsync(made) != 0) error.assign(errno, std::generic_category());
    close(made);
    if (!error) fs::rename(temporary, file, error);
    if (error) unlink(temporary.c_str());
    return error;
}

namespace {

struct File : KernelObject {
    explicit File(int descriptor) : descriptor(descriptor) {}
    ~File() override { close(descriptor); }
    const int descriptor;
};

struct Device : KernelObject {
    DeviceAnswer answer;
};

struct Devices {
    std::mutex lock;
    std::vector<std::pair<std::u16string, DeviceAnswer>> known;
};
Devices& devices() {
    static auto* const one = new Devices;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(devices().lock);
    devices().known.clear();
});

HANDLE openDevice(std::u16string_view path) {
    std::lock_guard guard(devices().lock);
    for (const auto& [name, answer] : devices().known)
        if (equalNoCase(name, path)) {
            auto device = std::make_shared<Device>();
            device->answer = answer;
            return handleFor<HANDLE>(device);
        }
    return nullptr;
}

std::shared_ptr<File> fileOf(HANDLE handle) {
    auto file = objectOf<File>(handle);
    if (!file) SetLastError(ERROR_INVALID_HANDLE);
    return file;
}

/// The host's flags, or -1 for a disposition that doesn't exist.
int openFlags(DWORD access, DWORD disposition) {
    const bool reads = (access & (GENERIC_READ | GENERIC_ALL)) != 0 || access == 0;
    const bool writes = (access & (GENERIC_WRITE | GENERIC_ALL)) != 0;
    const int flags = O_CLOEXEC | (writes ? (reads ? O_RDWR : O_WRONLY) : O_RDONLY);
    switch (disposition) {
        case CREATE_NEW:
            return flags | O_CREAT | O_EXCL;
        case CREATE_ALWAYS:
            return flags | O_CREAT | O_TRUNC;
        case OPEN_EXISTING:
            return flags;
        case OPEN_ALWAYS:
            return flags | O_CREAT;
        case TRUNCATE_EXISTING:
            return writes ? flags | O_TRUNC : -1;
        default:
            return -1;
    }
}

HANDLE fail(DWORD error) {
    SetLastError(error);
    return INVALID_HANDLE_VALUE;
}

/// Answers a transfer: how many bytes, or what went wrong.
BOOL transferred(ssize_t count, LPDWORD bytes) {
    if (bytes) *bytes = count > 0 ? static_cast<DWORD>(count) : 0;
    return succeeded(std::error_code(count < 0 ? errno : 0, std::generic_category()));
}

}  // namespace

void addDevice(std::u16string_view path, DeviceAnswer answer) {
    std::lock_guard guard(devices().lock);
    devices().known.emplace_back(path, std::move(answer));
}

}  // namespace platform

using namespace platform;

HANDLE CreateFileW(LPCWSTR path, DWORD access, DWORD, LPSECURITY_ATTRIBUTES security, DWORD disposition,
                   DWORD, HANDLE) {
    const std::u16string_view name = viewOf(path);
    if (const HANDLE device = openDevice(name)) return device;
    const int flags = openFlags(access, disposition);
    if (flags < 0) return fail(ERROR_INVALID_PARAMETER);
    if (name.empty()) return fail(ERROR_PATH_NOT_FOUND);
    const fs::path file = hostPath(name);
    const DWORD attributes = attributesOf(file);
    const bool exists = attributes != INVALID_FILE_ATTRIBUTES;
    const bool writes = (flags & (O_WRONLY | O_RDWR | O_TRUNC)) != 0;
    if (exists && disposition == CREATE_NEW) return fail(ERROR_FILE_EXISTS);
    if (exists && (attributes &
                   (writes ? FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_READONLY : FILE_ATTRIBUTE_DIRECTORY)))
        return fail(ERROR_ACCESS_DENIED);
    const int descriptor = open(file.c_str(), flags, 0666);
    if (descriptor < 0) {
        const std::error_code error(errno, std::generic_category());
        return fail(error.value() == ENOENT ? missingPart(file) : errorOf(error));
    }
    if (!exists) keepAccessList(file, security);
    SetLastError(exists && (disposition == CREATE_ALWAYS || disposition == OPEN_ALWAYS) ? ERROR_ALREADY_EXISTS
                                                                                        : ERROR_SUCCESS);
    return handleFor<HANDLE>(std::make_shared<File>(descriptor));
}

BOOL ReadFile(HANDLE handle, LPVOID buffer, DWORD bytes, LPDWORD count, LPVOID) {
    const auto file = fileOf(handle);
    return file && transferred(read(file->descriptor, buffer, bytes), count);
}

BOOL WriteFile(HANDLE handle, LPCVOID buffer, DWORD bytes, LPDWORD count, LPVOID) {
    const auto file = fileOf(handle);
    return file && transferred(write(file->descriptor, buffer, bytes), count);
}

DWORD SetFilePointer(HANDLE handle, LONG distance, PLONG distanceHigh, DWORD method) {
    const auto file = fileOf(handle);
    if (!file) return INVALID_SET_FILE_POINTER;
    constexpr int kOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    const std::int64_t offset =
        distanceHigh ? (static_cast<std::int64_t>(*distanceHigh) << 32) | static_cast<DWORD>(distance)
                     : distance;
    const off_t place = method <= FILE_END ? lseek(file->descriptor, offset, kOrigins[method]) : -1;
    if (place < 0) return SetLastError(ERROR_INVALID_PARAMETER), INVALID_SET_FILE_POINTER;
    SetLastError(ERROR_SUCCESS);  // the answer alone may look like a failure
    if (distanceHigh) *distanceHigh = static_cast<LONG>(place >> 32);
    return static_cast<DWORD>(place);
}

DWORD GetFileSize(HANDLE handle, LPDWORD high) {
    const auto file = fileOf(handle);
    struct stat status {};
    if (!file || fstat(file->descriptor, &status) != 0) return INVALID_FILE_SIZE;
    SetLastError(ERROR_SUCCESS);
    if (high) *high = static_cast<DWORD>(status.st_size >> 32);
    return static_cast<DWORD>(status.st_size);
}

BOOL GetFileTime(HANDLE handle, FILETIME* creation, FILETIME* access, FILETIME* write) {
    const auto file = fileOf(handle);
    if (!file) return FALSE;
    const FileTimes times = timesOf("/proc/self/fd/" + std::to_string(file->descriptor));
    if (creation) *creation = times.creation;
    if (access) *access = times.access;
    if (write) *write = times.write;
    return TRUE;
}

/// The host keeps no creation time that could be set; it counts as no later than the last write.
BOOL SetFileTime(HANDLE handle, const FILETIME*, const FILETIME* access, const FILETIME* write) {
    const auto file = fileOf(handle);
    if (!file) return FALSE;
    const auto hostTime = [](const FILETIME* time) {
        if (!time || ticksOf(*time) < kTicksAt1970) return timespec{0, UTIME_OMIT};
        const std::uint64_t ticks = ticksOf(*time) - kTicksAt1970;
        return timespec{static_cast<time_t>(ticks / kTicksPerSecond),
                        static_cast<long>(ticks % kTicksPerSecond * 100)};
    };
    const timespec times[] = {hostTime(access), hostTime(write)};
    return transferred(futimens(file->descriptor, times), nullptr);
}

BOOL DeviceIoControl(HANDLE handle, DWORD code, LPVOID in, DWORD inSize, LPVOID out, DWORD outSize,
                     LPDWORD returned, LPVOID) {
    const auto device = objectOf<Device>(handle);
    if (!device) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    DWORD written = 0;
    const BOOL answered = device->answer(code, in, inSize, out, outSize, written);
    if (returned) *returned = written;
    return answered;
}
