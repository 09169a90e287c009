#include "entry/trace_timer.h"

#include "text.h"

static std::int64_t ticksOf(const FILETIME& time) {
    return static_cast<std::int64_t>(time.dwHighDateTime) << 32 | time.dwLowDateTime;
}

CQueryPerfTimer::Moment CQueryPerfTimer::now() {
    Moment moment;
    FILETIME created, ended, kernel{}, user{};
    if (GetThreadTimes(GetCurrentThread(), &created, &ended, &kernel, &user)) {
        moment.kernel = ticksOf(kernel);
        moment.user = ticksOf(user);
    }
    LARGE_INTEGER counter{};
    QueryPerformanceCounter(&counter);
    moment.counter = counter.QuadPart;
    return moment;
}

void CQueryPerfTimer::trace(const WCHAR* label, BOOL startTime, BOOL stopTime, BOOL delta) const {
    LARGE_INTEGER frequency{};
    if (!QueryPerformanceFrequency(&frequency) || frequency.QuadPart <= 0) return;
    const auto write = [&](const WCHAR* what, double value, const WCHAR* unit) {
        const auto thousandths = static_cast<std::int64_t>(value * 1000 + 0.5);
        OutputDebugStringW(formatText(u"%s - QueryPerf %s Time: = %d.%03d %s",
                                      {label, what, thousandths / 1000, thousandths % 1000, unit})
                               .c_str());
    };
    const auto seconds = [&](std::int64_t counts) {
        return static_cast<double>(counts) / static_cast<double>(frequency.QuadPart);
    };
    if (startTime) write(u"Start", seconds(begin.counter), u"s");
    if (stopTime) write(u"Stop", seconds(end.counter), u"s");
    if (delta) write(u"Delta", seconds(end.counter - begin.counter) * 1000, u"ms");
}
