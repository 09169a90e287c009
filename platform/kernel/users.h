// Who works at the machine, what they may do, and the accounts that it knows.
#pragma once

#include <winnt.h>

#include <optional>
#include <string>
#include <vector>

namespace platform {

struct User {
    std::u16string name = u"Operator";
    std::u16string sid = u"S-1-5-21-1004336348-1177238915-682003330-1001";
    bool administersPrinters = true;
    bool writesMachineSettings = true;  // below HKEY_LOCAL_MACHINE
    std::u16string folder;              // of his files; one that has his name when this is empty
};
/// What the person who started this process is called at the host; empty when it doesn't tell.
std::u16string hostUserName();

/// An administrator, unless somebody else signs in.
User currentUser();

struct Account {
    std::u16string sid;
    std::u16string name;
    std::u16string domain;
    SID_NAME_USE use = SidTypeUser;
};
/// Well-known accounts, those that tests add, and the current user.
std::vector<Account> accounts();

/// Whether a test has this access to a key refused; the path begins with the root's name.
bool accessRefused(std::u16string_view keyPath, ACCESS_MASK access);

// --- a fresh machine forgets it
/// From now on HKEY_CURRENT_USER, access rights and the user's name are this user's.
void signIn(User user);
void addAccount(Account account);
/// Refuses access to a key and everything below it, such as u"HKEY_CURRENT_USER\\Software\\X". Only the
/// rights named are refused.
void refuseKey(std::u16string path, ACCESS_MASK access = 0xFFFFFFFF);

}  // namespace platform
