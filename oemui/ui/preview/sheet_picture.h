// The whole picture of a printed sheet.
#pragma once

#include "preview/sheet_layout.h"

namespace preview {

/// The paper and the pages on it.
Picture drawPages(const PreviewSettings& settings, const SheetLayout& layout);
/// What lies over them.
Picture drawMarks(const PreviewSettings& settings, const SheetLayout& layout);

}  // namespace preview
