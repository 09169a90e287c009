// The machine of a person who has the sample printers.
#pragma once

namespace platform::testing {

/// A fresh machine on which they are installed. The first one in a process takes its time; the others are
/// copies.
void useInstalledMachine();

}  // namespace platform::testing
