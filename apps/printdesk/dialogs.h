// Dialogs that a job shows to tell something, such as how to put the paper back.
#pragma once

#include <functional>
#include <string>

namespace printdesk {

/// Without a display, what they would tell is written as text, and the job goes on.
void writeDialogsWithoutDisplay();
/// Until the user has closed them all, also those that the library is about to open; asks `goOn` meanwhile.
void waitForDialogs(const std::function<bool()>& goOn, const std::u16string& library = {});

}  // namespace printdesk
