// Files and folders by name.
#include <windows.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <algorithm>
#include <fstream>
#include <vector>

#include "kernel/access_lists.h"
#include "kernel/copy_text.h"
#include "kernel/file_attributes.h"
#include "kernel/files.h"
#include "kernel/handles.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "kernel/times.h"

namespace fs = std::filesystem;

namespace platform {

DWORD attributesOf(const fs::path& file) {
    struct stat status {};
    if (stat(file.c_str(), &status) != 0) return INVALID_FILE_ATTRIBUTES;
    const DWORD readOnly = (status.st_mode & S_IWUSR) == 0 ? FILE_ATTRIBUTE_READONLY : 0;
    const DWORD link = fs::is_symlink(file) ? FILE_ATTRIBUTE_REPARSE_POINT : 0;
    return readOnly | link | (S_ISDIR(status.st_mode) ? FILE_ATTRIBUTE_DIRECTORY : FILE_ATTRIBUTE_ARCHIVE);
}

FileTimes timesOf(const fs::path& file) {
    struct statx status {};
    statx(AT_FDCWD, file.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status);
    const auto ticks = [](const statx_timestamp& time) {
        return kTicksAt1970 + static_cast<std::uint64_t>(time.tv_sec) * kTicksPerSecond + time.tv_nsec / 100;
    };
    const std::uint64_t write = ticks(status.stx_mtime);
    const std::uint64_t born =
        (status.stx_mask & STATX_BTIME) ? std::min(ticks(status.stx_btime), write) : write;
    return {fileTimeOf(born), fileTimeOf(ticks(status.stx_atime)), fileTimeOf(write)};
}

DWORD missingPart(const fs::path& file) {
    std::error_code error;
    return fs::is_directory(file.parent_path(), error) ? ERROR_FILE_NOT_FOUND : ERROR_PATH_NOT_FOUND;
}

namespace {

struct Search : Object {
    std::vector<fs::path> found;
    std::size_t next = 0;
};

/// Names with "*" and "?", whatever the case. "*.*" stands for every name, as it always did.
bool matches(std::u16string_view name, std::u16string_view pattern) {
    std::size_t at = 0, in = 0, star = std::u16string_view::npos, retry = 0;
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == u'*') {
            star = in++;
            retry = at;
        } else if (in < pattern.size() && (pattern[in] == u'?' || pattern[in] == name[at])) {
            ++in, ++at;
        } else if (star != std::u16string_view::npos) {
            in = star + 1;
            at = ++retry;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(u'*', in) == std::u16string_view::npos;
}

std::vector<fs::path> filesMatching(const std::u16string& path) {
    const std::u16string pattern = foldCase(fileNameOf(path));
    if (pattern.find_first_of(u"*?") == std::u16string::npos) {
        const fs::path file = hostPath(path);
        return attributesOf(file) == INVALID_FILE_ATTRIBUTES ? std::vector<fs::path>() : std::vector{file};
    }
    std::vector<fs::path> found;
    std::error_code error;
    for (fs::directory_iterator entry(hostPath(folderOf(path)), error), end; !error && entry != end;
         entry.increment(error))
        if (pattern == u"*.*" || matches(foldCase(toUtf16(entry->path().filename().string())), pattern))
            found.push_back(entry->path());
    std::sort(found.begin(), found.end());
    return found;
}

void describe(const fs::path& file, WIN32_FIND_DATAW& data) {
    data = {};
    data.dwFileAttributes = attributesOf(file);
    const FileTimes times = timesOf(file);
    data.ftCreationTime = times.creation;
    data.ftLastAccessTime = times.access;
    data.ftLastWriteTime = times.write;
    std::error_code error;
    const std::uintmax_t size = fs::is_regular_file(file, error) ? fs::file_size(file, error) : 0;
    data.nFileSizeHigh = static_cast<DWORD>(size >> 32);
    data.nFileSizeLow = static_cast<DWORD>(size);
    copyCut(toUtf16(file.filename().string()), data.cFileName, MAX_PATH);
}

/// The file behind a name, or null with the last error set.
fs::path existing(LPCWSTR path) {
    const fs::path file = viewOf(path).empty() ? fs::path() : hostPath(path);
    if (file.empty() || attributesOf(file) == INVALID_FILE_ATTRIBUTES)
        return SetLastError(file.empty() ? ERROR_PATH_NOT_FOUND : missingPart(file)), fs::path();
    return file;
}

std::error_code copyContent(const fs::path& from, const fs::path& to) {
    std::ifstream source(from, std::ios::binary);
    if (!source) return std::make_error_code(std::errc::permission_denied);
    const std::string content{std::istreambuf_iterator<char>(source), {}};
    if (source.bad()) return std::make_error_code(std::errc::io_error);
    return replaceFile(to, content);
}

}  // namespace
}  // namespace platform

using namespace platform;

DWORD GetFileAttributesW(LPCWSTR path) {
    const fs::path file = existing(path);
    return file.empty() ? INVALID_FILE_ATTRIBUTES : attributesOf(file);
}

BOOL SetFileAttributesW(LPCWSTR path, DWORD attributes) {
    const fs::path file = existing(path);
    if (file.empty()) return FALSE;
    std::error_code error;
    fs::permissions(file, fs::perms::owner_write,
                    (attributes & FILE_ATTRIBUTE_READONLY) ? fs::perm_options::remove : fs::perm_options::add,
                    error);
    return succeeded(error);
}

