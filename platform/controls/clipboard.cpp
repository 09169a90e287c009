#include "controls/clipboard.h"

#include <mutex>

#include "kernel/machine.h"

namespace platform::controls {

namespace {

std::mutex access;
std::u16string content;

const bool registered = platform::onReset([] { setClipboardText({}); });

}  // namespace

std::u16string clipboardText() {
    const std::lock_guard lock(access);
    return content;
}

void setClipboardText(std::u16string text) {
    const std::lock_guard lock(access);
    content = std::move(text);
}

}  // namespace platform::controls
