#include "shell/help_note.h"

#include <winuser.h>

#include "kernel/text.h"
#include "window/display.h"

namespace platform {

void showHelpNote(HWND caller, std::u16string_view file, DWORD topic) {
    if (!window::hasDisplay()) return;
    const std::u16string name(file.substr(file.find_last_of(u'\\') + 1));
    const std::u16string place = name.empty() ? u"the printer's help" : name;
    const std::u16string words = topic ? u"Topic " + toUtf16(std::to_string(topic)) + u" of " + place + u"."
                                       : u"The first page of " + place + u".";
    MessageBoxW(caller, words.c_str(), u"Help", MB_OK | MB_ICONINFORMATION);
}

}  // namespace platform
