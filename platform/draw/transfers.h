// Moving pixels between contexts and pictures.
#pragma once

#include "draw/context.h"

namespace platform::draw {

/// A picture with each pixel's place on the device: what BitBlt and its kin bring to a context.
struct Source {
    QImage picture;  // 32 bits a pixel
    QRectF part;     // of the picture; a negative width or height mirrors
    bool monochrome = false;
    QRgb white = 0xFFFFFFFF;  // the colour that becomes white in one-bit bitmaps: the source's background
};

/// Puts a picture into a logical rectangle with a raster operation.
bool transfer(Context& target, const RECT& area, const Source& source, DWORD operation);
/// The same for pictures with alpha, premultiplied.
bool blend(Context& target, const RECT& area, const Source& source);
/// Everything but the pixels of one colour.
QImage withoutColour(const QImage& picture, COLORREF colour);
/// Colours cut out by a mask that is white where nothing is; or by their own alpha when they have one.
QImage withMask(const QImage& colours, const QImage& mask, bool mayHaveAlpha);
/// A picture's alpha as AlphaBlend counts it: its own, if any, and one for the whole.
QImage withAlpha(const QImage& picture, BLENDFUNCTION function);
/// StretchDIBits with everything checked: the part counts from the lower left corner, unless the first row is
/// the top one. The number of rows.
int stretchPicture(Context& target, const RECT& area, const QRect& part, const DibFormat& format,
                   std::span<const BYTE> bits, DWORD operation);
/// The pixels of a context's rectangle and where in them the wanted part lies; nothing from a document's
/// page.
std::optional<Source> sourceOf(Context& context, int x, int y, int width, int height);

}  // namespace platform::draw
