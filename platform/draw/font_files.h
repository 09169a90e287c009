// Where programs find the files of fonts.
#pragma once

namespace platform::draw {

/// Links those of the computer's fonts into "C:\WINDOWS\Fonts", whatever folders it keeps them in.
void linkFontFiles();

}  // namespace platform::draw
