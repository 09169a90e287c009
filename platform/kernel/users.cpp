/*
 * Holds who is signed in, which accounts were added and which registry accesses are refused, all
 * in one object behind one mutex. Queries answer copies, so callers keep nothing that a later
 * signIn() or reset could change under them. The user at the host is asked for separately and
 * doesn't touch this state.
 */
#include "kernel/users.h"

#include <pwd.h>
#include <unistd.h>
#include <algorithm>
#include <cstdlib>
#include <mutex>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform {
namespace {

struct People {
    std::mutex lock;
    User current;
    std::vector<Account> added;
    // The path of a key and the rights refused there and below.
    std::vector<std::pair<std::u16string, ACCESS_MASK>> refused;
};

People& people() {
    // Made at the first call and never deleted, so it can be used while static objects are still
    // being set up or already destroyed.
    static auto* const all = new People;
    return *all;
}

const bool registered = onReset([] {
    std::lock_guard guard(people().lock);
    people().current = {};
    people().added.clear();
    people().refused.clear();
});

const Account kWellKnown[] = {
    {u"S-1-1-0", u"Everyone", u"", SidTypeWellKnownGroup},
    {u"S-1-3-0", u"CREATOR OWNER", u"", SidTypeWellKnownGroup},
    {u"S-1-5-11", u"Authenticated Users", u"NT AUTHORITY", SidTypeWellKnownGroup},
    {u"S-1-5-18", u"SYSTEM", u"NT AUTHORITY", SidTypeWellKnownGroup},
    {u"S-1-5-32-544", u"Administrators", u"BUILTIN", SidTypeAlias},
    {u"S-1-5-32-545", u"Users", u"BUILTIN", SidTypeAlias},
    {u"S-1-5-32-550", u"Print Operators", u"BUILTIN", SidTypeAlias},
};

}  // namespace

std::u16string hostUserName() {
    const passwd* const person = ::getpwuid(::geteuid());
    // USER is only asked when the effective user has no entry in the password database.
    const char* const name = person ? person->pw_name : std::getenv("USER");
    return name ? toUtf16(name) : std::u16string();
}

User currentUser() {
    std::lock_guard guard(people().lock);
    return people().current;
}

std::vector<Account> accounts() {
    std::lock_guard guard(people().lock);
    std::vector<Account> all(std::begin(kWellKnown), std::end(kWellKnown));
    all.insert(all.end(), people().added.begin(), people().added.end());
    // Built anew in each call, so the list follows signIn(); the current user comes last.
    all.push_back({people().current.sid, people().current.name, u"", SidTypeUser});
    return all;
}

bool accessRefused(std::u16string_view keyPath, ACCESS_MASK access) {
    std::lock_guard guard(people().lock);
    return std::any_of(people().refused.begin(), people().refused.end(), [&](const auto& rule) {
        const std::u16string& path = rule.first;
        // The path must end where the rule does or go on with a backslash: a rule for "Software\X"
        // covers "Software\X\Y" but not "Software\XY".
        const bool below =
            keyPath.size() == path.size() || (keyPath.size() > path.size() && keyPath[path.size()] == u'\\');
        // One right in common is enough to refuse the whole request; a request for no rights at
        // all is never refused.
        return (rule.second & access) != 0 && below && equalNoCase(keyPath.substr(0, path.size()), path);
    });
}

void signIn(User user) {
    std::lock_guard guard(people().lock);
    people().current = std::move(user);
}

void addAccount(Account account) {
    std::lock_guard guard(people().lock);
    people().added.push_back(std::move(account));
}

void refuseKey(std::u16string path, ACCESS_MASK access) {
    std::lock_guard guard(people().lock);
    people().refused.emplace_back(std::move(path), access);
}

}  // namespace platform
