// The machine of a person who has the sample printers.
#pragma once

#include <filesystem>

namespace platform::testing {

/// A fresh machine on which they are installed: a copy of the one that the build keeps beside the driver disk.
void useInstalledMachine();
/// Makes that one. Installing takes its time, so it happens once a build.
void keepInstalledMachine(const std::filesystem::path& folder);

}  // namespace platform::testing
