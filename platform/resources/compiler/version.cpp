/*
 * Turns a version statement into the nested blocks of a version resource. readVersion first
 * gathers the fixed numbers, then opens the root block around them, and readBlocks adds the named
 * blocks and values inside it. A block's length is known only once its content is written, so each
 * beginBlock needs an endBlock with the start it returned, inner ones first. Script and output are
 * both walked once, front to back.
 */
#include "resources/compiler/version.h"

#include <cstring>

#include <winver.h>

#include "resources/compiler/bytes.h"

namespace resources {
namespace {

constexpr int kDeepest = 8;

/// Length, length of the value, kind and key: the length is put right when the block is complete.
std::size_t beginBlock(Bytes& out, std::u16string_view key, std::size_t valueLength, bool isText) {
    out.align();
    // Taken after aligning, so the padding before a block counts for the block around it and not
    // for itself.
    const std::size_t start = out.size();
    out.u16(0);
    out.u16(static_cast<std::uint32_t>(valueLength));
    out.u16(isText);
    out.text(key);
    out.align();
    return start;
}
void endBlock(Bytes& out, std::size_t start) {
    out.putU16(start, static_cast<std::uint32_t>(out.size() - start));
}

/// VALUE "name", "text" or VALUE "name", number, ...
void readValue(Script& script, Bytes& out) {
    const std::u16string key = script.text("a name");
    script.acceptSign(",");
    if (!script.peekNumber()) {
        std::u16string value = script.text("a value");
        if (!value.empty() && value.back() == u'\0')
            value.pop_back();  // many scripts write the end themselves
        // The length of a text counts characters with the closing zero: 1.0 gives 4. The length of
        // numbers below counts bytes, so two of them also give 4.
        const std::size_t start = beginBlock(out, key, value.size() + 1, true);
        out.text(value);
        endBlock(out, start);
        return;
    }
    Bytes value;
    // Every number takes 16 bits, however it is written.
    do value.u16(script.number("a number"));
    while (script.acceptSign(","));
    const std::size_t start = beginBlock(out, key, value.size(), false);
    out.append(value.data());
    endBlock(out, start);
}

void readBlocks(Script& script, Bytes& out, int depth) {
    if (depth > kDeepest) script.fail("these blocks are nested too deep");
    script.expectBegin();
    while (!script.acceptEnd()) {
        if (script.acceptWord("VALUE")) {
            readValue(script, out);
        } else if (script.acceptWord("BLOCK")) {
            // A block has no value of its own, so its length is 0 and its content follows as inner
            // blocks.
            const std::size_t start = beginBlock(out, script.text("a name"), 0, true);
            readBlocks(script, out, depth + 1);
            endBlock(out, start);
        } else {
            script.fail("expected BLOCK or VALUE");
        }
    }
}

/// Four numbers of 16 bits, most significant first; missing ones are 0.
void readNumbers(Script& script, DWORD& high, DWORD& low) {
    std::uint32_t parts[4] = {};
    int count = 0;
    do parts[count++] = script.number("a version") & 0xFFFF;
    while (count < 4 && script.acceptSign(","));
    // 1, 2, 3, 4 gives 0x00010002 and 0x00030004. After four numbers the loop ends without taking
    // another comma.
    high = parts[0] << 16 | parts[1];
    low = parts[2] << 16 | parts[3];
}

VS_FIXEDFILEINFO readFixed(Script& script) {
    VS_FIXEDFILEINFO fixed{.dwSignature = 0xFEEF04BD, .dwStrucVersion = 0x00010000};
    // The entries refer to members of fixed, so storing through value fills the structure itself.
    const struct {
        const char* keyword;
        DWORD& value;
    } fields[] = {{"FILEFLAGSMASK", fixed.dwFileFlagsMask},
                  {"FILEFLAGS", fixed.dwFileFlags},
                  {"FILEOS", fixed.dwFileOS},
                  {"FILETYPE", fixed.dwFileType},
                  {"FILESUBTYPE", fixed.dwFileSubtype}};
    // Accepts the statements in any order, and a repeated one replaces the earlier. The first
    // other word ends the loop untaken, which leaves BEGIN for readBlocks; what wasn't named stays
    // 0.
    for (bool found = true; found;) {
        found = true;
        if (script.acceptWord("FILEVERSION")) {
            readNumbers(script, fixed.dwFileVersionMS, fixed.dwFileVersionLS);
        } else if (script.acceptWord("PRODUCTVERSION")) {
            readNumbers(script, fixed.dwProductVersionMS, fixed.dwProductVersionLS);
        } else {
            found = false;
            for (const auto& field : fields)
                if (!found && script.acceptWord(field.keyword)) {
                    field.value = script.number("a number");
                    found = true;
                }
        }
    }
    return fixed;
}

}  // namespace

std::vector<std::uint8_t> readVersion(Script& script) {
    const VS_FIXEDFILEINFO fixed = readFixed(script);
    Bytes out;
    const std::size_t start = beginBlock(out, u"VS_VERSION_INFO", sizeof fixed, false);
    std::vector<std::uint8_t> raw(sizeof fixed);
    // The structure's memory is the value as stored, so it is copied whole.
    std::memcpy(raw.data(), &fixed, sizeof fixed);
    out.append(raw);
    readBlocks(script, out, 0);
    endBlock(out, start);
    return out.take();
}

}  // namespace resources
