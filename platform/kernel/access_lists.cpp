#include "kernel/access_lists.h"

#include <aclapi.h>
#include <sddl.h>
#include <sys/stat.h>

#include <cstring>
#include <map>
#include <mutex>

#include "kernel/machine.h"
#include "kernel/users.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

struct Lists {
    std::mutex lock;
    std::map<std::pair<dev_t, ino_t>, std::vector<Access>> known;  // files keep theirs when they are renamed
};
Lists& lists() {
    static auto* const one = new Lists;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(lists().lock);
    lists().known.clear();
});

std::pair<dev_t, ino_t> numberOf(const fs::path& file) {
    struct stat found {};
    return ::stat(file.c_str(), &found) == 0 ? std::pair(found.st_dev, found.st_ino)
                                             : std::pair<dev_t, ino_t>();
}

std::u16string accountOf(PSID sid) {
    LPWSTR text = nullptr;
    if (!ConvertSidToStringSidW(sid, &text)) return {};
    const std::u16string identifier = text;
    LocalFree(text);
    for (const Account& account : accounts())
        if (account.sid == identifier) return account.name;
    return identifier;
}

std::vector<Access> entriesOf(const ACL& list) {
    struct Head {
        ACE_HEADER header;
        DWORD mask;
    };
    std::vector<Access> entries;
    const auto* at = reinterpret_cast<const BYTE*>(&list) + sizeof list;
    for (WORD i = 0; i < list.AceCount; ++i) {
        Head head;
        std::memcpy(&head, at, sizeof head);
        entries.push_back({accountOf(const_cast<BYTE*>(at + sizeof head)), head.mask,
                           head.header.AceType == ACCESS_ALLOWED_ACE_TYPE});
        at += head.header.AceSize;
    }
    return entries;
}

}  // namespace

void keepAccessList(const fs::path& made, LPSECURITY_ATTRIBUTES security) {
    const auto* const given =
        security ? static_cast<const SECURITY_DESCRIPTOR*>(security->lpSecurityDescriptor) : nullptr;
    std::lock_guard guard(lists().lock);
    std::vector<Access>& entries = lists().known[numberOf(made)];
    entries.clear();
    if (!given || !(given->Control & SE_DACL_PRESENT)) return;
    if (given->Dacl)
        entries = entriesOf(*given->Dacl);
    else
        entries = {{u"Everyone", GENERIC_ALL, true}};  // no list keeps nobody out
}

void passAccessListOn(const fs::path& from, const fs::path& to) {
    std::lock_guard guard(lists().lock);
    lists().known[numberOf(to)] = lists().known[numberOf(from)];
}

std::vector<Access> accessOf(std::u16string_view path) {
    std::lock_guard guard(lists().lock);
    const auto found = lists().known.find(numberOf(hostPath(path)));
    return found == lists().known.end() ? std::vector<Access>() : found->second;
}

}  // namespace platform
