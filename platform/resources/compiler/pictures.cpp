/*
 * Turns picture files into the bytes that a bitmap, icon or cursor resource holds. bitmapOf and
 * iconsOf first look for the native format in the raw bytes and cut the needed ranges out of them,
 * which keeps depth and palette as they were. Other input is decoded by QImage and written anew by
 * pixelsOf, except that a cursor must be native. Fields are read leniently, but ranges are cut by
 * part, which throws when the file is too short.
 */
#include "resources/compiler/pictures.h"

#include <QImage>

#include "resources/compiler/bytes.h"

namespace resources {
namespace {

using Data = std::vector<std::uint8_t>;

std::uint32_t u16At(const Data& data, std::size_t at) {
    // Bytes past the end read as 0, so callers compare values without testing the length first.
    // The low byte comes first: 0x28 0x00 gives 40.
    return at + 2 <= data.size() ? static_cast<std::uint32_t>(data[at] | (data[at + 1] << 8)) : 0;
}
std::uint32_t u32At(const Data& data, std::size_t at) {
    return u16At(data, at) | (u16At(data, at + 2) << 16);
}

Data part(const Data& data, std::size_t at, std::size_t size, const Place& place,
          const std::filesystem::path& file) {
    // The first test makes the subtraction valid, and at + size is never formed, so a huge size
    // can't wrap round.
    if (at > data.size() || size > data.size() - at)
        throw ScriptError(place, file.string() + " ends too early");
    return Data(data.begin() + static_cast<std::ptrdiff_t>(at),
                data.begin() + static_cast<std::ptrdiff_t>(at + size));
}

QImage readPicture(const std::filesystem::path& file, const Place& place) {
    const QImage image(QString::fromStdString(file.string()));
    if (image.isNull()) throw ScriptError(place, file.string() + " is no picture");
    return image;
}

/// Header and pixels, bottom row first. An icon also has a one-bit mask, and counts it as height.
Data pixelsOf(const QImage& picture, bool icon) {
    const bool alpha = icon || picture.hasAlphaChannel();
    const QImage image = picture.convertToFormat(alpha ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    Bytes out;
    out.u32(40);
    out.u32(static_cast<std::uint32_t>(image.width()));
    out.u32(static_cast<std::uint32_t>(image.height() * (icon ? 2 : 1)));
    out.u16(1);
    out.u16(alpha ? 32 : 24);
    for (int unused = 0; unused < 6; ++unused) out.u32(0);
    for (int y = image.height() - 1; y >= 0; --y) {
        for (int x = 0; x < image.width(); ++x) {
            const QRgb pixel = image.pixel(x, y);
            for (const int colour : {qBlue(pixel), qGreen(pixel), qRed(pixel)})
                out.u8(static_cast<std::uint32_t>(colour));
            if (alpha) out.u8(static_cast<std::uint32_t>(qAlpha(pixel)));
        }
        out.align();
    }
    for (int y = image.height() - 1; icon && y >= 0; --y) {
        for (int x = 0; x < image.width(); x += 8) {
            std::uint32_t bits = 0;
            // The leftmost pixel takes the highest bit. At width 10 the second byte covers pixels
            // 8 and 9 and leaves its low six bits 0.
            for (int bit = 0; bit < 8 && x + bit < image.width(); ++bit)
                if (qAlpha(image.pixel(x + bit, y)) == 0) bits |= 0x80u >> bit;
            out.u8(bits);
        }
        out.align();
    }
    return out.take();
}

}  // namespace

Data bitmapOf(const std::filesystem::path& file, const Place& place) {
    const Data data = bytesOf(file, place);
    const bool plain = data.size() > 54 && data[0] == 'B' && data[1] == 'M' && u32At(data, 14) >= 40;
    if (!plain) return pixelsOf(readPicture(file, place), false);
    const std::size_t header = u32At(data, 14);
    const std::uint32_t bits = u16At(data, 28), compression = u32At(data, 30), used = u32At(data, 46);
    // Without a stated count, a palette of up to 8 bits is full: 4 bits make 16 entries, 64 bytes.
    const std::size_t colours = used ? used : bits <= 8 ? std::size_t{1} << bits : 0;
    // A 40-byte header has its three colour masks behind it, 12 bytes; longer headers hold them
    // inside.
    const std::size_t masks = compression == 3 && header == 40 ? 12 : 0;
    // A file may leave a gap before the pixels; a resource can't.
    Data result = part(data, 14, header + masks + colours * 4, place, file);
    const std::size_t pixels = u32At(data, 10);
    // An offset at or past the end asks for 1 byte, which makes part throw instead of giving a
    // bitmap without pixels.
    const Data rest = part(data, pixels, pixels < data.size() ? data.size() - pixels : 1, place, file);
    result.insert(result.end(), rest.begin(), rest.end());
    return result;
}

std::vector<IconPicture> iconsOf(const std::filesystem::path& file, bool cursor, const Place& place) {
    const Data data = bytesOf(file, place);
    const std::uint32_t kind = cursor ? 2 : 1;
    if (u16At(data, 0) != 0 || u16At(data, 2) != kind) {
        if (cursor) throw ScriptError(place, file.string() + " is no cursor");
        const QImage image = readPicture(file, place);
        return {{.width = image.width(), .height = image.height(), .data = pixelsOf(image, true)}};
    }
    std::vector<IconPicture> icons;
    for (std::size_t index = 0; index < u16At(data, 4); ++index) {
        const std::size_t at = 6 + index * 16;
        IconPicture icon{.data = part(data, u32At(data, at + 12), u32At(data, at + 8), place, file)};
        // One byte can't hold 256, so the format writes that size as 0.
        icon.width = data[at] ? data[at] : 256;
        icon.height = data[at + 1] ? data[at + 1] : 256;
        // Must come before the hot spot is put in front, which moves the header by 4 bytes.
        icon.bits = static_cast<int>(u16At(icon.data, 14));
        if (cursor) {
            Bytes hot;
            // In a cursor's entry these two fields are the hot spot; in an icon's they are planes
            // and bit count.
            hot.u16(u16At(data, at + 4));
            hot.u16(u16At(data, at + 6));
            hot.append(icon.data);
            icon.data = hot.take();
        }
        icons.push_back(std::move(icon));
    }
    return icons;
}

}  // namespace resources
