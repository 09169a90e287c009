// The driver's options and the device's lists are in different orders; they have the names in common.
#pragma once

#include "options/option_items.h"
#include "printer/device_lists.h"

/// By which the device knows a paper, a source or a medium, and what the settings hold of it. Never the place
/// of an option.
enum class DeviceNumber : std::int32_t {};

/// Of an option of the item (DMPUB_FORMNAME, DMPUB_DEFSOURCE or DMPUB_MEDIATYPE); nothing for one that the
/// device doesn't list.
std::optional<DeviceNumber> deviceNumber(const OPTITEM& item, LONG option, const PaperListCache& lists);
/// Of all its options.
std::vector<std::optional<DeviceNumber>> deviceNumbers(const OPTITEM& item, const PaperListCache& lists);
/// The place of the option with that number.
std::optional<int> optionOf(const OPTITEM& item, const PaperListCache& lists, DeviceNumber number);
