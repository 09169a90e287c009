// The colours of what the document shows, as they would be printed.
#pragma once

#include "preview/preview_settings.h"

namespace preview {

/// With less toner everything is half as dark.
COLORREF inked(const PreviewSettings& settings, COLORREF colour);
COLORREF sepiaTone(COLORREF colour);

enum class Scheme { Colour, Sepia, Grey };
Scheme schemeOf(const PreviewSettings& settings);

}  // namespace preview
