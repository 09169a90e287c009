/*
 * Splits a script or header into tokens, each with its file and line. tokensOf loads the bytes,
 * brings them to UTF-8 and hands them to a Lexer, which takes turns between skipping blanks and
 * reading one token. Line ends matter only within a directive: a # sets a flag, and the next line
 * end that isn't continued becomes a token and clears it. Numbers and characters that can't be
 * read as such in a header stay tokens, so that they matter only when used.
 */
#include "resources/compiler/tokens.h"

#include <cctype>
#include <fstream>
#include <iterator>

#include "kernel/text.h"

namespace resources {
namespace {

std::string fileText(const std::filesystem::path& file, const Place& place) {
    const std::vector<std::uint8_t> bytes = bytesOf(file, place);
    // A byte order mark decides the encoding: FF FE means UTF-16, low byte first, and a single
    // byte left over at the end is dropped. Anything else is passed on as it is, without the UTF-8
    // mark.
    if (bytes.size() >= 2 && bytes[0] == 0xFF && bytes[1] == 0xFE) {
        std::u16string wide;
        for (std::size_t at = 2; at + 1 < bytes.size(); at += 2)
            wide += static_cast<char16_t>(bytes[at] | (bytes[at + 1] << 8));
        return platform::toUtf8(wide);
    }
    const bool marked = bytes.size() >= 3 && bytes[0] == 0xEF && bytes[1] == 0xBB && bytes[2] == 0xBF;
    return std::string(bytes.begin() + (marked ? 3 : 0), bytes.end());
}

class Lexer {
public:
    Lexer(std::string text, const std::filesystem::path& file) : text_(std::move(text)) {
        place_ = {file, 1};
    }

    std::vector<Token> all() {
        for (skipBlanks(); at_ < text_.size(); skipBlanks()) tokens_.push_back(one());
        // The last line of a file may have no line end, yet directive parsing needs the closing
        // sign.
        if (directive_) endLine();
        // Moves the list out, so a Lexer serves for one call.
        return std::move(tokens_);
    }

private:
    char at(std::size_t ahead = 0) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : '\0'; }

    void endLine() {
        tokens_.push_back({.kind = TokenKind::Sign, .word = "\n", .place = place_});
        directive_ = false;
    }

    void skipComment() {
        const std::size_t end = text_.find("*/", at_ + 2);
        if (end == std::string::npos) throw ScriptError(place_, "this comment has no end");
        for (; at_ < end + 2; ++at_) place_.line += text_[at_] == '\n';
    }

    void skipBlanks() {
        while (at_ < text_.size()) {
            // A continued line is stepped over whole, so its line end never reaches the branch
            // below and a #define goes on.
            if (at() == '\\' && (at(1) == '\n' || (at(1) == '\r' && at(2) == '\n'))) {
                at_ += at(1) == '\n' ? 2 : 3;
                ++place_.line;
            } else if (at() == '\n') {
                // Comes before the line is counted, so the sign carries the directive's own line.
                if (directive_) endLine();
                ++place_.line;
                ++at_;
            } else if (std::isspace(static_cast<unsigned char>(at()))) {
                ++at_;
            } else if (at() == '/' && at(1) == '/') {
                // Stops at the line end and leaves it for the next turn, which may have to close a
                // directive. On the last line find gives npos, hence the limit.
                at_ = std::min(text_.find('\n', at_), text_.size());
            } else if (at() == '/' && at(1) == '*') {
                skipComment();
            } else {
                return;
            }
        }
    }

    Token one() {
        const char first = at();
        if (std::isdigit(static_cast<unsigned char>(first))) return number();
        if (first == '"') return text();
        // A character in single quotes is its code: 'A' becomes the number 65. The position moves
        // first, so the character then lies two back.
        if (first == '\'' && at(1) != '\0' && at(2) == '\'') {
            at_ += 3;
            return {.kind = TokenKind::Number,
                    .number = static_cast<unsigned char>(text_[at_ - 2]),
                    .place = place_};
        }
        if (std::isalpha(static_cast<unsigned char>(first)) || first == '_') return word();
        if (first == '#') directive_ = true;
        std::string sign(1, first);
        if ((first == '<' || first == '>') && at(1) == first) sign += first;
        at_ += sign.size();
        return {.kind = TokenKind::Sign, .word = sign, .place = place_};
    }

