// Dialog templates made in memory, for tests.
#pragma once

#include "window/dialog_builder.h"

namespace platform::testing {

using window::DialogBuilder;

}  // namespace platform::testing
