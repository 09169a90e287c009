#include "entry/trace_timer.h"

#include "text.h"

CQueryPerfTimer::CQueryPerfTimer() {
    QueryPerformanceCounter(&begin);
}

void CQueryPerfTimer::trace(const WCHAR* label) const {
    LARGE_INTEGER now{}, frequency{};
    QueryPerformanceCounter(&now);
    if (!QueryPerformanceFrequency(&frequency) || frequency.QuadPart <= 0) return;
    const std::int64_t microseconds = (now.QuadPart - begin.QuadPart) * 1'000'000 / frequency.QuadPart;
    OutputDebugStringW(formatText(u"%s - QueryPerf Delta Time: = %d.%03d ms",
                                  {label, microseconds / 1000, microseconds % 1000})
                           .c_str());
}
