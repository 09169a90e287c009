#include "controls/clipboard.h"

#include <mutex>

#include <QClipboard>
#include <QGuiApplication>

#include "kernel/machine.h"
#include "window/display.h"

namespace platform::controls {

namespace {

std::mutex access;
std::u16string content;  // without a display

const bool registered = platform::onReset([] {
    const std::lock_guard lock(access);
    content.clear();
});

/// The desktop's clipboard belongs to the display's thread, which never waits for a window of ours.
template <class Work>
void onDesktop(Work work) {
    QMetaObject::invokeMethod(
        qApp, [&] { work(*QGuiApplication::clipboard()); }, Qt::BlockingQueuedConnection);
}

}  // namespace

std::u16string clipboardText() {
    if (!window::hasDisplay()) {
        const std::lock_guard lock(access);
        return content;
    }
    QString text;
    onDesktop([&](const QClipboard& clipboard) { text = clipboard.text(); });
    // Programs there end lines in their own way, and some end the text with a zero.
    text = text.left(text.indexOf(QChar::Null));
    text.replace(QLatin1String("\r\n"), QLatin1String("\n")).replace(u'\r', u'\n');
    return text.replace(u'\n', QLatin1String("\r\n")).toStdU16String();
}

void setClipboardText(std::u16string text) {
    if (!window::hasDisplay()) {
        const std::lock_guard lock(access);
        content = std::move(text);
        return;
    }
    onDesktop([&](QClipboard& clipboard) {
        clipboard.setText(
            QString::fromStdU16String(text).replace(QLatin1String("\r\n"), QLatin1String("\n")));
    });
}

}  // namespace platform::controls
