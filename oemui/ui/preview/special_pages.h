// Papers and pages that look unlike an ordinary sheet.
#pragma once

#include "preview/page_content.h"

namespace preview {

void addPosterTiles(const Scene& scene);
/// The sender's address and the receiver's.
void addEnvelope(const Scene& scene, const RECT& cell);
/// Continuous paper in three folds.
void addBanner(const Scene& scene);

}  // namespace preview
