// Fonts that the printer keeps: chosen among the files of a folder, and stored as one file that the rendering
// side of the driver downloads.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rules/ui_context.h"

struct SoftFont {
    std::u16string name;  // of its file
    std::vector<BYTE> data;
};

/// Nothing for a file that can't be read or is none of ours.
std::optional<std::vector<SoftFont>> readFontFile(const std::u16string& path);
bool writeFontFile(const std::u16string& path, const std::vector<SoftFont>& fonts);

class FontInstaller {
public:
    /// Lets the user choose. The choice waits for install().
    void show(HWND owner, CZVUiContext& sheet, HANDLE printer);
    /// Writes the chosen fonts beside the driver and tells the rendering side where. True without a new
    /// choice.
    bool install(HANDLE printer);

private:
    std::optional<std::vector<SoftFont>> chosen;
};
