// Printing without a print processor of the printer's own.
#pragma once

#include <winsplp.h>

#include <functional>
#include <string>

namespace platform::spooler {

/// Plays each page of the job on a side of its own. `mayGoOn` is asked before each, and may take its time.
bool printPlainPages(std::u16string port, DEVMODEW* devmode, std::u16string job,
                     const std::function<bool()>& mayGoOn);

}  // namespace platform::spooler