BOOL CreateDirectoryW(LPCWSTR path, LPSECURITY_ATTRIBUTES security) {
    const fs::path folder = hostPath(viewOf(path));
    std::error_code error;
    if (fs::exists(folder, error)) return SetLastError(ERROR_ALREADY_EXISTS), FALSE;
    if (!fs::is_directory(folder.parent_path(), error)) return SetLastError(ERROR_PATH_NOT_FOUND), FALSE;
    fs::create_directory(folder, error);
    if (!error) keepAccessList(folder, security);
    return succeeded(error);
}

BOOL RemoveDirectoryW(LPCWSTR path) {
    const fs::path folder = existing(path);
    if (folder.empty()) return FALSE;
    if (!(attributesOf(folder) & FILE_ATTRIBUTE_DIRECTORY)) return SetLastError(ERROR_DIRECTORY), FALSE;
    std::error_code error;
    fs::remove(folder, error);
    return succeeded(error);
}

/// A library that is in use keeps its old content: the copy takes the name, not the place.
BOOL CopyFileW(LPCWSTR source, LPCWSTR target, BOOL failIfExists) {
    const fs::path from = existing(source);
    if (from.empty()) return FALSE;
    const fs::path to = hostPath(viewOf(target));
    const DWORD there = attributesOf(to);
    if (there != INVALID_FILE_ATTRIBUTES && failIfExists) return SetLastError(ERROR_FILE_EXISTS), FALSE;
    const bool refused =
        there != INVALID_FILE_ATTRIBUTES && (there & (FILE_ATTRIBUTE_READONLY | FILE_ATTRIBUTE_DIRECTORY));
    if (refused || (attributesOf(from) & FILE_ATTRIBUTE_DIRECTORY))
        return SetLastError(ERROR_ACCESS_DENIED), FALSE;
    if (missingPart(to) == ERROR_PATH_NOT_FOUND) return SetLastError(ERROR_PATH_NOT_FOUND), FALSE;
    std::error_code error;
    if (fs::equivalent(from, to, error)) return SetLastError(ERROR_SHARING_VIOLATION), FALSE;
    if (!succeeded(copyContent(from, to))) return FALSE;
    // A copy is as old and as writable as what it was made from.
    fs::last_write_time(to, fs::last_write_time(from, error), error);
    fs::permissions(to, fs::status(from, error).permissions(), error);
    return succeeded(error);
}

BOOL MoveFileW(LPCWSTR source, LPCWSTR target) {
    const fs::path from = existing(source);
    if (from.empty()) return FALSE;
    const fs::path to = hostPath(viewOf(target));
    if (attributesOf(to) != INVALID_FILE_ATTRIBUTES && to != from)
        return SetLastError(ERROR_ALREADY_EXISTS), FALSE;
    std::error_code error;
    fs::rename(from, to, error);
    return succeeded(error);
}

BOOL ReplaceFileW(LPCWSTR replaced, LPCWSTR replacement, LPCWSTR backup, DWORD, LPVOID, LPVOID) {
    const fs::path to = existing(replaced), from = existing(replacement);
    if (to.empty() || from.empty()) return FALSE;
    if (backup) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    if (attributesOf(to) & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_READONLY))
        return SetLastError(ERROR_ACCESS_DENIED), FALSE;
    std::error_code error;
    fs::permissions(from, fs::status(to, error).permissions(), error);
    passAccessListOn(to, from);
    if (!error) fs::rename(from, to, error);
    return succeeded(error);
}

BOOL DeleteFileW(LPCWSTR path) {
    const fs::path file = existing(path);
    if (file.empty()) return FALSE;
    if (attributesOf(file) & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_READONLY))
        return SetLastError(ERROR_ACCESS_DENIED), FALSE;
    std::error_code error;
    fs::remove(file, error);
    return succeeded(error);
}

HANDLE FindFirstFileW(LPCWSTR pattern, WIN32_FIND_DATAW* data) {
    const std::u16string path = fullPath(viewOf(pattern));
    auto search = std::make_shared<Search>();
    search->found = filesMatching(path);
    if (search->found.empty()) return SetLastError(missingPart(hostPath(path))), INVALID_HANDLE_VALUE;
    describe(search->found[search->next++], *data);
    return handleFor<HANDLE>(search);
}

BOOL FindNextFileW(HANDLE handle, WIN32_FIND_DATAW* data) {
    const auto search = objectOf<Search>(handle);
    if (!search) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    if (search->next == search->found.size()) return SetLastError(ERROR_NO_MORE_FILES), FALSE;
    describe(search->found[search->next++], *data);
    return TRUE;
}

BOOL FindClose(HANDLE handle) {
    if (!objectOf<Search>(handle)) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    return removeObject(reinterpret_cast<std::uintptr_t>(handle)) != nullptr;
}

DWORD GetTempPathW(DWORD characters, LPWSTR buffer) {
    return copyWhole(tempFolder() + u"\\", buffer, characters);
}

/// Every name as it is written on the disk.
DWORD GetLongPathNameW(LPCWSTR path, LPWSTR buffer, DWORD characters) {
    if (existing(path).empty()) return 0;
    std::u16string full = fullPath(viewOf(path));
    std::u16string names;
    for (std::u16string_view rest = full; !fileNameOf(rest).empty() && rest.size() > 3; rest = folderOf(rest))
        names = u"\\" + toUtf16(hostPath(rest).filename().string()) + names;
    return copyWhole(names.empty() || full[0] == u'\\' ? full : full.substr(0, 2) + names, buffer,
                     characters);
}

BOOL SetCurrentDirectoryW(LPCWSTR path) {
    const fs::path folder = existing(path);
    if (folder.empty()) return FALSE;
    if (!(attributesOf(folder) & FILE_ATTRIBUTE_DIRECTORY)) return SetLastError(ERROR_DIRECTORY), FALSE;
    setCurrentDirectory(fullPath(viewOf(path)));
    return TRUE;
}
