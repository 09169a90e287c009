// Property sheets without a window: set up, applied and closed at once, for installation and settings
// exchange.
#pragma once

namespace platform::window {

/// While one lives, property sheets of this thread confirm themselves: their pages are created and applied
/// as after OK, and nothing is shown. Message boxes take the answer that Enter would give.
class Unattended {
public:
    Unattended();
    ~Unattended();
    Unattended(const Unattended&) = delete;
    Unattended& operator=(const Unattended&) = delete;
};
bool isUnattended();

}  // namespace platform::window
