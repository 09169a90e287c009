// Printers come from the driver disk: their files go to the system's folders, they themselves to the store.
#pragma once

#include <functional>

namespace platform::spooler {

/// Installs what the driver disk describes: new printers appear, those that exist keep their settings, files
/// that have changed on the disk are renewed. May be stopped at any moment and does the rest the next time.
/// Throws std::runtime_error that says which file is missing or damaged.
void installPrinters();

/// For the start of a program: installs on a machine without printers, and later only when something on the
/// driver disk has changed. Removes what programs left behind that were ended. Calls `onWaiting` when another
/// program has been installing for some seconds, and throws when that doesn't end.
void ensureInstalled(const std::function<void()>& onWaiting = {});

}  // namespace platform::spooler
