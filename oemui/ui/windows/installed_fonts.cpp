/*
 * Collects the names of the TrueType faces that the screen offers, sorted and without duplicates.
 * EnumFontsW hands each font to take, which gets the list through its parameter.
 */
#include "windows/installed_fonts.h"

#include <algorithm>

#include "text.h"

static int CALLBACK take(const LOGFONTW* font, const TEXTMETRICW*, DWORD type, LPARAM parameter) {
    auto& faces = *reinterpret_cast<std::vector<std::u16string>*>(parameter);
    if (type & TRUETYPE_FONTTYPE) faces.emplace_back(textIn(font->lfFaceName));
    // Anything but zero lets the enumeration go on.
    return TRUE;
}

std::vector<std::u16string> installedFonts() {
    std::vector<std::u16string> faces;
    const HDC screen = GetDC(nullptr);
    EnumFontsW(screen, nullptr, take, reinterpret_cast<LPARAM>(&faces));
    ReleaseDC(nullptr, screen);
    // std::unique removes only neighbours that are equal, so sorting comes first.
    std::ranges::sort(faces);
    faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
    return faces;
}
