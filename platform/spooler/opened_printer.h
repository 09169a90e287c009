// What a printer handle stands for: a printer, one of its jobs, or the way out to its port for one job.
#pragma once

#include <winspool.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "kernel/handles.h"
#include "kernel/threads.h"
#include "spooler/printers.h"

namespace platform::spooler {

class Job;

/// The names by which a printer is opened.
struct PrinterName {
    enum class Use {
        Queue,  // "Name": documents become jobs
        Job,    // "Name, Job 12": reads the job's bytes
        Port,   // "Name, Port 12": what job 12 sends to the device; print processors are opened with it
    };
    std::u16string printer;
    Use use = Use::Queue;
    DWORD job = 0;

    std::u16string text() const;
    static PrinterName parse(std::u16string_view text);
};

struct OpenedPrinter : Object {
    ~OpenedPrinter() override;

    std::u16string printer;
    unsigned machine = currentThread()->machine;
    PrinterName::Use use = PrinterName::Use::Queue;
    ACCESS_MASK access = 0;
    // What the opener wants for documents started through this handle; empty for the printer's own.
    std::u16string datatype;
    std::vector<BYTE> devmode;

    std::shared_ptr<Job> job;  // the one in the name, or the one whose document is being written
    bool documentOpen = false;
    std::uint64_t readAt = 0;
};

/// The printer behind a handle, or null with the last error set.
std::shared_ptr<OpenedPrinter> openedPrinter(HANDLE handle);
/// ERROR_SUCCESS when the handle was granted the right to change the printer.
DWORD mayChange(const OpenedPrinter& opened);
/// Whether the current user administers printers. Forms belong to the machine: the user counts, not the
/// handle.
bool userAdministersPrinters();

/// A DEVMODE from outside with everything that belongs to it; empty for none or one that can't be.
std::vector<BYTE> copyDevmode(const DEVMODEW* devmode);

}  // namespace platform::spooler
