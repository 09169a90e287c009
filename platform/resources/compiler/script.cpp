// Includes, named numbers and expressions of a script.
#include <strings.h>

#include "kernel/text.h"
#include "resources/compiler/tokens.h"

namespace resources {
namespace {
// In expressions each bracket, leading - or ~ and named number takes a level. So does each
// enumerator without a value, as it is stored as the one before it plus 1.
constexpr int kDeepest = 64;  // of includes, and of numbers defined by others
}

// Reads everything at once, so the parsing methods only walk tokens_. The End token is there even
// for an empty script, and peek relies on it; it takes the place of the last token so that errors
// at the end point to a real line.
Script::Script(const std::filesystem::path& file, std::vector<std::filesystem::path> folders)
    : folders_(std::move(folders)) {
    include(file, 0);
    tokens_.push_back(
        {.kind = TokenKind::End, .place = tokens_.empty() ? Place{file, 1} : tokens_.back().place});
}

void Script::include(const std::filesystem::path& file, int depth) {
    if (depth > kDeepest) throw ScriptError({file, 1}, "this file includes itself");
    // Entered before reading, so a header that leads back to itself stops at its second visit.
    // Other scripts are read again each time, since their statements count wherever they are
    // included; only the depth ends a circle of them.
    const bool known = !inputs_.insert(file).second;
    const std::string kind = file.extension().string();
    const bool header = kind == ".h" || kind == ".hpp";
    if (known && header) return;
    const Tokens tokens = tokensOf(file);
    for (std::size_t at = 0; at < tokens.size();) {
        if (tokens[at].is("#"))
            directive(tokens, ++at, depth);
        else if (header)
            ++at;
        else
            tokens_.push_back(tokens[at++]);
    }
    // Only scripts add to tokens_; a header leaves nothing but its constants. These come after its
    // directives, so a constexpr or enumerator replaces a #define of the same name.
    if (header) readConstants(tokens);
}

// Expects at just behind the #, and leaves it behind the line end. The lexer closes each directive
// with that sign, so there is a token to read even after a lone #. The name stays in rest as the
// first token, hence a #define needs more than two to have a value.
void Script::directive(const Tokens& tokens, std::size_t& at, int depth) {
    const Token name = tokens[at];
    Tokens rest;
    while (at < tokens.size() && !tokens[at].is("\n")) rest.push_back(tokens[at++]);
    ++at;
    if (name.word == "define" && rest.size() > 2) {
        constants_[rest[1].word] = Tokens(rest.begin() + 2, rest.end());
    } else if (name.word == "include" && rest.size() > 1) {
        std::string file = platform::toUtf8(rest[1].text);
        // A name in angle brackets arrives in pieces: winver, . and h are joined again, and the
        // closing > is left out. For a quoted name the loop doesn't run.
        for (std::size_t part = 2; rest[1].is("<") && part + 1 < rest.size(); ++part) file += rest[part].word;
        const std::filesystem::path found = findInclude(name, file);
        if (!found.empty()) include(found, depth + 1);
    }
}

std::filesystem::path Script::findInclude(const Token& directive, const std::string& name) const {
    const std::filesystem::path& from = directive.place.file;
    if (std::filesystem::exists(from.parent_path() / name)) return from.parent_path() / name;
    for (const auto& folder : folders_)
        if (std::filesystem::exists(folder / name)) return folder / name;
    // Headers also include the language's own, which name no numbers of ours.
    if (from.extension() == ".h") return {};
    throw ScriptError(directive.place, "no file " + name + " to include");
}

/// Numbers of a header: constexpr values and enumerators, beside its #defines.
void Script::readConstants(const Tokens& tokens) {
    for (std::size_t at = 0; at < tokens.size(); ++at) {
        if (tokens[at].word == "enum") readEnum(tokens, at);
        if (tokens[at].word != "constexpr") continue;
        std::size_t name = at;
        // The last word before the = is the name, so types and qualifiers need no parsing. An
        // opening bracket means a function, which is passed over.
        while (++at < tokens.size() && !tokens[at].is("=") && !tokens[at].is("(") && !tokens[at].is(";"))
            if (tokens[at].kind == TokenKind::Word) name = at;
        if (at >= tokens.size() || !tokens[at].is("=")) continue;
        // Kept as tokens and worked out only on use, so a header may hold values that no
        // expression here could read, and may name constants defined later.
        Tokens value;
        while (++at < tokens.size() && !tokens[at].is(";")) value.push_back(tokens[at]);
        constants_[tokens[name].word] = std::move(value);
    }
}

// Leaves at on the closing brace, or on the ; or ) that shows there is no list. An enumerator
// without a value gets tokens instead of a number: in A = 5, B, C the meaning of B is A + 1 and
// that of C is B + 1, which operand works out as 7.
void Script::readEnum(const Tokens& tokens, std::size_t& at) {
    while (++at < tokens.size() && !tokens[at].is("{"))
        if (tokens[at].is(";") || tokens[at].is(")")) return;
    Token previous;
    for (++at; at < tokens.size() && !tokens[at].is("}"); ++at) {
        const Token name = tokens[at];
        Tokens value;
        if (++at < tokens.size() && tokens[at].is("="))
            while (++at < tokens.size() && !tokens[at].is(",") && !tokens[at].is("}"))
                value.push_back(tokens[at]);
        if (value.empty()) {
            if (!previous.word.empty())
                value = {previous, {.kind = TokenKind::Sign, .word = "+", .place = name.place}};
            value.push_back(
                {.kind = TokenKind::Number, .number = previous.word.empty() ? 0u : 1u, .place = name.place});
        }
        constants_[name.word] = std::move(value);
        previous = name;
        // Without this the loop's own step would pass the brace and read on behind the enum.
        if (at >= tokens.size() || tokens[at].is("}")) break;
    }
}

const Token& Script::peek(std::size_t ahead) const {
    // Looking beyond the last token gives End again, so callers may peek any distance ahead.
    return tokens_[std::min(at_ + ahead, tokens_.size() - 1)];
}

Token Script::next() {
    const Token token = peek();
    if (at_ + 1 < tokens_.size()) ++at_;
    return token;
}

bool Script::peekWord(const char* keyword, std::size_t ahead) const {
    return peek(ahead).kind == TokenKind::Word && strcasecmp(peek(ahead).word.c_str(), keyword) == 0;
}

bool Script::acceptWord(const char* keyword) {
    if (!peekWord(keyword)) return false;
    next();
    return true;
}

bool Script::acceptSign(const char* sign) {
    if (!peek().is(sign)) return false;
    next();
    return true;
}

void Script::expectSign(const char* sign) {
    if (!acceptSign(sign)) fail(std::string("expected ") + sign);
}

void Script::expectBegin() {
    if (!acceptWord("BEGIN") && !acceptSign("{")) fail("expected BEGIN");
}

bool Script::acceptEnd() {
    // Callers loop until this returns true, so a missing END has to throw here or they would never
    // stop.
    if (peek().kind == TokenKind::End) fail("this BEGIN has no END");
    return acceptWord("END") || acceptSign("}");
}

const Script::Tokens* Script::meaningOf(const Token& word) const {
    const auto found = constants_.find(word.word);
    return word.kind != TokenKind::Word || found == constants_.end() ? nullptr : &found->second;
}

std::u16string Script::text(const char* what) {
    const Tokens* meaning = meaningOf(peek());
    // A word defined as exactly one text may stand for it. This looks one step deep, and next()
    // then passes the word itself, not its meaning.
    const Token token = meaning && meaning->size() == 1 ? meaning->front() : peek();
    if (token.kind != TokenKind::Text) fail(std::string("expected ") + what + " in quotes");
    next();
    return token.text;
}

bool Script::peekNumber() const {
    const Token& token = peek();
    const Tokens* meaning = meaningOf(token);
    // A word defined as a text is no number, which lets a caller choose between text() and
    // number() before taking anything.
    return token.kind == TokenKind::Number || token.is("-") || token.is("(") || token.is("~") ||
           (meaning && !meaning->empty() && meaning->front().kind != TokenKind::Text);
}

std::uint32_t Script::number(const char* what) {
    if (!peekNumber()) {
        if (peek().kind == TokenKind::Word) fail("no number is named " + peek().word);
        fail(std::string("expected ") + what);
    }
    return alternatives(tokens_, at_, 0);
}

std::uint32_t Script::style(std::uint32_t usual) {
    do {
        const bool without = acceptWord("NOT");
        if (!peekNumber()) number("a style");
        // Takes a sum and not alternatives, so that each | comes back to this loop and may be
        // followed by its own NOT. With usual 0x50000000, NOT 0x10000000 | 1 gives first
        // 0x40000000, then 0x40000001.
        const std::uint32_t bits = sum(tokens_, at_, 0);
        usual = without ? usual & ~bits : usual | bits;
    } while (acceptSign("|"));
    return usual;
}

// The loosest level: it calls sum, which calls product, which calls operand, so 1 | 2 + 4 * 2 is 1
// | 10, or 11. Each level leaves at on the first token it can't use, and the caller judges that
// token.
std::uint32_t Script::alternatives(const Tokens& tokens, std::size_t& at, int depth) const {
    std::uint32_t value = sum(tokens, at, depth);
    while (at < tokens.size() && tokens[at].is("|")) value |= sum(tokens, ++at, depth);
    return value;
}

std::uint32_t Script::sum(const Tokens& tokens, std::size_t& at, int depth) const {
    std::uint32_t value = product(tokens, at, depth);
    while (at < tokens.size() && (tokens[at].is("+") || tokens[at].is("-"))) {
        const bool add = tokens[at].is("+");
        const std::uint32_t other = product(tokens, ++at, depth);
        value = add ? value + other : value - other;
    }
    return value;
}

std::uint32_t Script::product(const Tokens& tokens, std::size_t& at, int depth) const {
    std::uint32_t value = operand(tokens, at, depth);
    while (at < tokens.size() && (tokens[at].is("*") || tokens[at].is("<<") || tokens[at].is("&"))) {
        const std::string sign = tokens[at].word;
        const std::uint32_t other = operand(tokens, ++at, depth);
        // C++ leaves a shift by 32 or more undefined, so it is given as 0 here.
        value = sign == "*" ? value * other : sign == "&" ? value & other : other < 32 ? value << other : 0;
    }
    return value;
}

std::uint32_t Script::operand(const Tokens& tokens, std::size_t& at, int depth) const {
    // A definition may end after a sign, and then no token is left to blame; fail reports the
    // script's current place.
    if (at >= tokens.size()) fail("a number is missing");
    const Token& token = tokens[at++];
    if (depth > kDeepest) throw ScriptError(token.place, "this number is defined by itself");
    if (token.kind == TokenKind::Number) return token.number;
    // Numbers are unsigned and wrap, so -1 is 0xFFFFFFFF.
    if (token.is("-")) return 0 - operand(tokens, at, depth + 1);
    if (token.is("~")) return ~operand(tokens, at, depth + 1);
    if (token.is("(")) {
        const std::uint32_t value = alternatives(tokens, at, depth + 1);
        if (at >= tokens.size() || !tokens[at++].is(")")) throw ScriptError(token.place, "expected )");
        return value;
    }
    if (const Tokens* meaning = meaningOf(token)) {
        std::size_t inner = 0;
        const std::uint32_t value = alternatives(*meaning, inner, depth + 1);
        // The whole meaning must be used up, so a word defined as 1 2 is refused. It counts as one
        // value: with A defined as 1 + 2, A * 2 is 6.
        if (inner == meaning->size()) return value;
        throw ScriptError(token.place, token.word + " stands for no plain number");
    }
    throw ScriptError(token.place, token.kind == TokenKind::Word ? "no number is named " + token.word
                                                                 : "expected a number");
}

std::filesystem::path Script::inputFile() {
    // Taken before text() moves on. It names the script that holds the statement, which may be an
    // included one, and the path starts from that folder.
    const Place place = peek().place;
    std::string name = platform::toUtf8(text("a file name"));
    for (char& c : name)
        if (c == '\\') c = '/';
    const std::filesystem::path file = place.file.parent_path() / name;
    inputs_.insert(file);
    return file;
}

}  // namespace resources
