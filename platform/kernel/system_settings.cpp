/*
 * Keeps one set of system settings for the whole process behind a mutex: readers get a copy,
 * useSystem() replaces the whole set, and a reset puts the defaults back.
 */
#include "kernel/system_settings.h"

#include <mutex>

#include "kernel/machine.h"

namespace platform {
namespace {

struct Settings {
    std::mutex lock;
    SystemSettings values;
};
Settings& settings() {
    static auto* const one = new Settings;
    return *one;
}
const bool registered = onReset([] { useSystem({}); });

}  // namespace

SystemSettings systemSettings() {
    std::lock_guard guard(settings().lock);
    return settings().values;
}

void useSystem(SystemSettings values) {
    std::lock_guard guard(settings().lock);
    settings().values = std::move(values);
}

}  // namespace platform
