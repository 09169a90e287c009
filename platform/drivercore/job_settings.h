// What a DEVMODE means for one printer: the sheet and the chosen options, as the rendering side needs them.
#pragma once

#include <wingdi.h>

#include <map>
#include <optional>
#include <string>

namespace platform::drivercore {

struct JobSettings {
    int dpiX = 600;
    int dpiY = 600;
    SIZE paper{};        // micrometres, as the paper is fed (before turning for landscape)
    RECT unprintable{};  // width of the strip at each edge of that paper that can't be printed, micrometres
    bool landscape = false;
    bool colour = true;
    int scalePercent = 100;
    std::map<std::string, std::string> options;  // feature keyword -> chosen option's, and fixed attributes
};

/// Nothing when there is no such printer. A missing, foreign or damaged DEVMODE means the printer's defaults.
std::optional<JobSettings> jobSettings(std::u16string_view printer, const DEVMODEW* devmode);

}  // namespace platform::drivercore
