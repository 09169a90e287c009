// Names that people gave at the printer: of their own paper types, and of the bins of a mailbox.
#pragma once

#include "device/answer_cache.h"
#include "options/option_items.h"

inline constexpr WCHAR kUserMedia[] = u"UserDefinedMedia";
inline constexpr WCHAR kOutputBins[] = u"OutputBinNames";

/// Gathers both lists from the answers. A driver that doesn't say which of them count keeps what it has.
void storeDeviceNames(const OptionItems& options, const AnswerCache& cache);

/// Whether a list differs, but for the case of letters.
bool isOtherList(const std::vector<std::u16string>& before, const std::vector<std::u16string>& now);
