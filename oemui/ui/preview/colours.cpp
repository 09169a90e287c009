/*
 * Chooses the preview's colours: grey, whether asked for or due to output without colour, wins
 * over sepia, and toner saving lightens the colour passed in.
 */
#include "preview/colours.h"

namespace preview {

COLORREF inked(const PreviewSettings& settings, COLORREF colour) {
    return settings.tonerSaving == TonerSaving::On ? withLessToner(colour) : colour;
}

Scheme schemeOf(const PreviewSettings& settings) {
    if (settings.grayscale || !settings.colourOutput) return Scheme::Grey;
    return settings.sepia ? Scheme::Sepia : Scheme::Colour;
}

}  // namespace preview
