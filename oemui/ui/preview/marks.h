// The marks that show what happens to the printed sheets: how they are bound, punched, folded and stapled,
// and which covers they get.
#pragma once

#include "preview/page_content.h"

namespace preview {

// Two sides
void addBindingRings(const Scene& scene);
void addBookletFold(const Scene& scene);
/// How the sheet is turned over, or folded, as a small picture in its corner.
void addFlipPicture(const Scene& scene);

void addPunchHoles(const Scene& scene);
void addFolds(const Scene& scene);
void addSaddleStitches(const Scene& scene);

void addStaples(const Scene& scene);
/// It is drawn after the holes, whose strip would hide it.
bool hasStapleInCorner(const PreviewSettings& settings);

// Covers lie behind the sheet and before it.
void addBackCovers(const Scene& scene);
void addFrontCovers(const Scene& scene);

}  // namespace preview
