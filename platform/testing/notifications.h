// The user's desktop behind notification channels, as tests want it to behave.
#pragma once

#include "spooler/notifications/desktop.h"
