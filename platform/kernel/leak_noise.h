// What a leak checker passes over in every program here. To be included once, by the file with main().
#pragma once

extern "C" {
/// The font library keeps what it has read until the process ends.
__attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}
__attribute__((visibility("default"))) const char* __lsan_default_options() {
    return "print_suppressions=0";
}
}
