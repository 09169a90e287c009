// What a leak checker passes over in every program here, and how much it notes. To be included once, by the
// file with main().
#pragma once

extern "C" {
/// The font library keeps what it has read until the process ends. The desktop's library has a cache for each
/// thread, which one that is just ending may leave behind.
__attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:g_malloc0\n";
}
__attribute__((visibility("default"))) const char* __lsan_default_options() {
    return "print_suppressions=0";
}
/// The sanitizer keeps the way to each allocation for good. Whole ways make test programs grow to gigabytes.
__attribute__((visibility("default"))) const char* __asan_default_options() {
    return "malloc_context_size=12";
}
}
