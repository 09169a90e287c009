// Every test program: no display, and a machine of its own that goes with the process.
#include <gtest/gtest.h>
#include <cstdlib>

#include "kernel/machine.h"

// The font library keeps what it has read until the process ends.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    testing::InitGoogleTest(&count, arguments);
    platform::useMachineFolder({});
    return RUN_ALL_TESTS();
}
