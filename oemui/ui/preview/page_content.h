// What a page in the picture shows: lines of text, on the first one a logo and a chart, a number, a
// watermark.
#pragma once

#include "preview/sheet_layout.h"

namespace preview {

/// Everything that the parts of a picture are made from.
struct Scene {
    const PreviewSettings& settings;
    const SheetLayout& layout;
    Picture& picture;

    void add(Figure figure) const { picture.push_back(std::move(figure)); }
};

inline POINT shiftOfSmallPage(const Scene& scene, const RECT& cell) {
    return shiftOfSmallPage(scene.settings, scene.layout, cell);
}

void addPageContent(const Scene& scene, const PageCell& cell);
void addPageNumber(const Scene& scene, const RECT& cell, int number);
/// Gives the cell back as it lies for what follows.
RECT addWatermark(const Scene& scene, const RECT& cell);

}  // namespace preview
