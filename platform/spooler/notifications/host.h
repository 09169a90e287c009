// The user's desktop: shows what requests ask for and answers them.
#pragma once

#include <prnasnot.h>

#include "com/object.h"
#include "spooler/notifications/request.h"

namespace platform::spooler {

/// One conversation, as the host needs it.
struct Conversation {
    Reference<IPrintAsyncNotifyChannel> channel;
    Reference<IPrintAsyncNotifyCallback> callback;
    bool answers = true;  // false: the sender only wants to know when it is over
};

/// Begins to show the request on a thread of its own. The answer comes from another one.
HRESULT showRequest(const Conversation& conversation, NotificationRequest request);

/// The user leaves: whoever still waits for an answer that nobody will give hears that the channel closed.
void endConversations();

}  // namespace platform::spooler
