// The screen that the platform plays: its size, its colours, its measures.
#pragma once

#include <wingdi.h>

namespace platform::draw {

inline constexpr int kScreenWidth = 1920;
inline constexpr int kScreenHeight = 1080;
inline constexpr int kScreenResolution = 96;  // pixels per inch

/// In pixels. A real display gives the screen its own size, before the first window opens.
void setScreenSize(SIZE size);

/// GetDeviceCaps of the screen, and of everything made to be like it.
int screenCapability(int index);
/// The font of dialogs, menus and messages.
LOGFONTW messageFont();

}  // namespace platform::draw