    Token word() {
        const std::size_t begin = at_;
        while (std::isalnum(static_cast<unsigned char>(at())) || at() == '_') ++at_;
        Token token{.kind = TokenKind::Word, .word = text_.substr(begin, at_ - begin), .place = place_};
        // Only a prefix directly before the quote marks a wide text; L with a blank behind it
        // stays a word.
        if (at() != '"' || (token.word != "L" && token.word != "u")) return token;
        Token quoted = text();
        quoted.wide = true;
        return quoted;
    }

    Token number() {
        const Place place = place_;
        std::string digits;
        // Takes letters and dots too, so that 0x1F, 10UL or 1.5f stays one token.
        for (; std::isalnum(static_cast<unsigned char>(at())) || at() == '\'' || at() == '.'; ++at_)
            if (at() != '\'') digits += at();
        bool isLong = false;
        // None of these letters is a hexadecimal digit, so only a suffix is cut: 10UL becomes 10
        // and counts as long.
        while (!digits.empty() && std::string_view("uUlL").find(digits.back()) != std::string_view::npos) {
            isLong |= digits.back() == 'l' || digits.back() == 'L';
            digits.pop_back();
        }
        const bool binary = digits.starts_with("0b");
        char* end = nullptr;
        // Base 0 lets the prefix decide: 0x10 is 16 and 010 is 8. Binary is handled apart, its
        // prefix skipped.
        const unsigned long long value =
            std::strtoull(digits.c_str() + (binary ? 2 : 0), &end, binary ? 2 : 0);
        // Headers may hold other numbers, which no script can use.
        if (*end != '\0' || value > 0xFFFFFFFFu)
            return {.kind = TokenKind::Word, .word = digits, .place = place};
        return {.kind = TokenKind::Number,
                .number = static_cast<std::uint32_t>(value),
                .wide = isLong,
                .place = place};
    }

    /// The number after a backslash, of at most so many digits.
    char16_t code(int base, int longest) {
        char16_t value = 0;
        for (int digit = 0; digit < longest; ++digit, ++at_) {
            const char c = at();
            const int found = std::isdigit(static_cast<unsigned char>(c))    ? c - '0'
                              : std::isxdigit(static_cast<unsigned char>(c)) ? std::tolower(c) - 'a' + 10
                                                                             : 99;
            if (found >= base) break;
            // Can't overflow: callers allow three octal or four hexadecimal digits. For \101 the
            // steps are 1, 8 and 65.
            value = static_cast<char16_t>(value * base + found);
        }
        return value;
    }

    char16_t escaped() {
        const char mark = at();
        // The mark is itself the first digit, so it must not be passed before code reads it.
        if (mark >= '0' && mark <= '7') return code(8, 3);
        ++at_;
        switch (mark) {
            case 'n':
                return u'\n';
            case 'r':
                return u'\r';
            case 't':
                return u'\t';
            case 'a':
                return u'\b';  // as menus use it
            case 'x':
                return code(16, 4);
            case '\\':
            case '"':
                return static_cast<char16_t>(mark);
            default:
                throw ScriptError(place_, std::string("no character is written \\") + mark);
        }
    }

    Token text() {
        Token token{.kind = TokenKind::Text, .place = place_};
        std::string plain;
        // Plain bytes are gathered and converted together, since a character may take several
        // bytes in UTF-8. Escapes are finished 16-bit units, so what came before must be flushed
        // first to keep the order.
        const auto flush = [&] {
            token.text += platform::toUtf16(plain);
            plain.clear();
        };
        for (++at_;;) {
            if (at_ >= text_.size() || at() == '\n')
                throw ScriptError(token.place, "this text has no closing quote");
            const char c = text_[at_++];
            // A doubled quote stands for one quote within the text; a single one ends it.
            if (c == '"' && at() != '"') break;
            if (c == '"') ++at_;
            if (c == '\\') {
                flush();
                token.text += escaped();
            } else {
                plain += c;
            }
        }
        flush();
        return token;
    }

    std::string text_;
    std::size_t at_ = 0;
    Place place_;
    bool directive_ = false;
    std::vector<Token> tokens_;
};

}  // namespace

std::vector<std::uint8_t> bytesOf(const std::filesystem::path& file, const Place& place) {
    std::ifstream in(file, std::ios::binary);
    // On some systems a folder opens as a stream without an error, so it is tested apart.
    if (!in || std::filesystem::is_directory(file)) throw ScriptError(place, "can't read " + file.string());
    return {std::istreambuf_iterator<char>(in), {}};
}

std::vector<Token> tokensOf(const std::filesystem::path& file) {
    return Lexer(fileText(file, {file, 0}), file).all();
}

}  // namespace resources
