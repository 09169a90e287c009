/*
 * Turns device-independent bitmaps into 32-bit pictures and back. readDibFormat checks the record
 * and yields the DibFormat whose sizes, masks and colours the pixel functions rely on, so it comes
 * first. Reading goes through readRow row by row; run-length data is first unpacked by readRuns to
 * one index byte a pixel and then read as 8-bit rows. Writing goes through writeRow, which fills
 * uncompressed rows. Rows in memory count from the bottom unless topDown is set, and both
 * directions turn them over.
 */
#include "draw/dib.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace platform::draw {
namespace {

// Checked before the height is made positive, so the lowest int never reaches std::abs. It also
// keeps products such as x * bitsPerPixel in writeRow within int: 100'000 * 32 is 3'200'000.
constexpr int kLargestSide = 100'000;

QRgb opaque(int red, int green, int blue) {
    return qRgb(red, green, blue);
}

/// Brings the bits under a mask to eight.
struct Channel {
    // countr_zero of an empty mask is 32, and shifting a DWORD that far is undefined, so no mask
    // means shift 0 and top 0. The mask 0x7C00 gives shift 10 and top 31.
    explicit Channel(DWORD mask)
        : mask_(mask), shift_(mask ? std::countr_zero(mask) : 0), top_(mask >> shift_) {}
    // The full field becomes 255 and the rest is rounded down: with top 31, 16 gives 16 * 255 / 31
    // = 131. A mask may be up to 32 bits wide, so the product needs 64 bits.
    int read(DWORD pixel) const {
        return top_ ? static_cast<int>(static_cast<std::uint64_t>((pixel & mask_) >> shift_) * 255 / top_)
                    : 0;
    }
    // The way back from read, rounded to the nearest: with top 31, 131 gives (4061 + 127) / 255 =
    // 16. The shift binds before the mask, which then cuts off whatever lies outside the field.
    DWORD write(int value) const {
        return static_cast<DWORD>((static_cast<std::uint64_t>(value) * top_ + 127) / 255) << shift_ & mask_;
    }

private:
    DWORD mask_;
    int shift_;
    DWORD top_;
};

/// Rows of 4 or 8 bits a pixel, packed into runs; rows count from the bottom.
void readRuns(const DibFormat& format, std::span<const BYTE> bits, std::vector<BYTE>& indexes) {
    const bool nibbles = format.compression == BI_RLE4;
    std::size_t at = 0;
    int x = 0, y = 0;
    // Pixels outside the picture are dropped while x still counts on, so a run that is too long is
    // cut and doesn't spill into the next row. Row 0 of the runs lands in the last row of indexes,
    // which therefore end up in order from the top.
    const auto put = [&](BYTE value) {
        if (x < format.width && y < format.height)
            indexes[static_cast<std::size_t>(format.height - 1 - y) * static_cast<std::size_t>(format.width) +
                    static_cast<std::size_t>(x)] = value;
        ++x;
    };
    // The high half comes first: a run of five with the byte 0x12 gives 1, 2, 1, 2, 1. i counts
    // from the start of the run, not of the row.
    const auto pixelIn = [&](BYTE packed, int i) -> BYTE {
        return !nibbles ? packed : i % 2 == 0 ? packed >> 4 : packed & 0x0F;
    };
    // Each command starts with two bytes. Data that stops without an end mark just ends the loop,
    // and pixels not reached keep the zero they came with.
    while (at + 1 < bits.size() && y < format.height) {
        const int count = bits[at], value = bits[at + 1];
        at += 2;
        if (count > 0) {
            for (int i = 0; i < count; ++i) put(pixelIn(static_cast<BYTE>(value), i));
        } else if (value == 0) {  // end of the row
            x = 0;
            ++y;
        } else if (value == 1) {
            return;
        } else if (value == 2) {  // move on
            if (at + 1 >= bits.size()) return;
            // Both steps are unsigned, so they lead only to the right and up. The pixels passed
            // over are not written and keep index 0.
            x += bits[at];
            y += bits[at + 1];
            at += 2;
        } else {  // pixels as they are, filled up to whole words
            const std::size_t bytes =
                nibbles ? static_cast<std::size_t>(value + 1) / 2 : static_cast<std::size_t>(value);
            // The loop's condition keeps at within bits.size() here, so the subtraction can't
            // wrap. A run that is cut short is dropped as a whole.
            if (bytes > bits.size() - at) return;
            for (int i = 0; i < value; ++i)
                put(pixelIn(bits[at + static_cast<std::size_t>(nibbles ? i / 2 : i)], i));
            // Five 4-bit pixels take 3 bytes and move at by 4. When the filling byte is missing at
            // the very end, at passes the size by one and the loop stops.
            at += (bytes + 1) & ~std::size_t{1};
        }
    }
}

void readRow(const DibFormat& format, const BYTE* from, QRgb* to) {
    // The table may be shorter than the depth allows, so an index beyond it becomes black instead
    // of reading past the end.
    const auto colour = [&](unsigned index) {
        return index < format.colours.size() ? format.colours[index] : 0xFF000000;
    };
    const Channel red(format.masks[0]), green(format.masks[1]), blue(format.masks[2]);
    const auto mixed = [&](DWORD pixel) {
        return opaque(red.read(pixel), green.read(pixel), blue.read(pixel));
    };
    // With these masks the stored bytes already have the layout of a QRgb, so the copy in the
    // default case is all that is needed.
    const bool plain32 = format.masks[0] == 0xFF0000 && format.masks[1] == 0xFF00 && format.masks[2] == 0xFF;
    switch (format.bitsPerPixel) {
        case 1:
            // The leftmost pixel is the highest bit: x = 10 takes bit 5 of byte 1.
            for (int x = 0; x < format.width; ++x) to[x] = colour(from[x / 8] >> (7 - x % 8) & 1);
            break;
        case 4:
            for (int x = 0; x < format.width; ++x)
                to[x] = colour(x % 2 == 0 ? from[x / 2] >> 4 : from[x / 2] & 0x0F);
            break;
        case 8:
            for (int x = 0; x < format.width; ++x) to[x] = colour(from[x]);
            break;
        case 16:
            // Put together from single bytes, low one first, so the row needs no alignment: 0x00,
            // 0x7C is 0x7C00.
            for (int x = 0; x < format.width; ++x)
                to[x] = mixed(static_cast<DWORD>(from[2 * x] | from[2 * x + 1] << 8));
            break;
        case 24:
            for (int x = 0; x < format.width; ++x)
                to[x] = opaque(from[3 * x + 2], from[3 * x + 1], from[3 * x]);
            break;
        default:
            std::memcpy(to, from, static_cast<std::size_t>(format.width) * 4);
            // Works in place on the pixels just copied, each replaced by its own colour.
            if (!plain32)
                for (int x = 0; x < format.width; ++x) to[x] = mixed(to[x]);
    }
}

// Takes the entry with the least squared distance; the first wins among equals, an exact match
// ends the search, and an empty table gives 0. The greatest distance, 3 * 255 * 255 = 195'075,
// fits an int, and the index fits a byte because readDibFormat reads at most 256 colours.
BYTE nearestColour(const std::vector<QRgb>& colours, QRgb pixel) {
    std::size_t best = 0;
    int least = INT32_MAX;
    for (std::size_t i = 0; i < colours.size() && least > 0; ++i) {
        const int red = qRed(colours[i]) - qRed(pixel), green = qGreen(colours[i]) - qGreen(pixel),
                  blue = qBlue(colours[i]) - qBlue(pixel);
        const int distance = red * red + green * green + blue * blue;
        if (distance < least) {
            least = distance;
            best = i;
        }
    }
    return static_cast<BYTE>(best);
}

void writeRow(const DibFormat& format, const QRgb* from, BYTE* to) {
    const Channel red(format.masks[0]), green(format.masks[1]), blue(format.masks[2]);
    // Pixels of 1 and 4 bits are added with |=, so the row must start at zero. This clears the
    // filling at the end too: three 24-bit pixels take 9 bytes of a 12-byte row.
    std::memset(to, 0, format.rowBytes());
    for (int x = 0; x < format.width; ++x) {
        const QRgb pixel = from[x];
        switch (format.bitsPerPixel) {
            case 1:
                to[x / 8] |= static_cast<BYTE>(nearestColour(format.colours, pixel) << (7 - x % 8));
                break;
            case 4:
                to[x / 2] |= static_cast<BYTE>(nearestColour(format.colours, pixel) << (x % 2 == 0 ? 4 : 0));
                break;
            case 8:
                to[x] = nearestColour(format.colours, pixel);
                break;
            case 24:
                to[3 * x] = static_cast<BYTE>(qBlue(pixel));
                to[3 * x + 1] = static_cast<BYTE>(qGreen(pixel));
                to[3 * x + 2] = static_cast<BYTE>(qRed(pixel));
                break;
            default: {
                // For 16 and 32 bits. Bits under none of the masks stay zero, and for 16 bits only
                // the low two bytes are copied.
                const DWORD mixed =
                    red.write(qRed(pixel)) | green.write(qGreen(pixel)) | blue.write(qBlue(pixel));
                std::memcpy(to + x * format.bitsPerPixel / 8, &mixed,
                            static_cast<std::size_t>(format.bitsPerPixel) / 8);
            }
        }
    }
}

// Lets through the pairs of compression and depth that the row functions can handle. Runs can't be
// topDown because readRuns counts from the bottom.
bool knownDepth(const DibFormat& format) {
    switch (format.compression) {
        case BI_RGB: {
            constexpr std::array kDepths = {1, 4, 8, 16, 24, 32};
            return std::ranges::find(kDepths, format.bitsPerPixel) != kDepths.end();
        }
        case BI_RLE8:
            return format.bitsPerPixel == 8 && !format.topDown;
        case BI_RLE4:
            return format.bitsPerPixel == 4 && !format.topDown;
        case BI_BITFIELDS:
            return format.bitsPerPixel == 16 || format.bitsPerPixel == 32;
        case BI_JPEG:
        case BI_PNG:
            return true;  // a whole file in the place of the pixels
        default:
            return false;
    }
}

}  // namespace

