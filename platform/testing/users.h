// Tests choose who works at the machine and what is refused; a fresh machine forgets it.
#pragma once

#include "registry/users.h"

namespace platform::testing {

/// From now on HKEY_CURRENT_USER, access rights and the user's name are this user's.
void signIn(User user);
/// A user without rights to administer printers or to write the machine's settings.
User plainUser();
void addAccount(Account account);

/// Refuses access to a key and everything below it, such as u"HKEY_CURRENT_USER\\Software\\X". Only the
/// rights named are refused.
void refuseKey(std::u16string path, ACCESS_MASK access = 0xFFFFFFFF);

}  // namespace platform::testing
