#include "spooler/scripted_answers.h"

#include <cstring>
#include <deque>
#include <mutex>
#include <utility>

#include "kernel/machine.h"

namespace platform {
namespace {

struct CapabilityScript {
    std::deque<int> counts;
    std::deque<int> data;
    int calls = 0;
};
struct Script {
    bool withoutDriver = false;
    std::map<WORD, Capability> capabilities;
    std::map<WORD, CapabilityScript> next;
    ACCESS_MASK refused = 0;
};

std::mutex lock;
std::map<std::u16string, Script> scripts;
const bool registered = onReset([] {
    std::lock_guard guard(lock);
    scripts.clear();
});

}  // namespace

void answerWithoutDriver(const std::u16string& printer, std::map<WORD, Capability> capabilities) {
    std::lock_guard guard(lock);
    Script& script = scripts[printer];
    script.withoutDriver = true;
    script.capabilities = std::move(capabilities);
}

void scriptCapability(const std::u16string& printer, WORD capability, std::vector<int> countAnswers,
                      std::vector<int> dataAnswers) {
    std::lock_guard guard(lock);
    CapabilityScript& next = scripts[printer].next[capability];
    next.counts.assign(countAnswers.begin(), countAnswers.end());
    next.data.assign(dataAnswers.begin(), dataAnswers.end());
}

int capabilityCalls(const std::u16string& printer, WORD capability) {
    std::lock_guard guard(lock);
    return scripts[printer].next[capability].calls;
}

void refuseOpening(const std::u16string& printer, ACCESS_MASK rights) {
    std::lock_guard guard(lock);
    scripts[printer].refused = rights;
}

bool openingRefused(const std::u16string& printer, ACCESS_MASK wanted) {
    std::lock_guard guard(lock);
    const auto script = scripts.find(printer);
    return script != scripts.end() && (script->second.refused & wanted) != 0;
}

bool scriptedCapability(const std::u16string& printer, WORD capability, LPWSTR output, int& answer) {
    std::lock_guard guard(lock);
    const auto found = scripts.find(printer);
    if (found == scripts.end()) return false;
    Script& script = found->second;
    CapabilityScript& next = script.next[capability];
    ++next.calls;
    std::deque<int>& row = output ? next.data : next.counts;
    if (!row.empty()) {
        answer = row.front();
        row.pop_front();
        return true;
    }
    if (!script.withoutDriver) return false;
    const auto known = script.capabilities.find(capability);
    answer = known == script.capabilities.end() ? -1 : known->second.count;
    if (output && answer > 0) std::memcpy(output, known->second.data.data(), known->second.data.size());
    return true;
}

}  // namespace platform
