// Dialog templates made in memory, in either published form.
#pragma once

#include <cstddef>
#include <vector>

#include "window/dialog_template.h"

namespace platform::window {

class DialogBuilder {
public:
    /// Sizes and places are in dialog units.
    DialogBuilder(std::u16string title, int width, int height,
                  DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME, DWORD extendedStyle = 0);

    DialogBuilder& add(std::u16string windowClass, std::u16string text, int id, int x, int y, int width,
                       int height, DWORD style = 0, DWORD extendedStyle = 0);
    DialogBuilder& label(std::u16string text, int id, int x, int y, int width, int height = 8);
    DialogBuilder& button(std::u16string text, int id, int x, int y, int width = 50,
                          DWORD style = BS_PUSHBUTTON);
    DialogBuilder& edit(int id, int x, int y, int width, DWORD style = ES_AUTOHSCROLL);

    /// For DialogBoxIndirectParamW and its kin. The plain form knows no weight of the font and only short
    /// numbers.
    std::vector<std::byte> build(bool plain = false) const;

private:
    DialogTemplate dialog_;
};

}  // namespace platform::window
