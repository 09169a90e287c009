/*
 * Turns the text of a printer description into a tree of entries by recursive descent, in one pass
 * without going back. A list of entries is read until its block or the text ends; an entry reads
 * its keyword and values and, at a '{', asks for another list one level deeper. The steps share
 * the read position and the line number. The first mistake throws an error with file and line, so
 * no partial tree is returned.
 */
#include "drivercore/description_syntax.h"

namespace platform::drivercore {
namespace {

// A list at depth 8 may still hold entries, but none with a block. This bounds the recursion.
constexpr int kDeepestBlock = 8;

bool isBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

/// Brackets and commas only make lists easier to read: values are separated by them as by blanks.
bool isSeparator(char c) {
    return isBlank(c) || c == ',' || c == '(' || c == ')';
}

class Parser {
public:
    Parser(std::string_view text, const std::string& file)
        : text_(text), file_(std::make_shared<const std::string>(file)) {}

    std::vector<Entry> entries(int depth) {
        std::vector<Entry> all;
        for (skip(); !atEnd() && peek() != '}'; skip()) all.push_back(entry(depth));
        if (atEnd() && depth > 0) fail("a block isn't closed");
        if (!atEnd() && depth == 0) fail("'}' without a block");
        return all;
    }

private:
    Entry entry(int depth) {
        if (peek() != '*') fail("a line must begin with '*'");
        Entry entry{.place = here()};
        ++position_;
        while (!atEnd() && peek() != ':') {
            if (isBlank(peek()) || peek() == '{' || peek() == '}') fail("':' expected after the keyword");
            entry.keyword += text_[position_++];
        }
        if (atEnd() || entry.keyword.empty()) fail("a keyword and ':' expected");
        ++position_;
        // Neither a separator nor a character that ends the entry gets to value(), so it consumes
        // something and the loop advances.
        for (skip(); !atEnd() && peek() != '*' && peek() != '{' && peek() != '}'; skip())
            entry.values.push_back(value());
        if (!atEnd() && peek() == '{') {
            if (depth >= kDeepestBlock) fail("blocks are nested too deeply");
            ++position_;
            entry.hasBlock = true;
            entry.block = entries(depth + 1);
            // A nested list that returns without failing has stopped at its '}', which is passed
            // here.
            ++position_;
        }
        return entry;
    }

    Value value() {
        Value value;
        if (peek() != '"') {
            // A quote ends a bare word too: ab"c d" gives two values, ab and then c d as quoted.
            while (!atEnd() && !isSeparator(peek()) && peek() != '{' && peek() != '}' && peek() != '"')
                value.text += text_[position_++];
            return value;
        }
        value.quoted = true;
        for (++position_; !atEnd() && peek() != '"'; ++position_) {
            if (peek() == '\n') fail("a text isn't closed");
            value.text += peek();
        }
        if (atEnd()) fail("a text isn't closed");
        ++position_;
        return value;
    }

    void skip() {
        while (!atEnd()) {
            // The line break stays for the next branch, the one place where lines are counted.
            if (text_.substr(position_, 2) == "*%") {
                while (!atEnd() && peek() != '\n') ++position_;
            } else if (isSeparator(peek())) {
                line_ += peek() == '\n';
                ++position_;
            } else {
                return;
            }
        }
    }

    bool atEnd() const { return position_ >= text_.size(); }
    char peek() const { return text_[position_]; }
    Place here() const { return {file_, line_}; }
    [[noreturn]] void fail(const std::string& problem) const { throw DescriptionError(here(), problem); }

    std::string_view text_;
    std::shared_ptr<const std::string> file_;
    std::size_t position_ = 0;
    int line_ = 1;
};

}  // namespace

std::vector<Entry> parseEntries(std::string_view text, const std::string& file) {
    return Parser(text, file).entries(0);
}

}  // namespace platform::drivercore
