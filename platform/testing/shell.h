// What was asked of the shell, as tests see it.
#pragma once

#include "shell/shell.h"

namespace platform::testing {

using platform::failShellStarts;
using platform::helpRequests;
using platform::shellStarts;

}  // namespace platform::testing
