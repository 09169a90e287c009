// A text that does something when it is clicked: a button that its dialog draws, as words alone. The pointer
// becomes a hand over it, and a frame shows that it has the keyboard.
#pragma once

#include "windows/subclassed_control.h"

class LinkText final : public SubclassedControl {
public:
    void draw(const DRAWITEMSTRUCT& item) const;

private:
    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
