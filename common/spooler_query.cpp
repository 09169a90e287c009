/*
 * Fetches job and driver records from the spooler and copies paths out of them, so that the
 * strings outlive the record they came from.
 */
#include "spooler_query.h"

#include "text.h"

LocalBlock<JOB_INFO_1W> jobInfo(HANDLE printer, DWORD job) {
    return queryBlock<JOB_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return GetJobW(printer, job, 1, buffer, bytes, needed);
    });
}

std::vector<std::u16string> textsOf(const WCHAR* list) {
    std::vector<std::u16string> texts;
    while (list && *list) {
        // Steps over the text and its null to the next one. The list must end with an empty text,
        // or the walk runs on past it.
        texts.emplace_back(list);
        list += texts.back().size() + 1;
    }
    return texts;
}

std::optional<std::u16string> findDependentFile(HANDLE printer, std::u16string_view name) {
    const auto driver = printer ? driverInfo<DRIVER_INFO_3W>(printer) : nullptr;
    if (!driver) return {};
    for (std::u16string& file : textsOf(driver->pDependentFiles))
        if (containsNoCase(file, name)) return std::move(file);
    return {};
}

std::optional<std::u16string> driverFolder(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    return driver ? folderOfDriver(driver->pDriverPath) : std::nullopt;
}

std::optional<std::u16string> folderOfDriver(const WCHAR* driverPath) {
    const std::u16string_view path = textAt(driverPath);
    // C:\drivers\a.dll gives C:\drivers; a name without a backslash gives nothing.
    const std::size_t end = path.rfind(u'\\');
    // The two backslashes that begin a server's name are no folder.
    if (end == path.npos || end < 2) return {};
    return std::u16string(path.substr(0, end));
}
