// Pictures of a script: bitmap, icon and cursor files, and any other kind that Qt reads.
#pragma once

#include "resources/compiler/tokens.h"

namespace resources {

/// A bitmap resource: header, colours and pixels, without the file's own header.
std::vector<std::uint8_t> bitmapOf(const std::filesystem::path& file, const Place& place);

/// One picture of an icon or cursor, and what its group says of it.
struct IconPicture {
    int width = 0, height = 0;
    int bits = 32;
    std::vector<std::uint8_t> data;  // a cursor's begins with its hot spot
};
std::vector<IconPicture> iconsOf(const std::filesystem::path& file, bool cursor, const Place& place);

}  // namespace resources
