// A text that does something when it is clicked: a button that its dialog draws, as words alone. The pointer
// becomes a hand over it, and a frame shows that it has the keyboard.
#pragma once

#include "windows/subclassed_control.h"

class LinkText final : public SubclassedControl {
public:
    /// At the far end of its line, as any text.
    void draw(const DRAWITEMSTRUCT& item) const;
    /// At its beginning, in a colour of its own and underlined while the pointer is there.
    void drawWebLink(const DRAWITEMSTRUCT& item, bool visited) const;

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void setUnderPointer(bool under);

    bool isUnderPointer = false;
};
