/*
 * Tells what kind of printable file a path names, and reads texts line by line as UTF-16. kindOf
 * looks for a metafile first, then for the marks of kinds it refuses, and then reads the beginning
 * through TextFile in search of control characters. TextFile settles the encoding once, from the
 * head of the file, and readLine builds lines out of the units that nextUnit delivers. Files that
 * can't be read or printed end in a std::runtime_error with the path in it.
 */
#include "spooler/printable_files.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>
#include <utility>

#include <QStringDecoder>

#include "kernel/codepages.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

using namespace std::string_view_literals;

// Bounds both the bytes looked at for marks and encoding and, roughly, the characters that kindOf
// tests.
constexpr std::size_t kHeadBytes = 1 << 16;

// The sv suffix keeps the zeros; a plain literal would end at the first one when made into a view.
constexpr std::string_view kMetafileStart = "\x01\0\0\0"sv;

// Tried in order, with `at` counted in bytes from the start of the file. The literal with ELF is
// in two parts because a hex escape would otherwise swallow the E as another digit.
constexpr struct {
    std::size_t at;
    std::string_view mark;
    const char* kind;
} kMarks[] = {
    {0, "%PDF-"sv, "a PDF document"},
    {0, "%!PS"sv, "a PostScript document"},
    {0, "\x1B%-12345X"sv, "a job for a printer, which --raw sends as it is"},
    {0, "\x89PNG"sv, "a PNG picture"},
    {0, "\xFF\xD8\xFF"sv, "a JPEG picture"},
    {0, "GIF87a"sv, "a GIF picture"},
    {0, "GIF89a"sv, "a GIF picture"},
    {0, "II*\0"sv, "a TIFF picture"},
    {0, "MM\0*"sv, "a TIFF picture"},
    {8, "WEBP"sv, "a WebP picture"},
    {0, "PK\x03\x04"sv, "a packed document, as offices write them"},
    {0, "\xD0\xCF\x11\xE0"sv, "an office document"},
    {0, "{\\rtf"sv, "an RTF document"},
    {0, "\x1F\x8B"sv, "a compressed file"},
    {0,
     "\x7F"
     "ELF"sv,
     "a program"},
    {0, "\xD7\xCD\xC6\x9A"sv, "a metafile of the old kind"},
    {0, kMetafileStart, "a damaged metafile"},  // whole ones have a mark behind it
};

// A file shorter than the head ends the read early, so the string is cut to what gcount says
// really came.
std::string headOf(const fs::path& path) {
    std::string head(kHeadBytes, '\0');
    std::ifstream file = openFile(path);
    file.read(head.data(), static_cast<std::streamsize>(head.size()));
    head.resize(static_cast<std::size_t>(file.gcount()));
    return head;
}

bool has(std::string_view head, std::size_t at, std::string_view mark) {
    // The size is tested first, since substr throws when `at` lies beyond the end.
    return head.size() >= at + mark.size() && head.substr(at, mark.size()) == mark;
}

/// Texts hold few characters that aren't written: ends of lines and pages, tabs, the end mark of old
/// systems, and what makes letters bold or coloured on a terminal.
bool isControl(char16_t unit) {
    // A zero counts as a control character too: the view ends before the literal's closing zero,
    // so find doesn't meet it.
    return unit < u' ' && u"\a\b\t\n\v\f\r\x1A\x1B"sv.find(unit) == std::u16string_view::npos;
}

/// Without a mark, most letters of Western languages tell it.
bool looksLikeUtf16(std::string_view head, std::size_t zeros) {
    // `zeros` is the place of the high byte in a pair: 1 for little endian, 0 for big. The zeros
    // must all lie there and fill more than half of the pairs. "Hi" as 48 00 69 00 has 2 zeros,
    // both at odd places, and 2 > 4 / 4, so it passes for little endian.
    std::size_t found = 0;
    for (std::size_t i = zeros; i < head.size(); i += 2) found += head[i] == '\0';
    const std::size_t all = static_cast<std::size_t>(std::ranges::count(head, '\0'));
    return head.size() >= 2 && found == all && found > head.size() / 4;
}

}  // namespace

