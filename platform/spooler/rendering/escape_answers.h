// What the rendering side answers to the maker's libraries, made from the settings in force.
#pragma once

#include <span>

#include "common/escape_blocks.h"
#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

DriverJobSettings driverJobSettings(const SheetSettings& settings);
PageSettingsAnswer pageSettings(const SheetSettings& settings);
PrintableAreaAnswer printableArea(const SheetFormat& format);
JobRecord jobRecord(const SheetSettings& settings);

/// Writes the answer to one of the questions above; 0 for any other code or too little room.
int answerQuestion(const SheetSettings& settings, int code, std::span<const std::byte> in,
                   std::span<std::byte> out);

}  // namespace platform::spooler
