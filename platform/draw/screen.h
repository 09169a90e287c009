// The screen that the platform plays: its size, its colours, its measures.
#pragma once

#include <wingdi.h>

namespace platform::draw {

inline constexpr int kScreenWidth = 1920;
inline constexpr int kScreenHeight = 1080;

/// A real display gives the screen its own size in pixels, and their fineness: 1 for 96 pixels an inch.
/// Before the first window opens.
void setScreen(SIZE size, double fineness);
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
