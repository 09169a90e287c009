// The colours of what the document shows, as they would be printed.
#pragma once

#include "ink_tones.h"
#include "preview/preview_settings.h"

namespace preview {

/// As light as the toner that is saved makes it.
COLORREF inked(const PreviewSettings& settings, COLORREF colour);

enum class Scheme { Colour, Sepia, Grey };
Scheme schemeOf(const PreviewSettings& settings);

}  // namespace preview
