// Dialogs that a job shows to tell something, such as how to put the paper back.
#pragma once

#include <functional>

namespace printdesk {

/// Without a display, what they would tell is written as text, and the job goes on.
void writeDialogsWithoutDisplay();
/// Until the user has closed them all; asks `goOn` meanwhile. One that is due may still have to open.
void waitForDialogs(const std::function<bool()>& goOn, bool isOneDue = false);

}  // namespace printdesk
