// What all pages say alike about the printed sheet, for its picture.
#pragma once

#include "preview/preview_settings.h"
#include "rules/ui_context.h"

/// From the working settings and the driver's options. A page changes what its controls know better.
PreviewSettings describeSheet(const CZVUiContext& sheet);
