// Tests choose who works at the machine and what is refused; a fresh machine forgets it.
#pragma once

#include "kernel/users.h"

namespace platform::testing {

using platform::addAccount;
using platform::refuseKey;
using platform::signIn;

/// A user without rights to administer printers or to write the machine's settings.
inline User plainUser() {
    return {.name = u"Guest",
            .sid = u"S-1-5-21-1004336348-1177238915-682003330-1002",
            .administersPrinters = false,
            .writesMachineSettings = false};
}

}  // namespace platform::testing
