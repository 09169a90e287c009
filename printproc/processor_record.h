// One job in the processor's hands, from its opening to its closing.
#pragma once

#include <winsplp.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "owned.h"

struct ProcessorRecord {
    // Jobs are known by these two words in a memory dump.
    DWORD signature = 0x5051;
    DWORD size = 72;

    int datatypeIndex = 0;  // in kDatatypes
    DWORD jobId = 0;
    DWORD copies = 1;  // that the processor makes itself
    DWORD tabStop = 8;
    std::u16string printerName;       // "PRINTER, Port 12", under which the job's output is opened
    std::u16string queuePrinterName;  // the printer as its users know it
    std::u16string documentName;
    std::u16string outputFile;
    std::u16string datatype;
    std::u16string parameters;
    std::vector<BYTE> devmode;  // of metafile jobs, when they have one
    Printer printer;            // where raw bytes go
    MemoryContext textContext;  // what text is drawn on

    // --- control, from any thread
    BOOL Control(DWORD command);
    /// Waits as long as the job is paused. False when it is cancelled.
    bool MayContinue();
    bool IsCancelled() const { return (flags & kCancelled) != 0; }
    /// The context that a cancelled job shall stop working on; null before it goes.
    void SetDeviceContext(HDC context);

private:
    static constexpr DWORD kCancelled = 0x1;
    static constexpr DWORD kPaused = 0x8;

    std::atomic<DWORD> flags = 0;
    KernelHandle pauseEvent{CreateEventW(nullptr, TRUE, TRUE, nullptr)};
    std::mutex controlLock;
    HDC deviceContext = nullptr;

    friend std::shared_ptr<ProcessorRecord> openRecord(const WCHAR* printerName,
                                                       const PRINTPROCESSOROPENDATA& data);
};

/// Null with the last error set when the job can't be taken.
std::shared_ptr<ProcessorRecord> openRecord(const WCHAR* printerName, const PRINTPROCESSOROPENDATA& data);

/// For platform calls that take a text or nothing.
inline WCHAR* textOrNull(std::u16string& text) {
    return text.empty() ? nullptr : text.data();
}
