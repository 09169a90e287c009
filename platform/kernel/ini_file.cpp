#include "kernel/ini_file.h"

#include <windows.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <mutex>

#include "kernel/codepages.h"
#include "kernel/copy_text.h"
#include "kernel/file_attributes.h"
#include "kernel/files.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr std::string_view kUtf16Mark = "\xFF\xFE";
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
constexpr std::u16string_view kLineEnd = u"\r\n";

std::u16string_view trim(std::u16string_view text) {
    constexpr std::u16string_view kBlanks = u" \t\r";
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == std::u16string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

/// The name in "[name]"; a heading without its end counts too.
std::optional<std::u16string_view> headingOf(std::u16string_view line) {
    line = trim(line);
    if (line.substr(0, 1) != u"[") return std::nullopt;
    return trim(line.substr(1, std::min(line.find(u']'), line.size()) - 1));
}

/// The name before "=", empty for a comment or a line that holds no value.
std::u16string_view keyOf(std::u16string_view line) {
    line = trim(line);
    const std::size_t equals = line.find(u'=');
    if (equals == std::u16string_view::npos || line[0] == u';') return {};
    return trim(line.substr(0, equals));
}

std::u16string_view valueOf(std::u16string_view line) {
    const std::u16string_view value = trim(line.substr(line.find(u'=') + 1));
    const bool quoted =
        value.size() >= 2 && value.front() == value.back() && (value[0] == u'"' || value[0] == u'\'');
    return quoted ? value.substr(1, value.size() - 2) : value;
}

}  // namespace

