#include "standins/device/device_file.h"

#include <winbase.h>

#include <algorithm>
#include <charconv>
#include <fstream>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr DWORD kSilence = 5000;  // how long one waits for an answer, in milliseconds

/// In small letters, with one blank between words.
std::string plain(std::string_view text) {
    std::string words;
    for (const char c : text) {
        const bool blank = c == ' ' || c == '\t' || c == '\r';
        if (blank && (words.empty() || words.back() == ' ')) continue;
        words += blank ? ' ' : c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    }
    if (!words.empty() && words.back() == ' ') words.pop_back();
    return words;
}

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r";
    const std::size_t first = text.find_first_not_of(kBlanks);
    return first == text.npos ? std::string_view()
                              : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

std::optional<double> leadingNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() ? std::optional(number) : std::nullopt;
}

}  // namespace

fs::path deviceFile(std::u16string_view printer) {
    std::string name = toUtf8(printer);
    std::ranges::replace_if(
        name, [](char c) { return c == '/' || c == '\\'; }, ',');
    return machineFolder() / "devices" / (name + ".txt");
}

SimulatedDevice::SimulatedDevice(std::u16string_view printer) {
    std::ifstream file(deviceFile(printer));
    if (!file) values_["answers"] = "no";
    std::string section;
    for (std::string line; std::getline(file, line);) {
        const std::string_view text = trimmed(std::string_view(line).substr(0, line.find('#')));
        if (text.size() > 1 && text.front() == '[' && text.back() == ']')
            section = plain(text.substr(1, text.size() - 2)) + ' ';
        else if (const std::size_t equals = text.find('='); equals != text.npos)
            values_[section + plain(text.substr(0, equals))] = trimmed(text.substr(equals + 1));
    }
}

bool SimulatedDevice::answers() const {
    const auto found = values_.find("answers");
    const std::string how = found == values_.end() ? "yes" : plain(found->second);
    if (how == "no") return false;
    const double seconds = leadingNumber(how).value_or(0);
    const bool silent = how == "never" || seconds * 1000 >= kSilence;
    if (const DWORD wait = silent ? kSilence : static_cast<DWORD>(std::max(seconds, 0.0) * 1000)) Sleep(wait);
    return !silent;
}

std::optional<std::u16string> SimulatedDevice::text(std::string_view name) const {
    const auto found = values_.find(plain(name));
    return found == values_.end() ? std::nullopt : std::optional(toUtf16(found->second));
}

std::optional<int> SimulatedDevice::number(std::string_view name) const {
    const auto found = values_.find(plain(name));
    const auto value = found == values_.end() ? std::nullopt : leadingNumber(found->second);
    constexpr double kMost = 2'000'000'000;
    return value ? std::optional(static_cast<int>(std::clamp(*value, -kMost, kMost))) : std::nullopt;
}

std::optional<double> SimulatedDevice::inches(std::string_view name) const {
    constexpr double kInch = 25.4, kMost = 10000;
    const auto found = values_.find(plain(name));
    if (found == values_.end()) return {};
    const std::string text = plain(found->second);
    const double millimetres = text.ends_with("mm") ? 1 : text.ends_with("in") ? kInch : 1000;
    return std::clamp(leadingNumber(text).value_or(0) * millimetres / kInch, 0.0, kMost);
}

bool SimulatedDevice::has(std::string_view name) const {
    const auto found = values_.find(plain(name));
    return found != values_.end() && plain(found->second) == "yes";
}

}  // namespace platform
