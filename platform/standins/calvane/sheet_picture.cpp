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

/// Of all rows, each of which ends at a multiple of four bytes; 0 for a picture that isn't a plain one.
std::size_t sizeOfPixels(const BITMAPINFOHEADER& header) {
    constexpr LONG kLongestSide = 1 << 20;
    const bool plain = header.biSize == sizeof header && header.biCompression == BI_RGB &&
                       (header.biBitCount == 24 || header.biBitCount == 32);
    if (!plain || header.biWidth <= 0 || header.biWidth > kLongestSide || header.biHeight == 0 ||
        header.biHeight > kLongestSide || header.biHeight < -kLongestSide)
        return 0;
    const std::size_t row = (static_cast<std::size_t>(header.biWidth) * header.biBitCount + 31) / 32 * 4;
    return row * static_cast<std::size_t>(std::abs(header.biHeight));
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

SIZE SheetPicture::size() const {
    return {description.bmiHeader.biWidth, std::abs(description.bmiHeader.biHeight)};
}

void SheetPicture::draw(HDC context, const RECT& area) const {
    SetStretchBltMode(context, HALFTONE);
    StretchDIBits(context, area.left, area.top, area.right - area.left, area.bottom - area.top, 0, 0,
                  size().cx, size().cy, pixels.data(), &description, DIB_RGB_COLORS, SRCCOPY);
}
