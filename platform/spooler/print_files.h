// Prints files as applications do: through a printer's context and the settings that its driver made.
#pragma once

#include <winspool.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "spooler/jobs.h"

namespace platform::spooler {

struct PrintProgress {
    DWORD job = 0;
    JobState state;  // pages written and printed so far
};

struct FilesToPrint {
    std::u16string printer;                    // empty: the default one
    std::vector<std::filesystem::path> files;  // a metafile is a page, anything else text
    std::u16string document;                   // the name in the queue; empty: the first file's
    std::vector<BYTE> devmode;                 // from printingPreferences; empty: those
    std::u16string datatype;                   // "RAW", "TEXT": the files' bytes go as they are
    std::filesystem::path output;  // ".pdf", or ".png" for a picture of each side; empty: the port
    /// Called for each page and several times a second until the job is done; false cancels it.
    std::function<bool(const PrintProgress&)> progress;
};

/// Waits until the job is printed, cancelled or has failed; a failed one isn't kept in the queue.
JobResult printFiles(const FilesToPrint& wanted);

/// The DEVMODE that a user's documents start with, made by the driver; empty when there is no such printer.
/// With other settings the driver takes over what it can of them.
std::vector<BYTE> printingPreferences(std::u16string printer, const DEVMODEW* wanted = nullptr);
std::u16string defaultPrinter();

}  // namespace platform::spooler
