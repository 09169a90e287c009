// Words of resource scripts and of the headers that name their numbers.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace resources {

struct Place {
    std::filesystem::path file;
    int line = 0;
};

/// What is wrong with a script, and where.
class ScriptError : public std::runtime_error {
public:
    ScriptError(const Place& place, const std::string& what)
        : std::runtime_error(place.file.string() + ":" + std::to_string(place.line) + ": " + what) {}
};

enum class TokenKind { Word, Number, Text, Sign, End };

struct Token {
    TokenKind kind = TokenKind::End;
    std::string word;     // of a word or a sign
    std::u16string text;  // of a quoted text
    std::uint32_t number = 0;
    bool wide = false;  // a text marked as 16-bit, a number marked as 32-bit
    Place place;

    bool is(const char* sign) const { return kind == TokenKind::Sign && word == sign; }
};

/// A script with everything it includes, read from front to back.
class Script {
public:
    Script(const std::filesystem::path& file, std::vector<std::filesystem::path> folders);

    const Token& peek(std::size_t ahead = 0) const;
    Token next();
    /// Whether the next token is this keyword; keywords are known in any case.
    bool peekWord(const char* keyword, std::size_t ahead = 0) const;
    bool acceptWord(const char* keyword);
    bool acceptSign(const char* sign);
    void expectSign(const char* sign);
    /// BEGIN or {, END or }.
    void expectBegin();
    bool acceptEnd();

    std::u16string text(const char* what);
    std::uint32_t number(const char* what);
    /// A style: named bits joined by |, added to the usual ones; NOT takes one away.
    std::uint32_t style(std::uint32_t usual);
    /// Whether the next token is a number or a word that stands for one.
    bool peekNumber() const;

    /// The file that a statement names, looked for beside the script that names it.
    std::filesystem::path inputFile();
    const std::set<std::filesystem::path>& inputs() const { return inputs_; }
    [[noreturn]] void fail(const std::string& what) const { throw ScriptError(peek().place, what); }

private:
    using Tokens = std::vector<Token>;

    void include(const std::filesystem::path& file, int depth);
    void directive(const Tokens& tokens, std::size_t& at, int depth);
    void readConstants(const Tokens& tokens);
    void readEnum(const Tokens& tokens, std::size_t& at);
    std::filesystem::path findInclude(const Token& directive, const std::string& name) const;

    const Tokens* meaningOf(const Token& word) const;
    std::uint32_t sum(const Tokens& tokens, std::size_t& at, int depth) const;
    std::uint32_t alternatives(const Tokens& tokens, std::size_t& at, int depth) const;
    std::uint32_t product(const Tokens& tokens, std::size_t& at, int depth) const;
    std::uint32_t operand(const Tokens& tokens, std::size_t& at, int depth) const;

    std::vector<std::filesystem::path> folders_;
    std::set<std::filesystem::path> inputs_;
    std::map<std::string, Tokens, std::less<>> constants_;
    Tokens tokens_;
    std::size_t at_ = 0;
};

/// The words of one file. Line ends after a directive come as the sign "\n".
std::vector<Token> tokensOf(const std::filesystem::path& file);
std::vector<std::uint8_t> bytesOf(const std::filesystem::path& file, const Place& place);

}  // namespace resources
