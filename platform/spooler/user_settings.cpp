/*
 * Keeps one DEVMODE for each printer as a binary value, named after the printer, in a key below
 * the current user's SID; a missing value reads as an empty vector.
 */
#include "spooler/user_settings.h"

#include "kernel/users.h"
#include "registry/store.h"
#include "spooler/printers.h"

namespace platform::spooler {
namespace {

std::u16string userKey() {
    return currentUser().sid + u"\\Printers\\DevModePerUser";
}

}  // namespace

std::vector<BYTE> userDevmode(const std::u16string& printer) {
    const auto value = findValue(findKey(kUsersKey, userKey()), printer);
    return value ? wholeDevmode(value->data) : std::vector<BYTE>();
}

void keepUserDevmode(const std::u16string& printer, const std::vector<BYTE>& devmode) {
    putValue(makeKey(kUsersKey, userKey()), {printer, REG_BINARY, devmode});
}

}  // namespace platform::spooler
