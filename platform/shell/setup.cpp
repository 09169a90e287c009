// Going through a cabinet: the caller says of each file whether and where it is unpacked.
#include <setupapi.h>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "shell/cabinet.h"

using namespace platform;

namespace {

/// The system error of writing one file. A file that can't be finished doesn't stay.
DWORD unpack(Cabinet& cabinet, const CabinetFile& file, LPCWSTR target) {
    const std::filesystem::path path = hostPath(target);
    std::ofstream out(path, std::ios::binary);
    if (!out) return ERROR_PATH_NOT_FOUND;
    try {
        cabinet.extract(file, [&](const char* data, std::size_t size) {
            out.write(data, static_cast<std::streamsize>(size));
        });
        out.close();
        if (out) return ERROR_SUCCESS;
    } catch (const CabinetError&) {
        std::filesystem::remove(path);
        throw;
    }
    std::filesystem::remove(path);
    return ERROR_WRITE_FAULT;
}

/// ERROR_SUCCESS to go on with the next file.
DWORD offer(Cabinet& cabinet, const CabinetFile& file, LPCWSTR source, PSP_FILE_CALLBACK_W handler,
            PVOID context) {
    FILE_IN_CABINET_INFO_W information{.NameInCabinet = file.name.c_str(), .FileSize = file.size};
    information.DosDate = file.date;
    information.DosTime = file.time;
    information.DosAttribs = file.attributes;
    const UINT answer = handler(context, SPFILENOTIFY_FILEINCABINET, reinterpret_cast<UINT_PTR>(&information),
                                reinterpret_cast<UINT_PTR>(source));
    if (answer == FILEOP_SKIP) return ERROR_SUCCESS;
    if (answer != FILEOP_DOIT) return information.Win32Error ? information.Win32Error : ERROR_CANCELLED;
    information.FullTargetName[std::size(information.FullTargetName) - 1] = u'\0';
    const FILEPATHS_W paths{information.FullTargetName, source,
                            unpack(cabinet, file, information.FullTargetName), 0};
    return handler(context, SPFILENOTIFY_FILEEXTRACTED, reinterpret_cast<UINT_PTR>(&paths), 0);
}

}  // namespace

BOOL SetupIterateCabinetW(LPCWSTR cabinet, DWORD, PSP_FILE_CALLBACK_W handler, PVOID context) {
    DWORD error = cabinet && handler ? ERROR_SUCCESS : ERROR_INVALID_PARAMETER;
    try {
        if (error == ERROR_SUCCESS) {
            Cabinet opened(hostPath(cabinet));
            for (const CabinetFile& file : opened.files())
                if (error == ERROR_SUCCESS) error = offer(opened, file, cabinet, handler, context);
        }
    } catch (const CabinetError& problem) {
        OutputDebugStringW(toUtf16(problem.what()).c_str());
        error = problem.code();
    }
    if (error) SetLastError(error);
    return error == ERROR_SUCCESS;
}
