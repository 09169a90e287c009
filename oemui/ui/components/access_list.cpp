#include "components/access_list.h"

#include <sddl.h>
#include <cstring>

BOOL CAclBuilder::addAllowed(const WCHAR* account, ACCESS_MASK access, const WCHAR* system) {
    BYTE sid[68];  // the longest there is
    WCHAR domain[256];
    DWORD sidBytes = sizeof sid, domainCharacters = std::size(domain);
    SID_NAME_USE use;
    if (!account || !LookupAccountNameW(system, account, sid, &sidBytes, domain, &domainCharacters, &use))
        return FALSE;
    const DWORD length = GetLengthSid(sid);
    const ACE_HEADER header{ACCESS_ALLOWED_ACE_TYPE, 0,
                            static_cast<WORD>(sizeof header + sizeof access + length)};
    const auto append = [&](const void* data, std::size_t bytes) {
        const auto* const first = static_cast<const BYTE*>(data);
        entries.insert(entries.end(), first, first + bytes);
    };
    append(&header, sizeof header);
    append(&access, sizeof access);
    append(sid, length);
    ++count;
    return TRUE;
}

ACL* CAclBuilder::buildAcl() {
    const ACL header{ACL_REVISION, 0, static_cast<WORD>(sizeof header + entries.size()), count, 0};
    list.resize(sizeof header);
    std::memcpy(list.data(), &header, sizeof header);
    list.insert(list.end(), entries.begin(), entries.end());
    return reinterpret_cast<ACL*>(list.data());
}

CSecurityAttr::CSecurityAttr(ACL* access)
    : descriptor{SECURITY_DESCRIPTOR_REVISION, 0, SE_DACL_PRESENT, nullptr, nullptr, nullptr, access},
      attributes{sizeof attributes, &descriptor, FALSE} {}
