// Device-independent bitmaps: the record before the pixels, and pixels of every depth to and from pictures.
#pragma once

#include <wingdi.h>

#include <optional>
#include <span>
#include <vector>

#include <QImage>

namespace platform::draw {

// A whole file in the place of the pixels, as printing programs send to devices.
inline constexpr DWORD BI_JPEG = 4;
inline constexpr DWORD BI_PNG = 5;

struct DibFormat {
    int width = 0;
    int height = 0;
    bool topDown = false;
    int bitsPerPixel = 0;
    DWORD compression = BI_RGB;
    DWORD masks[3] = {};          // red, green, blue of 16- and 32-bit pixels
    std::vector<QRgb> colours;    // of 1, 4 and 8 bits
    std::size_t headerBytes = 0;  // record, masks and colour table

    /// A row's length is not the same for all rows, or there are none.
    bool packed() const {
        return compression == BI_RLE4 || compression == BI_RLE8 || compression == BI_JPEG ||
               compression == BI_PNG;
    }
    std::size_t rowBytes() const { return (static_cast<std::size_t>(width) * bitsPerPixel + 31) / 32 * 4; }
    std::size_t imageBytes() const { return rowBytes() * static_cast<std::size_t>(height); }
};

/// Reads the record and its colour table; nothing when they make no sense or reach over the end. With
/// DIB_PAL_COLORS the table holds numbers of the palette's entries.
std::optional<DibFormat> readDibFormat(std::span<const BYTE> data, UINT usage = DIB_RGB_COLORS,
                                       std::span<const PALETTEENTRY> palette = {});
/// The same for a caller's record, whose size only the record itself tells.
std::optional<DibFormat> readDibFormat(const BITMAPINFO* information, UINT usage = DIB_RGB_COLORS,
                                       std::span<const PALETTEENTRY> palette = {});

/// The picture (32 bits a pixel, the highest byte as stored or opaque); missing rows stay black.
/// Null when there is no room for it, or when it is a file of its own that can't be read.
QImage readDibPixels(const DibFormat& format, std::span<const BYTE> bits);
/// Writes a picture's pixels in the format; `bits` holds imageBytes().
void writeDibPixels(const DibFormat& format, const QImage& image, BYTE* bits);

/// Pictures larger than this are taken for damage.
inline constexpr std::size_t kLargestPicture = 400'000'000;  // bytes

}  // namespace platform::draw