std::ifstream openFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    // On some systems a folder can be opened like a file and fails only when read, hence the
    // second test.
    if (!file || fs::is_directory(path)) throw std::runtime_error("\"" + path.string() + "\" can't be read");
    return file;
}

FileKind kindOf(const fs::path& path) {
    const std::string head = headOf(path);
    // Has to come before the table, whose last entry matches the start of whole metafiles as well.
    if (has(head, 0, kMetafileStart) && has(head, 40, " EMF")) return FileKind::Metafile;
    const auto refuse = [&](const char* kind) {
        throw std::runtime_error("\"" + path.string() + "\" can't be printed: it is " + kind);
    };
    for (const auto& known : kMarks)
        if (has(head, known.at, known.mark)) refuse(known.kind);
    TextFile text(path);
    std::size_t read = 0;
    // Counts characters, with one for the end of each line, and looks at the limit just between
    // lines, so a long line is still tested whole. An empty file yields no line and passes as a
    // text.
    for (std::u16string line; read < kHeadBytes && text.readLine(line); read += line.size() + 1)
        if (std::ranges::any_of(line, isControl)) refuse("neither a text nor a metafile");
    return FileKind::Text;
}

// The file is opened a second time for the head, so file_ is still at its start and needs only the
// step behind the mark. A byte order mark of 3 or 2 bytes is skipped; encodings guessed from zeros
// have none, so reading starts at 0. Whatever matches nothing stays with Letters::Bytes.
TextFile::TextFile(const fs::path& path) : file_(openFile(path)) {
    const std::string head = headOf(path);
    std::size_t mark = 0;
    if (has(head, 0, "\xEF\xBB\xBF"))
        mark = 3;
    else if (has(head, 0, "\xFF\xFE") || looksLikeUtf16(head, 1))
        letters_ = Letters::Utf16Little, mark = has(head, 0, "\xFF\xFE") ? 2 : 0;
    else if (has(head, 0, "\xFE\xFF") || looksLikeUtf16(head, 0))
        letters_ = Letters::Utf16Big, mark = has(head, 0, "\xFE\xFF") ? 2 : 0;
    file_.seekg(static_cast<std::streamoff>(mark));
}

bool TextFile::readLine(std::u16string& line) {
    line.clear();
    std::string bytes;
    int unit = nextUnit();
    // A return already ended the line before, so a line feed right behind it belongs to that same
    // end. Without this, "a\r\nb" would give an empty line between a and b.
    if (std::exchange(afterReturn_, false) && unit == '\n') unit = nextUnit();
    // Nothing is left, so an end of line at the very end adds no empty line; a last line without
    // one is still delivered.
    if (unit < 0) return false;
    for (; unit >= 0 && unit != '\n' && unit != '\r'; unit = nextUnit())
        if (letters_ == Letters::Bytes)
            bytes += static_cast<char>(unit);
        else
            line += static_cast<char16_t>(unit);
    afterReturn_ = unit == '\r';
    if (letters_ != Letters::Bytes) return true;
    // Each line tells by itself: logs are written by several programs.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    // Naming QString makes the decoding happen here; hasError below tells nothing before that.
    const QString text = utf8(QByteArrayView(bytes));
    // One invalid sequence sends the whole line through the code page, while its neighbours may
    // still be UTF-8.
    line = utf8.hasError() ? fromAnsi(bytes) : text.toStdU16String();
    return true;
}

// Goes to the stream buffer directly, which answers bytes as 0 to 255 and the end below 0. The
// bytes 41 00 give 0x41 in little endian and 0x4100 in big endian. A single byte left over at the
// end of UTF-16 is dropped.
int TextFile::nextUnit() {
    std::streambuf& bytes = *file_.rdbuf();
    const int first = bytes.sbumpc();
    if (letters_ == Letters::Bytes || first < 0) return first;
    const int second = bytes.sbumpc();
    if (second < 0) return second;
    return letters_ == Letters::Utf16Little ? first | second << 8 : first << 8 | second;
}

}  // namespace platform::spooler