IniFile::IniFile(std::string_view bytes) {
    std::u16string text;
    if (bytes.substr(0, 2) == kUtf16Mark) {
        encoding_ = Encoding::Utf16;
        text.resize(bytes.size() / 2 - 1);
        std::memcpy(text.data(), bytes.data() + 2, text.size() * 2);
    } else if (bytes.substr(0, 3) == kUtf8Mark) {
        encoding_ = Encoding::Utf8;
        text = toUtf16(bytes.substr(3));
    } else {
        text = fromAnsi(bytes);
    }
    for (std::u16string_view rest = text; !rest.empty();) {
        const std::size_t end = std::min(rest.find(u'\n'), rest.size());
        std::u16string_view line = rest.substr(0, end);
        if (!line.empty() && line.back() == u'\r') line.remove_suffix(1);
        lines_.emplace_back(line);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

std::string IniFile::bytes() const {
    std::u16string text;
    for (const std::u16string& line : lines_) text.append(line).append(kLineEnd);
    if (encoding_ == Encoding::Ansi) return toAnsi(text);
    if (encoding_ == Encoding::Utf8) return std::string(kUtf8Mark) + toUtf8(text);
    return std::string(kUtf16Mark).append(reinterpret_cast<const char*>(text.data()), text.size() * 2);
}

IniFile::Range IniFile::find(std::u16string_view section) const {
    const auto heads = [&](const std::u16string& line) {
        const auto name = headingOf(line);
        return name && equalNoCase(*name, trim(section));
    };
    const auto heading = std::find_if(lines_.begin(), lines_.end(), heads);
    if (heading == lines_.end()) return {lines_.size(), lines_.size()};
    const auto end =
        std::find_if(heading + 1, lines_.end(), [](const auto& line) { return headingOf(line).has_value(); });
    return {static_cast<std::size_t>(heading - lines_.begin()),
            static_cast<std::size_t>(end - lines_.begin())};
}

std::size_t IniFile::lineOf(const Range& range, std::u16string_view key) const {
    for (std::size_t line = range.heading + 1; line < range.end; ++line)
        if (const auto name = keyOf(lines_[line]); !name.empty() && equalNoCase(name, trim(key))) return line;
    return range.end;
}

std::vector<std::u16string> IniFile::sections() const {
    std::vector<std::u16string> names;
    for (const std::u16string& line : lines_)
        if (const auto name = headingOf(line)) names.emplace_back(*name);
    return names;
}

std::vector<std::u16string> IniFile::keys(std::u16string_view section) const {
    std::vector<std::u16string> names;
    const Range range = find(section);
    for (std::size_t line = range.heading + 1; line < range.end; ++line)
        if (const auto name = keyOf(lines_[line]); !name.empty()) names.emplace_back(name);
    return names;
}

std::optional<std::u16string> IniFile::value(std::u16string_view section, std::u16string_view key) const {
    const Range range = find(section);
    const std::size_t line = lineOf(range, key);
    if (line == range.end) return std::nullopt;
    return std::u16string(valueOf(lines_[line]));
}

void IniFile::set(std::u16string_view section, std::u16string_view key, std::u16string_view value) {
    // What follows a line's end would be read as entries of their own.
    const auto oneLine = [](std::u16string_view text) { return text.substr(0, text.find_first_of(u"\r\n")); };
    const std::u16string entry = std::u16string(oneLine(trim(key))).append(u"=").append(oneLine(value));
    Range range = find(section);
    if (range.heading == range.end) {
        lines_.push_back(std::u16string(u"[").append(oneLine(trim(section))).append(u"]"));
        lines_.push_back(entry);
        return;
    }
    const std::size_t line = lineOf(range, key);
    if (line != range.end) {
        lines_[line] = entry;
        return;
    }
    while (trim(lines_[range.end - 1]).empty()) --range.end;  // blank lines stay between the sections
    lines_.insert(lines_.begin() + static_cast<std::ptrdiff_t>(range.end), entry);
}

void IniFile::removeKey(std::u16string_view section, std::u16string_view key) {
    const Range range = find(section);
    const std::size_t line = lineOf(range, key);
    if (line != range.end) lines_.erase(lines_.begin() + static_cast<std::ptrdiff_t>(line));
}

void IniFile::removeSection(std::u16string_view section) {
    const Range range = find(section);
    lines_.erase(lines_.begin() + static_cast<std::ptrdiff_t>(range.heading),
                 lines_.begin() + static_cast<std::ptrdiff_t>(range.end));
}

namespace {

/// A bare name lies in the system's folder.
fs::path iniPath(std::u16string_view path) {
    return hostPath(fileNameOf(path) == path ? joinPath(kWindowsFolder, path) : std::u16string(path));
}

IniFile readIni(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return IniFile(std::string(std::istreambuf_iterator<char>(stream), {}));
}

std::u16string joinNames(const std::vector<std::u16string>& names) {
    std::u16string list;
    for (const std::u16string& name : names) list.append(name).push_back(u'\0');
    return list;
}

/// A value, or a list of names, each with its end mark, when the section or the key is left open.
std::u16string readProfile(LPCWSTR section, LPCWSTR key, LPCWSTR fallback, LPCWSTR path) {
    const IniFile file = readIni(iniPath(viewOf(path)));
    if (!section) return joinNames(file.sections());
    if (!key) return joinNames(file.keys(section));
    if (const auto value = file.value(section, key)) return *value;
    const std::u16string_view text = viewOf(fallback);
    return std::u16string(text.substr(0, text.find_last_not_of(u' ') + 1));
}

/// A cut text answers the size less its end mark; a list has two of them.
template <class Character>
DWORD answerProfile(std::basic_string<Character> text, bool list, Character* buffer, DWORD size) {
    if (!buffer || size == 0) return 0;
    const DWORD ends = list ? 2 : 1;
    if (size < ends) return buffer[0] = 0, 0;
    // A list brings the end mark of its last name along.
    const std::size_t length = text.size() - (list && !text.empty() ? 1 : 0);
    const bool fits = length + ends <= size;
    const std::size_t count = fits ? length : size - ends;
    std::copy_n(text.data(), count, buffer);
    std::fill_n(buffer + count, ends, Character(0));
    SetLastError(fits ? ERROR_SUCCESS : ERROR_MORE_DATA);
    return static_cast<DWORD>(fits && list && !text.empty() ? count + 1 : count);
}

}  // namespace
}  // namespace platform

using namespace platform;

DWORD GetPrivateProfileStringW(LPCWSTR section, LPCWSTR key, LPCWSTR fallback, LPWSTR buffer,
                               DWORD characters, LPCWSTR path) {
    return answerProfile(readProfile(section, key, fallback, path), !section || !key, buffer, characters);
}

UINT GetPrivateProfileIntW(LPCWSTR section, LPCWSTR key, INT fallback, LPCWSTR path) {
    const auto value = section && key ? readIni(iniPath(viewOf(path))).value(section, key) : std::nullopt;
    if (!value) return static_cast<UINT>(fallback);
    const bool negative = value->substr(0, 1) == u"-";
    UINT number = 0;
    for (const char16_t digit : value->substr(negative ? 1 : 0)) {
        if (digit < u'0' || digit > u'9') break;
        number = number * 10 + (digit - u'0');
    }
    return negative ? 0 - number : number;
}

BOOL WritePrivateProfileStringW(LPCWSTR section, LPCWSTR key, LPCWSTR value, LPCWSTR path) {
    static std::mutex lock;  // of two changes at once neither gets lost
    std::lock_guard guard(lock);
    if (!section) return TRUE;  // "write what you hold back": nothing ever is
    const fs::path target = iniPath(viewOf(path));
    if (missingPart(target) == ERROR_PATH_NOT_FOUND) return SetLastError(ERROR_PATH_NOT_FOUND), FALSE;
    IniFile file = readIni(target);
    if (!key)
        file.removeSection(section);
    else if (!value)
        file.removeKey(section, key);
    else
        file.set(section, key, value);
    return succeeded(replaceFile(target, file.bytes()));
}
