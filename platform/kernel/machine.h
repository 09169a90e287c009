// The machine that the platform plays: where its drives lie, and how a test starts it afresh.
#pragma once

#include <filesystem>
#include <functional>
#include <string>

namespace platform {

/// The folder that holds this machine: the drives ("c", ...) and the store of registry and printer data.
/// Taken from the environment variable PRINTDESK_HOME, else a folder in the user's data directory. Throws
/// std::runtime_error when there is none that is his alone.
std::filesystem::path machineFolder();
/// Another folder from now on; an empty one makes a temporary folder that goes with the process, with the
/// store in memory. Runs every registered reset.
void useMachineFolder(const std::filesystem::path& folder);
/// Which machine of this process it is. What still runs from an earlier one changes nothing on this one.
unsigned machineNumber();

/// Ends the process as the platform does: its other threads stop where they are, and nothing of theirs is
/// torn down under them. A temporary machine goes with it. Leaks found by a leak checker make the result a
/// failure.
[[noreturn]] void endProcess(int result);

/// Whether the store of this machine lives in memory only.
bool storeInMemory();

/// The folder with the drivers to install: the three libraries and the printers' description files, as on
/// an installation disk. The environment variable PRINTDESK_DRIVERS, else "../drivers" beside the program.
std::filesystem::path driverDisk();

/// Work to do when the machine changes: each module puts its own state back as after starting.
/// Call from a static initialiser: `static const bool registered = platform::onReset([] { ... });`
bool onReset(std::function<void()> reset);

/// The file behind a path of the platform: drive letters, backslashes, names in any case. For a file that
/// doesn't exist yet, the place where it would be made.
std::filesystem::path hostPath(std::u16string_view path);
/// The entry of a host's folder whose name matches but for case, else the place for that name.
std::filesystem::path fileIn(const std::filesystem::path& folder, std::u16string_view name);

}  // namespace platform
