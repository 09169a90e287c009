// What stands in for a help viewer: a note that names the topic and the file it would show.
#pragma once

#include <windef.h>

#include <string>

namespace platform {

/// Shows nothing without a display.
void showHelpNote(HWND caller, std::u16string_view file, DWORD topic);

}  // namespace platform
