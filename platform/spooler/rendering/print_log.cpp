/*
 * Keeps a log for each job, and lets scripts answer escapes or change job attributes. Both live in
 * one shared state behind one lock; logs are written only while keeping is switched on, but
 * scripts work regardless. An escape goes to the script, then to the real side if that gave
 * nothing, and then into the log.
 */
#include "spooler/rendering/print_log.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>

#include "kernel/machine.h"

namespace platform {
namespace {

struct Logs {
    std::mutex lock;
    std::atomic<bool> kept = false;
    std::map<DWORD, PrintLog> jobs;
    EscapeScript script;
    std::function<void(ATTRIBUTE_INFO_3&)> attributes;
};
Logs& logs() {
    static auto* const all = new Logs;  // jobs may end after everything else
    return *all;
}
const bool registered = onReset([] {
    std::lock_guard guard(logs().lock);
    logs().kept = false;
    logs().jobs.clear();
    logs().script = nullptr;
    logs().attributes = nullptr;
});

}  // namespace

std::vector<EscapeCall> PrintLog::escapesOf(int code) const {
    std::vector<EscapeCall> found;
    std::ranges::copy_if(escapes, std::back_inserter(found),
                         [=](const EscapeCall& call) { return call.code == code; });
    return found;
}

void keepPrintLogs() {
    logs().kept = true;
}

bool printLogsKept() {
    return logs().kept;
}

PrintLog printLog(DWORD job) {
    std::lock_guard guard(logs().lock);
    // Copied out under the lock; a job not seen before gets an empty log.
    return logs().jobs[job];
}

void writePrintLog(DWORD job, const std::function<void(PrintLog&)>& write) {
    if (!printLogsKept()) return;
    std::lock_guard guard(logs().lock);
    // Runs under the lock, which isn't recursive, so `write` must not call anything here that
    // locks, such as printLog.
    write(logs().jobs[job]);
}

void scriptEscapes(EscapeScript script) {
    std::lock_guard guard(logs().lock);
    logs().script = std::move(script);
}

void scriptJobAttributes(std::function<void(ATTRIBUTE_INFO_3&)> change) {
    std::lock_guard guard(logs().lock);
    logs().attributes = std::move(change);
}

void changeJobAttributes(ATTRIBUTE_INFO_3& attributes) {
    std::lock_guard guard(logs().lock);
    if (logs().attributes) logs().attributes(attributes);
}

int answerEscape(DWORD job, int code, std::span<const std::byte> in, std::span<std::byte> out,
                 const EscapeAnswer& real) {
    EscapeScript script;
    {
        // The script is copied so that it runs unlocked and may itself read logs or set another
        // script.
        std::lock_guard guard(logs().lock);
        script = logs().script;
    }
    std::optional<int> answer;
    if (script) answer = script(code, in, out);
    // A script's answer of 0 still counts; only nothing leads on to `real`.
    if (!answer) answer = real(code, in, out);
    writePrintLog(job, [&](PrintLog& log) {
        log.escapes.push_back(
            {code, {in.begin(), in.end()}, {out.begin(), out.end()}, *answer, log.sides.size()});
    });
    return *answer;
}

}  // namespace platform
