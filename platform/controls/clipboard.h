// What was cut or copied last, for all edit boxes of the machine.
#pragma once

#include <string>

namespace platform::controls {

std::u16string clipboardText();
void setClipboardText(std::u16string text);

}  // namespace platform::controls
