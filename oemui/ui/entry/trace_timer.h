// How long a stretch of work takes, for the debugger's output.
#pragma once

#include <windows.h>

class CQueryPerfTimer {
public:
    /// The work begins.
    CQueryPerfTimer();
    /// Writes how long it took until now.
    void trace(const WCHAR* label) const;

private:
    LARGE_INTEGER begin{};
};
