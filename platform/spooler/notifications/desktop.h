// How the user's desktop behind notification channels behaves, and what it was asked.
#pragma once

#include <windef.h>

#include <string>
#include <vector>

namespace platform {

enum class NotificationHost {
    Run,               // loads the library and calls its entry point
    Answer,            // answers with a text
    PressButton,       // answers as a message box whose button was pressed
    CloseWithoutData,  // closes the channel, as when the user logs off
    Refuse,            // sending fails
    Silent,            // never answers
};
struct NotificationScript {
    NotificationHost host = NotificationHost::Run;
    std::u16string text;
    int button = 1;
};
/// useNotificationHost({NotificationHost::Answer, u"OK"});
void useNotificationHost(NotificationScript script);

struct SentNotification {
    std::u16string printer;
    std::u16string xml;
    std::u16string library;
    std::string entryPoint;
    std::vector<BYTE> block;  // what follows the XML text
};
std::vector<SentNotification> sentNotifications();

// --- for the host itself
NotificationScript notificationScript();
void noteNotification(SentNotification notification);

}  // namespace platform
