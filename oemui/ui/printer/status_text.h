// What the printer's monitor leaves of the printer's last answer about itself: "MFG:...;VSTATUS:...;", in
// 8-bit text.
#pragma once

#include <winspool.h>
#include <optional>
#include <string>

inline constexpr WCHAR kStatusText[] = u"ZVSTSSTR";

/// Empty without one.
std::string readStatusText(HANDLE printer);

/// The value of the last section that tells the printer's state; nothing without one. The text may end before
/// the section does.
std::optional<std::string_view> statusOf(std::string_view text);
