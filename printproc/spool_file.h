// A spooled document of pages, and the sheets that they are played on.
#pragma once

#include <winsplp.h>

#include "devmode_copy.h"
#include "processor_record.h"

/// Thrown where the work on the sheets can't go on: a call of the playback failed, or the job was cancelled.
/// The last error tells which.
struct PassEnded {};

class SpoolFile {
public:
    /// Opens the document under the job's name. Throws PassEnded.
    SpoolFile(ProcessorRecord& record, const WCHAR* jobName, const DEVMODEW* devmode);
    ~SpoolFile();
    SpoolFile(const SpoolFile&) = delete;

    HDC Context() const { return context; }
    void StartDocument();
    void EndDocument();

    // --- the document. Each call waits until what it asks for is spooled.
    /// Null when the document ends before that page.
    HANDLE PageHandle(DWORD page);
    bool HasPage(DWORD page) { return PageHandle(page) != nullptr; }
    DWORD CountPages();
    /// As the application sent it; shared by pages, and not to be changed.
    const DEVMODEW* DevmodeOf(DWORD page);

    // --- the sheets
    /// Sets the context up for what follows, unless it is already.
    void SetUp(const DevmodeCopy& devmode);
    void SetUpAgain(const DevmodeCopy& devmode);
    const DevmodeCopy& InForce() const { return inForce; }
    /// Between any two sides the job can be paused and cancelled.
    void StartSide();
    void EndSide(DWORD optimisation);
    void Play(HANDLE page, RECT document, const RECT* border, const RECT* clip);

private:
    ProcessorRecord& record;
    HANDLE file = nullptr;
    HDC context = nullptr;
    XFORM before{};
    bool started = false;
    DevmodeCopy inForce;
    DWORD lastPage = 0;  // asked for
    HANDLE lastHandle = nullptr;
};
