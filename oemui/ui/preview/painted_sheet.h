// The whole picture of a printed sheet.
#pragma once

#include "preview/sheet_layout.h"

namespace preview {

Picture drawSheet(const PreviewSettings& settings, const SheetLayout& layout);

}  // namespace preview
