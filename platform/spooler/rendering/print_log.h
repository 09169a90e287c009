// What was printed: which side got which page, where and under which settings, and what passed between the
// print processor and the rendering side, whose answers somebody else may give.
#pragma once

#include <winsplp.h>

#include <cstddef>
#include <cstring>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "spooler/rendering/finishing.h"

namespace platform {

struct PlayedPage {
    DWORD page = 0;
    RECT document{};
    std::optional<RECT> border;
    std::optional<RECT> clip;
    XFORM world{};
    bool watermarked = false;
    bool turnedRound = false;  // it came out of the printer the other way up
};
struct DrawnText {
    std::u16string text;
    POINT place{};
    LOGFONTW font{};
};
struct PrintedSide {
    int sheet = 0;  // from 1
    bool back = false;
    bool preview = false;
    std::vector<BYTE> devmode;  // in force when the side began
    SIZE paper{};               // micrometres, as it is read
    SIZE dotsPerInch{};
    int copies = 1;                 // that the device makes
    spooler::Finishing finishing;   // staples, holes and folds
    std::vector<PlayedPage> pages;  // in the order in which they were played
    std::vector<DrawnText> texts;   // drawn beside the pages

    const DEVMODEW& settings() const { return *reinterpret_cast<const DEVMODEW*>(devmode.data()); }
};
struct EscapeCall {
    int code = 0;
    std::vector<std::byte> in, out;  // `out` as it was answered
    int answer = 0;
    std::size_t sides = 0;  // begun before it

    /// One of the blocks of common/escape_blocks.h.
    template <class Block>
    Block block() const {
        Block result{};
        const auto& bytes = in.empty() ? out : in;
        std::memcpy(&result, bytes.data(), std::min(bytes.size(), sizeof result));
        return result;
    }
};
struct PrintLog {
    std::vector<PrintedSide> sides;
    std::vector<EscapeCall> escapes;
    int documentsStarted = 0;
    int documentsEnded = 0;
    bool countedPages = false;  // the processor waited for the whole document

    std::vector<EscapeCall> escapesOf(int code) const;
};
/// Logs are kept from now on, until the machine changes; nobody else needs them.
void keepPrintLogs();
/// What is known of a job so far. Questions of an application's context come under job 0 until its document
/// has started.
PrintLog printLog(DWORD job);

/// Answers before the real rendering side does; nothing: let it answer. `out` holds its zeroed block.
using EscapeScript =
    std::function<std::optional<int>(int code, std::span<const std::byte> in, std::span<std::byte> out)>;
void scriptEscapes(EscapeScript script);
/// No escape is answered any more.
inline void silenceEscapes() {
    scriptEscapes([](int, auto, auto) { return 0; });
}

/// Changes what GetJobAttributes answers, as a driver would that places pages or makes copies by itself.
void scriptJobAttributes(std::function<void(ATTRIBUTE_INFO_3&)> change);

// --- for the spooler and the rendering side themselves
void changeJobAttributes(ATTRIBUTE_INFO_3& attributes);
bool printLogsKept();
void writePrintLog(DWORD job, const std::function<void(PrintLog&)>& write);
using EscapeAnswer = std::function<int(int code, std::span<const std::byte> in, std::span<std::byte> out)>;
int answerEscape(DWORD job, int code, std::span<const std::byte> in, std::span<std::byte> out,
                 const EscapeAnswer& real);

}  // namespace platform
