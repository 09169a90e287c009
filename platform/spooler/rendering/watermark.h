// The text that the printer puts behind a page.
#pragma once

#include "common/private_devmode.h"

namespace platform::spooler {

/// Draws it over the page's place on the sheet, under the context's world transform; `pagePixels` is how wide
/// the page is at its own size.
void drawWatermark(HDC context, const WatermarkRecord& watermark, const RECT& page, int pagePixels);

}  // namespace platform::spooler
