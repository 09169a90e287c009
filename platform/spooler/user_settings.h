// The settings with which a user's documents start on a printer, when the user has chosen some.
#pragma once

#include <windef.h>

#include <string>
#include <vector>

namespace platform::spooler {

/// A whole DEVMODE of the current user, or nothing.
std::vector<BYTE> userDevmode(const std::u16string& printer);
void keepUserDevmode(const std::u16string& printer, const std::vector<BYTE>& devmode);

}  // namespace platform::spooler
