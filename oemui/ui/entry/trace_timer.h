// How long a stretch of work takes, for the debugger's output.
#pragma once

#include <windows.h>

class CQueryPerfTimer {
public:
    void start() { begin = now(); }
    void stop() { end = now(); }
    /// Writes the figures that are asked for.
    void trace(const WCHAR* label, BOOL startTime, BOOL stopTime, BOOL delta) const;

    // Processor time of the thread between start and stop, in units of 100 ns.
    std::int64_t kernelTime() const { return end.kernel - begin.kernel; }
    std::int64_t userTime() const { return end.user - begin.user; }
    std::int64_t processorTime() const { return kernelTime() + userTime(); }

private:
    struct Moment {
        std::int64_t counter = 0, kernel = 0, user = 0;
    };
    static Moment now();

    Moment begin, end;
};
