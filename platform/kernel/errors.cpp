// The last error of each thread, and texts for a debugger.
#include <windows.h>

#include <mutex>

#include "kernel/codepages.h"
#include "kernel/errors.h"
#include "kernel/machine.h"
#include "kernel/text.h"

using namespace platform;

namespace {

thread_local DWORD lastError = 0;

constexpr std::size_t kMostTexts = 10'000;
struct DebugOutput {
    std::mutex lock;
    std::vector<std::u16string> texts;
};
DebugOutput& output() {
    static auto* const one = new DebugOutput;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(output().lock);
    output().texts.clear();
});

}  // namespace

DWORD GetLastError() {
    return lastError;
}
void SetLastError(DWORD error) {
    lastError = error;
}

void OutputDebugStringW(LPCWSTR text) {
    std::lock_guard guard(output().lock);
    if (output().texts.size() < kMostTexts) output().texts.emplace_back(viewOf(text));
}

void OutputDebugStringA(LPCSTR text) {
    OutputDebugStringW(fromAnsi(text ? text : "").c_str());
}

std::vector<std::u16string> platform::debugTexts() {
    std::lock_guard guard(output().lock);
    return output().texts;
}
