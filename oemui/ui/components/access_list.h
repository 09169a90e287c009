// Who may do what with a file or folder that the driver makes.
#pragma once

#include <aclapi.h>
#include <vector>

class CAclBuilder {
public:
    /// An account's name; FALSE when the system doesn't know it.
    BOOL addAllowed(const WCHAR* account, ACCESS_MASK access, const WCHAR* system = nullptr);
    /// Belongs to the builder, until its next call.
    ACL* buildAcl();

private:
    std::vector<BYTE> entries, list;
    WORD count = 0;
};

/// For the calls that create something; the list must live as long.
class CSecurityAttr {
public:
    explicit CSecurityAttr(ACL* list);
    CSecurityAttr(const CSecurityAttr&) = delete;
    SECURITY_ATTRIBUTES* get() { return &attributes; }

private:
    SECURITY_DESCRIPTOR descriptor;
    SECURITY_ATTRIBUTES attributes;
};
