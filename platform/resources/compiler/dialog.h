// Dialogs of a script, and their mirrored twins for languages that read from right to left.
#pragma once

#include <optional>

#include "resources/compiler/tokens.h"

namespace resources {

/// A window class or a caption: by number or by text.
struct Named {
    std::optional<std::uint16_t> number;
    std::u16string text;
};

struct DialogItem {
    std::uint32_t helpId = 0, exStyle = 0, style = 0, id = 0;
    int x = 0, y = 0, width = 0, height = 0;
    Named windowClass, title;
};

struct Dialog {
    std::uint32_t helpId = 0, exStyle = 0, style = 0;
    int x = 0, y = 0, width = 0, height = 0;
    Named windowClass;
    std::u16string title;
    int pointSize = 0, weight = 0, charset = 1;
    bool italic = false;
    std::u16string face;
    std::vector<DialogItem> items;
};

/// Reads what follows DIALOG or DIALOGEX.
Dialog readDialog(Script& script);
/// The same dialog turned round: places, alignment, reading order and scroll bars.
Dialog mirrored(Dialog dialog);
/// The platform's extended template.
std::vector<std::uint8_t> templateOf(const Dialog& dialog);

}  // namespace resources
