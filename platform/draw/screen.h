// The screen that the platform plays: its size, its colours, its measures.
#pragma once

#include <wingdi.h>

#include <vector>

namespace platform::draw {

inline constexpr int kScreenWidth = 1920;
inline constexpr int kScreenHeight = 1080;

/// A real display tells where its screens lie, the main one first, and how fine the pixels are: 1 for 96 an
/// inch. Before the first window opens.
void setScreens(std::vector<RECT> screens, double fineness);
/// The screen that shows this place, else the nearest one.
RECT screenAt(POINT place);
/// Moved as little as it takes to lie on that screen; what is larger shows its left upper corner.
RECT movedOnto(const RECT& screen, const RECT& area);
/// Measures in the code are pixels of a screen with 96 an inch; this is what they are here.
int scaled(int pixels);
struct Pixels {
    int usual;
    operator int() const { return scaled(usual); }
};

/// GetDeviceCaps of the screen, and of everything made to be like it.
int screenCapability(int index);
/// The font of dialogs, menus and messages.
LOGFONTW messageFont();

}  // namespace platform::draw
