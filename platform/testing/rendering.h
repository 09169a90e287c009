// Printed sheets for tests: which side got which page, where and under which settings, and what passed
// between the print processor and the rendering side, whose answers a test may take over.
#pragma once

#include "spooler/rendering/print_log.h"