std::optional<DibFormat> readDibFormat(std::span<const BYTE> data, UINT usage,
                                       std::span<const PALETTEENTRY> palette) {
    DWORD recordBytes = 0;
    if (data.size() < sizeof recordBytes) return std::nullopt;
    // The first field is the record's own size, which tells its forms apart.
    std::memcpy(&recordBytes, data.data(), sizeof recordBytes);
    BITMAPINFOHEADER header = {};
    constexpr DWORD shortRecord = 12;  // the oldest form, with 16-bit sizes and three bytes a colour
    if (recordBytes == shortRecord && data.size() >= shortRecord) {
        // Width, height, planes and depth; the planes are not used. The sizes are unsigned, so
        // this form is never topDown, and the compression stays at the header's zero, BI_RGB.
        WORD fields[4];
        std::memcpy(fields, data.data() + 4, sizeof fields);
        header.biWidth = fields[0];
        header.biHeight = fields[1];
        header.biBitCount = fields[3];
    } else if (recordBytes >= sizeof header && recordBytes <= data.size()) {
        // Longer records begin with the same fields, so only this much is taken from them.
        std::memcpy(&header, data.data(), sizeof header);
    } else {
        return std::nullopt;
    }
    DibFormat format;
    // A width of at least 1 also keeps rowBytes() above zero, which readDibPixels divides by.
    if (header.biWidth <= 0 || header.biWidth > kLargestSide || header.biHeight == 0 ||
        header.biHeight > kLargestSide || header.biHeight < -kLargestSide)
        return std::nullopt;
    format.width = header.biWidth;
    format.height = std::abs(header.biHeight);
    format.topDown = header.biHeight < 0;
    format.bitsPerPixel = header.biBitCount;
    format.compression = header.biCompression;
    // The product counts four bytes a pixel whatever the stored depth, as that is what the picture
    // will take: 10'000 by 10'000 just passes.
    if (!knownDepth(format) ||
        static_cast<std::size_t>(format.width) * static_cast<std::size_t>(format.height) * 4 >
            kLargestPicture)
        return std::nullopt;

    // Moves past the record, the masks and the colours in turn and ends as headerBytes. A 40-byte
    // record with 16 colours of four bytes gives 104.
    std::size_t at = recordBytes;
    const bool fine = format.bitsPerPixel == 16;
    format.masks[0] = fine ? 0x7C00 : 0xFF0000;
    format.masks[1] = fine ? 0x03E0 : 0x00FF00;
    format.masks[2] = fine ? 0x001F : 0x0000FF;
    if (format.compression == BI_BITFIELDS) {
        // Longer records hold the masks themselves, where the short one is followed by them.
        if (data.size() < sizeof header + sizeof format.masks) return std::nullopt;
        std::memcpy(format.masks, data.data() + sizeof header, sizeof format.masks);
        // The masks start at byte 40 in both cases: a 40-byte record moves at to 52, while one of
        // 124 bytes leaves it at 124.
        at = std::max(at, sizeof header + sizeof format.masks);
    }
    if (format.compression == BI_JPEG || format.compression == BI_PNG) {
        // knownDepth didn't look at the depth here. 24 gives rowBytes() a number to work with and
        // leaves the colours empty.
        format.bitsPerPixel = 24;
    } else if (format.bitsPerPixel <= 8) {
        const std::size_t most = std::size_t{1} << format.bitsPerPixel;
        const std::size_t each = usage == DIB_PAL_COLORS ? 2 : recordBytes == shortRecord ? 3 : 4;
        if (at > data.size()) return std::nullopt;
        // Some programs leave out the colours that their pixels don't use.
        const std::size_t told = header.biClrUsed ? std::min<std::size_t>(header.biClrUsed, most) : most;
        // A table cut off by the end of the data gives the colours that are there. A count above
        // the depth's limit is clipped: 300 at 8 bits becomes 256.
        const std::size_t count = std::min(told, (data.size() - at) / each);
        for (std::size_t i = 0; i < count; ++i) {
            const BYTE* entry = data.data() + at + i * each;
            if (usage != DIB_PAL_COLORS) {
                format.colours.push_back(opaque(entry[2], entry[1], entry[0]));
                continue;
            }
            // Low byte first. A number beyond the palette becomes black and still takes its place,
            // so that later indexes don't shift.
            const std::size_t index = entry[0] | static_cast<std::size_t>(entry[1]) << 8;
            format.colours.push_back(
                index < palette.size()
                    ? opaque(palette[index].peRed, palette[index].peGreen, palette[index].peBlue)
                    : 0xFF000000);
        }
        at += count * each;
    } else {
        at += std::size_t{header.biClrUsed} * 4;  // hints for old screens
    }
    format.headerBytes = at;
    return format;
}

