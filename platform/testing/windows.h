// Windows as a test uses them: found by their titles, clicked, typed into, looked at.
#pragma once

#include <cstdlib>
#include <string>

#include "window/automation.h"

namespace platform::testing {

using namespace automation;

/// For whoever wants to see what a test sees: with PICTURES=FOLDER in the environment, the window as it is
/// now lies there as NAME.png.
inline void keepPicture(HWND window, const std::string& name) {
    if (const char* const folder = std::getenv("PICTURES"))
        savePicture(window, std::string(folder) + "/" + name + ".png");
}

}  // namespace platform::testing
