// What tests may set and read of the machine: version, languages, clock, libraries, processes, memory.
// Everything is back to its start after platform::useMachineFolder().
#pragma once

#include "kernel/access_lists.h"
#include "kernel/clock.h"
#include "kernel/errors.h"
#include "kernel/files.h"
#include "kernel/memory.h"
#include "kernel/modules.h"
#include "kernel/system_settings.h"
#include "kernel/threads.h"
#include "shell/processes.h"