// Works out the length that the record claims and hands the other overload just that span: 40
// bytes at 8 bits with biClrUsed 0 make 40 + 256 * 4 = 1064. The caller's memory has to hold that
// much.
std::optional<DibFormat> readDibFormat(const BITMAPINFO* information, UINT usage,
                                       std::span<const PALETTEENTRY> palette) {
    if (!information) return std::nullopt;
    const BITMAPINFOHEADER& header = information->bmiHeader;
    if (header.biSize == 12) {
        // The sixth word is the depth. Three bytes for each of 2^depth colours: at 4 bits, 3 << 4
        // = 48.
        const unsigned depth = reinterpret_cast<const WORD*>(information)[5];
        const std::size_t colours = depth <= 8 ? std::size_t{3} << depth : 0;
        return readDibFormat({reinterpret_cast<const BYTE*>(information), 12 + colours}, usage, palette);
    }
    if (header.biSize < sizeof header || header.biSize > 1024) return std::nullopt;
    std::size_t bytes =
        header.biSize + (header.biCompression == BI_BITFIELDS && header.biSize == sizeof header ? 12 : 0);
    if (header.biBitCount <= 8) {
        const std::size_t most = std::size_t{1} << header.biBitCount;
        bytes += (header.biClrUsed ? std::min<std::size_t>(header.biClrUsed, most) : most) *
                 (usage == DIB_PAL_COLORS ? 2 : 4);
    }
    return readDibFormat({reinterpret_cast<const BYTE*>(information), bytes}, usage, palette);
}

