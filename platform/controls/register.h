// The standard and common controls are ordinary window classes.
#pragma once

namespace platform::controls {

/// Registers every control's class. The window core calls it before it looks up the first class.
void registerClasses();

}  // namespace platform::controls
