// The device behind a printer. There is none here, so a small file says what is installed, loaded, low or
// wrong, and how the device answers; a person may edit it (docs/printer-descriptions.md). Whoever stands in
// for something that talks to devices reads it here, anew for each question.
#pragma once

#include <chrono>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

/// Where the device of a printer is described; the file is missing when nothing is connected.
std::filesystem::path deviceFile(std::u16string_view printer);

class SimulatedDevice {
public:
    explicit SimulatedDevice(std::u16string_view printer);

    /// Takes the time that the device needs. False: no answer came, after the wait that a silent one costs.
    bool answers() const;

    /// A value by its name, in any case; one of a section has the section's name in front: "tray 2 paper".
    std::optional<std::u16string> text(std::string_view name) const;
    /// The number with which the value begins: 256 of "256 MB".
    std::optional<int> number(std::string_view name) const;
    /// A length, written as "36 in", "914 mm" or "45 m".
    std::optional<double> inches(std::string_view name) const;
    /// Whether the value is "yes".
    bool has(std::string_view name) const;

private:
    std::map<std::string, std::string, std::less<>> values_;
};

}  // namespace platform
