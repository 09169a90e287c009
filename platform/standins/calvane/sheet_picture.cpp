#include "sheet_picture.h"

#include <cstdlib>
#include <cstring>

#include "owned.h"
#include "text.h"

namespace {
constexpr std::size_t kFileHeader = 14;
constexpr std::size_t kPlaceOfPixels = 10;

std::vector<BYTE> bytesOf(const std::u16string& path) {
    const KernelHandle file(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                        nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr));
    const DWORD size = file ? GetFileSize(file.get(), nullptr) : 0;
    if (size == 0 || size == INVALID_FILE_SIZE) return {};
    std::vector<BYTE> bytes(size);
    DWORD read = 0;
    if (!ReadFile(file.get(), bytes.data(), size, &read, nullptr) || read != size) return {};
    return bytes;
}

/// Each row ends at a multiple of four bytes.
std::size_t rowSize(const BITMAPINFOHEADER& header) {
    return (static_cast<std::size_t>(header.biWidth) * header.biBitCount + 31) / 32 * 4;
}

/// Of all rows; 0 for a picture that isn't a plain one.
std::size_t sizeOfPixels(const BITMAPINFOHEADER& header) {
    constexpr LONG kLongestSide = 1 << 20;
    const bool plain = header.biSize == sizeof header && header.biCompression == BI_RGB &&
                       (header.biBitCount == 24 || header.biBitCount == 32);
    if (!plain || header.biWidth <= 0 || header.biWidth > kLongestSide || header.biHeight == 0 ||
        header.biHeight > kLongestSide || header.biHeight < -kLongestSide)
        return 0;
    return rowSize(header) * static_cast<std::size_t>(std::abs(header.biHeight));
}
}  // namespace

std::optional<SheetPicture> SheetPicture::read(int job, int side) {
    WCHAR folder[MAX_PATH + 1] = {};
    if (GetTempPathW(MAX_PATH, folder) == 0) return {};
    const std::vector<BYTE> bytes = bytesOf(folder + formatText(u"[j%04d]-[p%02d].bmp", {job, side}));
    SheetPicture picture;
    BITMAPINFOHEADER& header = picture.description.bmiHeader;
    if (bytes.size() < kFileHeader + sizeof header || bytes[0] != 'B' || bytes[1] != 'M') return {};
    DWORD start = 0;
    std::memcpy(&start, bytes.data() + kPlaceOfPixels, sizeof start);
    std::memcpy(&header, bytes.data() + kFileHeader, sizeof header);
    const std::size_t needed = sizeOfPixels(header);
    if (needed == 0 || start > bytes.size() || bytes.size() - start < needed) return {};
    picture.pixels.assign(bytes.begin() + start, bytes.begin() + start + static_cast<std::ptrdiff_t>(needed));
    return picture;
}

void SheetPicture::turn() {
    const auto [width, height] = size();
    BITMAPINFO turned = description;
    turned.bmiHeader.biWidth = height;
    turned.bmiHeader.biHeight = description.bmiHeader.biHeight > 0 ? width : -width;
    const std::size_t from = rowSize(description.bmiHeader), to = rowSize(turned.bmiHeader);
    const std::size_t pixel = description.bmiHeader.biBitCount / 8;
    const bool upwards = description.bmiHeader.biHeight > 0;  // the lowest row comes first
    std::vector<BYTE> result(to * static_cast<std::size_t>(width));
    for (LONG y = 0; y < height; ++y)
        for (LONG x = 0; x < width; ++x) {
            const LONG column = upwards ? y : height - 1 - y, row = upwards ? width - 1 - x : x;
            std::memcpy(
                &result[static_cast<std::size_t>(row) * to + static_cast<std::size_t>(column) * pixel],
                &pixels[static_cast<std::size_t>(y) * from + static_cast<std::size_t>(x) * pixel], pixel);
        }
    description = turned;
    pixels = std::move(result);
}

SIZE SheetPicture::size() const {
    return {description.bmiHeader.biWidth, std::abs(description.bmiHeader.biHeight)};
}

void SheetPicture::draw(HDC context, const RECT& area) const {
    SetStretchBltMode(context, HALFTONE);
    StretchDIBits(context, area.left, area.top, area.right - area.left, area.bottom - area.top, 0, 0,
                  size().cx, size().cy, pixels.data(), &description, DIB_RGB_COLORS, SRCCOPY);
}
