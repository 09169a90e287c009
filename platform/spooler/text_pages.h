// Prints a text as an editor does.
#pragma once

#include <wingdi.h>

#include <functional>

#include "spooler/printable_files.h"

namespace platform::spooler {

/// Onto pages of the printer's open document: lines of a font with equal widths, broken where the page ends.
/// Each page begins when `goOn` agrees. False: the text isn't there whole.
bool printText(HDC printer, TextFile text, const std::function<bool()>& goOn);

}  // namespace platform::spooler
