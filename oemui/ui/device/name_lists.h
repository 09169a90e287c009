// Names that people gave: to their own paper types, and at the printer to the bins of a mailbox.
#pragma once

#include "device/answer_cache.h"
#include "options/option_items.h"
#include "printer/install_records.h"

inline constexpr WCHAR kUserMedia[] = u"UserDefinedMedia";
inline constexpr WCHAR kOutputBins[] = u"OutputBinNames";

/// One of these lists, as the printer told it last. A blank stands for a place without a name.
std::vector<std::u16string> namesAtDevice(HANDLE printer, const WCHAR* list);

/// The paper types' names, in the order in which the driver's options take them: those given at the device,
/// then those of the colour utility. A blank leaves its option free.
std::vector<std::u16string> usersMedia(HANDLE printer);

/// The paper types that have a name now, with the numbers of the driver's options for them. Those that the
/// user has on all printers are among them.
std::vector<ListedName> namedMedia(HANDLE printer);
/// A DEVMODE that was kept while types were deleted or added goes on with those that were chosen. The
/// printer's usual type takes a deleted one's place.
void followNamedMedia(const OEMDMPARAM& parameters);

/// Gathers both lists from the answers, for everybody. A driver that doesn't say which of them count keeps
/// what it has.
void storeDeviceNames(const OptionItems& options, HANDLE printer);

/// Whether a list differs, but for the case of letters.
bool isOtherList(const std::vector<std::u16string>& before, const std::vector<std::u16string>& now);
