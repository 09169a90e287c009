// Access lists and security descriptors, as calls that create things take them.
#pragma once

#include <windows.h>

// An access list: this header, then the entries, each with its header, an access mask and an account.
struct ACL {
    BYTE AclRevision;
    BYTE Sbz1;
    WORD AclSize;
    WORD AceCount;
    WORD Sbz2;
};
inline constexpr BYTE ACL_REVISION = 2;
struct ACE_HEADER {
    BYTE AceType;
    BYTE AceFlags;
    WORD AceSize;
};
inline constexpr BYTE ACCESS_ALLOWED_ACE_TYPE = 0;
struct SECURITY_DESCRIPTOR {
    BYTE Revision;
    BYTE Sbz1;
    WORD Control;
    PSID Owner;
    PSID Group;
    PACL Sacl;
    PACL Dacl;
};
inline constexpr BYTE SECURITY_DESCRIPTOR_REVISION = 1;
inline constexpr WORD SE_DACL_PRESENT = 0x0004;
