#include "form_feed_scanner.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr BYTE kFormFeed = 12;
constexpr BYTE kEscape = 27;

// The bytes after the escape character, by what follows them. All others stand alone.
constexpr std::string_view kDataUpToNul = "BD";
constexpr std::string_view kOneByte = "-35ACIJNPQSUW_";
constexpr std::string_view kTwoBytes = "Xde";
constexpr std::string_view kCountedData = "KLYZ\\";
constexpr std::string_view kEjects = "oE";
constexpr std::string_view kCountedDataAfterBracket = "@CFIST\\g";

bool isIn(std::string_view commands, BYTE byte) {
    return commands.find(static_cast<char>(byte)) != commands.npos;
}

}  // namespace

void FormFeedScanner::Scan(std::span<const char> bytes) {
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        const BYTE byte = static_cast<BYTE>(bytes[i]);
        switch (state) {
            case State::Text:
                scanText(byte);
                break;
            case State::Escape:
                scanCommand(byte);
                break;
            case State::Bracket:
                state = isIn(kCountedDataAfterBracket, byte) ? State::CountLow : State::Text;
                break;
            case State::ToNul:
                if (byte == 0) state = State::Text;
                break;
            case State::CountLow:
                left = byte;
                state = State::CountHigh;
                break;
            case State::CountHigh:
                skip(left + byte * 256u);
                break;
            case State::Skip: {
                const std::size_t skipped = std::min<std::size_t>(left, bytes.size() - i);
                i += skipped - 1;
                skip(left - static_cast<unsigned>(skipped));
                break;
            }
        }
    }
}

void FormFeedScanner::scanText(BYTE byte) {
    if (byte >= ' ') tail = Tail::Text;
    if (byte == kFormFeed) tail = Tail::FormFeed;
    if (byte == kEscape) state = State::Escape;
}

void FormFeedScanner::scanCommand(BYTE byte) {
    state = State::Text;
    if (byte == '[') state = State::Bracket;
    if (isIn(kDataUpToNul, byte)) state = State::ToNul;
    if (isIn(kCountedData, byte)) state = State::CountLow;
    if (isIn(kOneByte, byte)) skip(1);
    if (isIn(kTwoBytes, byte)) skip(2);
    if (isIn(kEjects, byte)) tail = Tail::Ejected;
}

void FormFeedScanner::skip(unsigned bytes) {
    left = bytes;
    state = bytes > 0 ? State::Skip : State::Text;
}

bool FormFeedScanner::NeedsFormFeed() const {
    return wanted == FormFeed::Appended      ? tail != Tail::Ejected
           : wanted == FormFeed::WhenMissing ? tail == Tail::Text
                                             : false;
}
