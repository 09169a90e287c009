#include "spooler/user_settings.h"

#include <wingdi.h>

#include "registry/store.h"
#include "registry/users.h"

namespace platform::spooler {
namespace {

std::u16string userKey() {
    return currentUser().sid + u"\\Printers\\DevModePerUser";
}

}  // namespace

std::vector<BYTE> userDevmode(const std::u16string& printer) {
    const auto value = findValue(findKey(kUsersKey, userKey()), printer);
    if (!value || value->data.size() < sizeof(DEVMODEW)) return {};
    // Users can write what they like there.
    const auto& devmode = *reinterpret_cast<const DEVMODEW*>(value->data.data());
    const std::size_t claimed = std::size_t{devmode.dmSize} + devmode.dmDriverExtra;
    return claimed <= value->data.size() ? value->data : std::vector<BYTE>();
}

void keepUserDevmode(const std::u16string& printer, const std::vector<BYTE>& devmode) {
    putValue(makeKey(kUsersKey, userKey()), {printer, REG_BINARY, devmode});
}

}  // namespace platform::spooler
