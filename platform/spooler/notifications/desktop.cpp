#include "spooler/notifications/desktop.h"

#include <mutex>

#include "kernel/machine.h"

namespace platform {
namespace {

struct Desktop {
    std::mutex lock;
    NotificationScript script;
    std::vector<SentNotification> sent;
};
Desktop& desktop() {
    static auto* const one = new Desktop;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(desktop().lock);
    desktop().script = {};
    desktop().sent.clear();
});

}  // namespace

void useNotificationHost(NotificationScript script) {
    std::lock_guard guard(desktop().lock);
    desktop().script = std::move(script);
}

std::vector<SentNotification> sentNotifications() {
    std::lock_guard guard(desktop().lock);
    return desktop().sent;
}

NotificationScript notificationScript() {
    std::lock_guard guard(desktop().lock);
    return desktop().script;
}

void noteNotification(SentNotification notification) {
    std::lock_guard guard(desktop().lock);
    desktop().sent.push_back(std::move(notification));
    // A program that prints all day isn't a test.
    if (desktop().sent.size() > 100) desktop().sent.erase(desktop().sent.begin());
}

}  // namespace platform
