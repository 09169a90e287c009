/*
 * Keeps a log of what each print job did and lets a test take over escape answers and job
 * attributes. Both live in one shared store that a machine reset empties. Logs are written only
 * after keepPrintLogs, so a test calls it before it prints. answerEscape asks the test's script
 * first, falls back to the real answer and logs the call with its result. textsIn stands apart
 * from the store and reads the drawn texts out of a metafile.
 */
#include "testing/rendering.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>

#include "draw/metafile.h"
#include "kernel/machine.h"

namespace platform {
namespace {

struct Logs {
    std::mutex lock;
    // Atomic, so that writePrintLog can turn away without taking the lock when no test wants logs.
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
    // A job nobody wrote about gets an empty log here.
    return logs().jobs[job];
}

void writePrintLog(DWORD job, const std::function<void(PrintLog&)>& write) {
    if (!printLogsKept()) return;
    std::lock_guard guard(logs().lock);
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
    // Runs under the lock, so the change must not call anything here that takes it again.
    if (logs().attributes) logs().attributes(attributes);
}

int answerEscape(DWORD job, int code, std::span<const std::byte> in, std::span<std::byte> out,
                 const EscapeAnswer& real) {
    EscapeScript script;
    {
        // The script is copied out and runs unlocked, so it may itself read or write logs.
        std::lock_guard guard(logs().lock);
        script = logs().script;
    }
    std::optional<int> answer;
    if (script) answer = script(code, in, out);
    if (!answer) answer = real(code, in, out);
    writePrintLog(job, [&](PrintLog& log) {
        // Copied after the answer, so out holds what was written to it. The last value is the
        // number of sides logged so far, which places the call among them.
        log.escapes.push_back(
            {code, {in.begin(), in.end()}, {out.begin(), out.end()}, *answer, log.sides.size()});
    });
    return *answer;
}

std::vector<DrawnText> textsIn(std::span<const BYTE> data) {
    using draw::Emr;
    std::vector<DrawnText> texts;
    std::map<DWORD, LOGFONTW> fonts;
    LOGFONTW font{};
    const auto header = draw::readMetafileHeader(data);
    // Without a valid header the walk starts at the end of the data and finds nothing.
    for (std::size_t at = header ? header->nSize : data.size(); at + draw::kBody <= data.size();) {
        // A first view reads type and size from the record's head; the second is cut to exactly
        // that size.
        const draw::Record head({}, data.subspan(at));
        const draw::Record record(head.at<Emr>(0), data.subspan(at, head.at<DWORD>(4)));
        if (record.type() == Emr::CreateFont)
            fonts[record.at<DWORD>(draw::kBody)] = record.at<LOGFONTW>(draw::kBody + 4);
        if (record.type() == Emr::SelectObject)
            if (const auto chosen = fonts.find(record.at<DWORD>(draw::kBody)); chosen != fonts.end())
                font = chosen->second;
        if (record.type() == Emr::ExtTextOutW) {
            // 8 bytes of head, 16 of box, 4 of mode and 8 of scale make 36. The reference point
            // lies there, the character count at 44 and the text's offset at 48.
            constexpr std::size_t kText = 36;  // behind the box, the mode and the scale
            const auto characters =
                record.list<WCHAR>(record.at<DWORD>(kText + 12), record.at<DWORD>(kText + 8));
            texts.push_back({{characters.begin(), characters.end()}, record.at<POINT>(kText), font});
        }
        at += record.size();
    }
    return texts;
}

}  // namespace platform
