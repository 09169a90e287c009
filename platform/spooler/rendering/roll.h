// Paper that comes off a roll: how a side lies on it, and where it is cut.
#pragma once

#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

/// Of the roll that drawings come off, in micrometres; nothing for sheets.
std::optional<LONG> widthOfRoll(std::u16string_view printer, const SheetSettings& settings);
/// By a quarter, as a person wants it, or because the longer edge of a drawing fits across the roll. Pages
/// that only lie on it in another way are shown as they are read.
bool comesOutTurned(const SheetSettings& settings);

/// What of a side doesn't fit on the roll, as in SidePlace::cut.
RECT beyondRoll(const SheetSettings& settings, const SidePlace& place);

/// Of a side whose margins ahead and behind are left out, since pages follow each other on the roll.
SheetFormat withoutMarginsBetween(const SheetSettings& settings, SheetFormat side);

bool cutsBlankEnds(const SheetSettings& settings);
/// What there is of them, together with what is cut off already. Margins stay, and so does an empty side.
RECT blankEnds(const SheetSettings& settings, const SheetFormat& side, const std::vector<BYTE>& recorded);

}  // namespace platform::spooler
