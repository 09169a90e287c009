// What a process needs for a moment lies in a folder of its own, which goes with it.
#pragma once

#include <string>

namespace platform {

/// "C:\WINDOWS\Temp\NAME": this process's.
std::u16string tempFolder();
void dropTempFolder();
/// For the start of a program: removes what processes left behind that were ended before they could tidy up.
void removeAbandonedFiles();

}  // namespace platform
