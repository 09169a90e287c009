// What stands in for a help viewer: a note with the topic's text. It reads the texts of pop-ups alone, and
// names topic and file when there are none.
#pragma once

#include <windef.h>

#include <string>

namespace platform {

/// The lines between ".topic 15284" and the next topic; empty when the file has no such topic.
std::u16string topicText(std::u16string_view file, DWORD topic);

/// Shows nothing without a display.
void showHelpNote(HWND caller, std::u16string_view file, DWORD topic);

}  // namespace platform