QImage readDibPixels(const DibFormat& format, std::span<const BYTE> bits) {
    QImage image(format.width, format.height, QImage::Format_RGB32);
    if (image.isNull()) return image;
    image.fill(0xFF000000);
    if (format.compression == BI_JPEG || format.compression == BI_PNG) {
        const QImage file =
            QImage::fromData(bits.data(), static_cast<int>(std::min<std::size_t>(bits.size(), INT32_MAX)));
        // The file's own size may differ from the record's, which wins: the picture is stretched
        // to it without keeping its proportions.
        return file.isNull() ? file : file.scaled(image.size()).convertToFormat(QImage::Format_RGB32);
    }
    if (format.packed()) {
        std::vector<BYTE> indexes(static_cast<std::size_t>(format.width) *
                                  static_cast<std::size_t>(format.height));
        readRuns(format, bits, indexes);
        // Even 4-bit runs are one byte a pixel by now, so readRow must be told 8 bits. readRuns
        // has already turned the rows over, so y is used as it is.
        DibFormat plain = format;
        plain.bitsPerPixel = 8;
        for (int y = 0; y < format.height; ++y)
            readRow(plain,
                    indexes.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(format.width),
                    reinterpret_cast<QRgb*>(image.scanLine(y)));
        return image;
    }
    const std::size_t rowBytes = format.rowBytes();
    // Only whole rows are read: 1000 bytes in rows of 300 give three.
    const int rows = static_cast<int>(
        std::min<std::size_t>(static_cast<std::size_t>(format.height), bits.size() / rowBytes));
    for (int row = 0; row < rows; ++row) {
        // With a height of 10 and rows from the bottom, row 0 goes to y = 9, so short data leaves
        // the upper part black.
        const int y = format.topDown ? row : format.height - 1 - row;
        readRow(format, bits.data() + static_cast<std::size_t>(row) * rowBytes,
                reinterpret_cast<QRgb*>(image.scanLine(y)));
    }
    return image;
}

// Each line of the image is read as format.width QRgb values, so it must have 32 bits a pixel and
// be at least that wide.
void writeDibPixels(const DibFormat& format, const QImage& image, BYTE* bits) {
    for (int row = 0; row < std::min(format.height, image.height()); ++row) {
        const int y = format.topDown ? row : format.height - 1 - row;
        writeRow(format, reinterpret_cast<const QRgb*>(image.constScanLine(y)),
                 bits + static_cast<std::size_t>(row) * format.rowBytes());
    }
}

}  // namespace platform::draw
