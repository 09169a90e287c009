/*
 * Makes bitmaps from plain pixel data or from a caller's DIB record and reads them back in the
 * form a caller asks for. Pixels are kept as a 32-bit QImage, while depth_ remembers what was
 * requested. A bitmap made from a DibFormat also owns memory that programs write to; unless the
 * picture lies in that memory, the two are separate copies, so takeFromMemory() has to come before
 * pixels are read and putIntoMemory() after they are drawn. The creating functions end in give(),
 * which returns a handle, or null when the picture could not be allocated.
 */
#include "draw/bitmap.h"

#include <winuser.h>

#include <cstring>

#include "draw/context.h"

namespace platform::draw {

// A size of 0 becomes 1, since a QImage without pixels is null and give() would refuse it.
Bitmap::Bitmap(int width, int height, int bitsPerPixel)
    : depth_(bitsPerPixel), image_(std::max(width, 1), std::max(height, 1), QImage::Format_RGB32) {
    image_.fill(0xFF000000);
}

Bitmap::Bitmap(const DibFormat& format) : depth_(format.bitsPerPixel), format_(format) {
    memory_ = std::make_unique<BYTE[]>(format.imageBytes());
    // Such rows already have the order and layout of Format_RGB32, so the picture can use the
    // memory itself and the two copying methods have nothing to do.
    direct_ = format.topDown && format.bitsPerPixel == 32 && format.compression == BI_RGB;
    if (direct_)
        image_ = QImage(memory_.get(), format.width, format.height, static_cast<qsizetype>(format.rowBytes()),
                        QImage::Format_RGB32);
    else
        image_ = QImage(format.width, format.height, QImage::Format_RGB32);
}

Bitmap::~Bitmap() {
    // Ends a painter still open on image_ and drops its entry, which is kept by address, while
    // image_ and its memory still exist.
    finishDrawing(&image_);
}

void Bitmap::takeFromMemory() {
    if (!memory_ || direct_) return;
    // Into the same picture: somebody may be painting on it.
    const QImage current = readDibPixels(format_, {memory_.get(), format_.imageBytes()});
    for (int y = 0; y < image_.height(); ++y)
        std::memcpy(image_.scanLine(y), current.constScanLine(y),
                    static_cast<std::size_t>(image_.width()) * 4);
}

void Bitmap::putIntoMemory() {
    if (memory_ && !direct_) writeDibPixels(format_, image_, memory_.get());
}

int Bitmap::describe(int bytes, void* record) const {
    BITMAP bitmap = {};
    bitmap.bmWidth = image_.width();
    bitmap.bmHeight = image_.height();
    bitmap.bmPlanes = 1;
    bitmap.bmBitsPixel = static_cast<WORD>(depth_);
    // Rows in memory that callers see are padded to 32 bits, others to 16: 10 pixels of 1 bit take
    // 4 bytes or 2.
    const int unit = memory_ ? 32 : 16;
    bitmap.bmWidthBytes = (image_.width() * depth_ + unit - 1) / unit * unit / 8;
    bitmap.bmBits = memory_.get();
    return copyRecord(&bitmap, sizeof bitmap, bytes, record);
}

QImage colouredCopy(const QImage& picture, QRgb black, QRgb white) {
    QImage result(picture.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < picture.height(); ++y) {
        const auto* from = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        // The top byte is masked off, so opaque black, 0xFF000000, still counts as black; any
        // other colour turns white.
        for (int x = 0; x < picture.width(); ++x) to[x] = (from[x] & 0xFFFFFF) ? white : black;
    }
    return result;
}

namespace {

HBITMAP give(std::shared_ptr<Bitmap> bitmap) {
    return bitmap->image().isNull() ? nullptr : openObject<HBITMAP>(std::move(bitmap));
}

// Widened before multiplying: 65536 by 65536 overflows an int.
bool sensibleSize(int width, int height) {
    return width >= 0 && height >= 0 &&
           static_cast<std::int64_t>(width) * height * 4 <= static_cast<std::int64_t>(kLargestPicture);
}

std::span<const PALETTEENTRY> paletteOf(HDC context) {
    const auto dc = contextOf(context);
    return dc ? std::span<const PALETTEENTRY>(dc->state.palette->entries) : std::span<const PALETTEENTRY>();
}

/// The rows of bitmaps that depend on a device: aligned to 16 bits, the top one first.
void readDeviceBits(QImage& image, int depth, const BYTE* bits) {
    DibFormat row;
    row.width = image.width();
    row.height = 1;
    row.bitsPerPixel = depth;
    row.masks[0] = depth == 16 ? 0xF800 : 0xFF0000;
    row.masks[1] = depth == 16 ? 0x07E0 : 0x00FF00;
    row.masks[2] = depth == 16 ? 0x001F : 0x0000FF;
    row.colours = {0xFF000000, 0xFFFFFFFF};
    // Three pixels of 24 bits make 72 bits: 10 bytes here, but 12 in a DIB row. Each row is
    // therefore copied into a padded buffer and read as a picture one row high.
    const std::size_t rowBytes = static_cast<std::size_t>(image.width() * depth + 15) / 16 * 2;
    std::vector<BYTE> padded(row.rowBytes());
    for (int y = 0; y < image.height(); ++y) {
        std::memcpy(padded.data(), bits + static_cast<std::size_t>(y) * rowBytes, rowBytes);
        const QImage line = readDibPixels(row, padded);
        std::memcpy(image.scanLine(y), line.constScanLine(0), static_cast<std::size_t>(image.width()) * 4);
    }
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, LPCVOID bits) {
    ensureGraphics();
    if (!sensibleSize(width, height) || planes != 1 ||
        (bitsPerPixel != 1 && bitsPerPixel != 16 && bitsPerPixel != 24 && bitsPerPixel != 32))
        return nullptr;
    auto bitmap = std::make_shared<Bitmap>(width, height, static_cast<int>(bitsPerPixel));
    // For a size of 0 the picture is still 1 by 1, and readDeviceBits() goes by the picture, so it
    // would read a pixel that the caller did not supply.
    if (bits && width > 0 && height > 0)
        readDeviceBits(bitmap->image(), static_cast<int>(bitsPerPixel), static_cast<const BYTE*>(bits));
    return give(std::move(bitmap));
}

HBITMAP CreateCompatibleBitmap(HDC context, int width, int height) {
    const auto dc = contextOf(context);
    if (!dc || !sensibleSize(width, height)) return nullptr;
    // Like the bitmap that a memory context holds: a fresh one holds a one-bit pixel.
    const int depth = dc->state.bitmap ? dc->state.bitmap->depth() : 32;
    return give(std::make_shared<Bitmap>(width, height, depth));
}

HBITMAP CreateDIBSection(HDC context, const BITMAPINFO* information, UINT usage, LPVOID* bits, HANDLE,
                         DWORD) {
    ensureGraphics();
    const auto format = readDibFormat(information, usage, paletteOf(context));
    if (!format || format->packed()) return nullptr;
    auto bitmap = std::make_shared<Bitmap>(*format);
    // Before the move below, which empties bitmap. The memory stays the bitmap's own and goes with
    // it.
    if (bits) *bits = bitmap->memory();
    return give(std::move(bitmap));
}

int GetDIBits(HDC context, HBITMAP handle, UINT start, UINT lines, LPVOID bits, BITMAPINFO* information,
              UINT usage) {
    const auto bitmap = platform::objectOf<Bitmap>(handle);
    if (!contextOf(context) || !bitmap || !information ||
        information->bmiHeader.biSize < sizeof(BITMAPINFOHEADER))
        return 0;
    bitmap->takeFromMemory();
    const QImage& image = bitmap->image();
    BITMAPINFOHEADER& header = information->bmiHeader;
    if (header.biBitCount == 0) {  // the caller asks for the bitmap's own form
        header.biWidth = image.width();
        header.biHeight = image.height();
        header.biPlanes = 1;
        header.biBitCount = static_cast<WORD>(bitmap->depth());
        header.biCompression = BI_RGB;
        header.biSizeImage =
            static_cast<DWORD>((image.width() * bitmap->depth() + 31) / 32 * 4 * image.height());
        header.biClrUsed = header.biClrImportant = 0;
        return 1;
    }
    // Has to come before readDibFormat(), which takes the record as it then stands. The caller
    // needs room for the whole table, 256 entries at 8 bits; at 4 bits the greys are 17 apart.
    if (header.biBitCount <= 8 && usage == DIB_RGB_COLORS) {
        const unsigned count = 1u << header.biBitCount;
        for (unsigned i = 0; i < count; ++i) {
            const auto grey = static_cast<BYTE>(i * 255 / (count - 1));
            information->bmiColors[i] = {grey, grey, grey, 0};
        }
        header.biClrUsed = 0;
    }
    auto format = readDibFormat(information, usage, paletteOf(context));
    if (!format || format->packed()) return 0;
    header.biSizeImage = static_cast<DWORD>(format->imageBytes());
    if (!bits) return format->height;
    // Lines count from the bottom, unless the first row is the top one.
    const int first = static_cast<int>(std::min<UINT>(start, static_cast<UINT>(image.height())));
    const int count = static_cast<int>(std::min<UINT>(lines, static_cast<UINT>(image.height() - first)));
    if (count == 0) return 0;
    const QImage part =
        image.copy(0, format->topDown ? first : image.height() - first - count, format->width, count);
    // The block in bits holds just these rows, so the format is cut to them before writing.
    format->height = count;
    writeDibPixels(*format, part, static_cast<BYTE*>(bits));
    return count;
}
