// Windows as a test uses them: found by their titles, clicked, typed into, looked at.
#pragma once

#include "window/automation.h"

namespace platform::testing {

using namespace automation;

}  // namespace platform::testing
