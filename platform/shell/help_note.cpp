#include "shell/help_note.h"

#include <winuser.h>

#include <fstream>

#include "kernel/machine.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "window/display.h"

namespace platform {

std::u16string topicText(std::u16string_view file, DWORD topic) {
    // "C:\\quill.chm::/popups.txt" names the texts within the file.
    const std::u16string container(file.substr(0, file.find(u"::")));
    if (container.empty()) return {};
    std::ifstream in(hostPath(container));
    const std::string heading = ".topic ", wanted = heading + std::to_string(topic);
    std::string text, line;
    while (std::getline(in, line) && line != wanted) {
    }
    while (std::getline(in, line) && !line.starts_with(heading)) text += line + '\n';
    if (!text.empty()) text.pop_back();
    return toUtf16(text);
}

void showHelpNote(HWND caller, std::u16string_view file, DWORD topic) {
    if (!window::hasDisplay()) return;
    const std::u16string name(file.substr(file.find_last_of(u'\\') + 1));
    const std::u16string place = name.empty() ? systemText(u"the printer's help") : name;
    const std::u16string text = topicText(file, topic);
    const std::u16string words = !text.empty() ? text
                                 : topic
                                     ? systemText(u"Topic %1 of %2.", {toUtf16(std::to_string(topic)), place})
                                     : systemText(u"The first page of %1.", {place});
    MessageBoxW(caller, words.c_str(), systemText(u"Help"), MB_OK | MB_ICONINFORMATION);
}

}  // namespace platform
