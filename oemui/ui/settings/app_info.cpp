/*
 * Works out which program this code runs in and which bits apply to it. AppInfo::open() takes the
 * path of the process's executable and derives the names and the description from it; the user's
 * groups come last, from the registry. It stops at the first part that fails and keeps what it had
 * read till then, so after FALSE the getters still give that much. appFlags() looks up the name
 * that open() found, so open() has to come first, while appFlagsOf() takes a name from elsewhere
 * and needs no object.
 */
#include "settings/app_info.h"

#include <sddl.h>
#include <winver.h>
#include <vector>

#include "owned.h"
#include "registry_value.h"
#include "text.h"

namespace {
constexpr DWORD kAnyVersion = 0xFFFFFFFF;
struct KnownApplication {
    const WCHAR* name;  // compared as it stands with an upper-case name
    DWORD versionA;
    DWORD versionB;
    DWORD bits;
};
constexpr KnownApplication kKnownApplications[] = {
    {u"QUARKXPRESS", kAnyVersion, kAnyVersion, 0x00000020},
    {u"PHOTOED", kAnyVersion, kAnyVersion, 0x00000020},
    {u"QW", kAnyVersion, kAnyVersion, 0x00000020},
    {u"qw", kAnyVersion, kAnyVersion, 0x00000020},
    {u"QUARKXPRESS PASSPORT", kAnyVersion, kAnyVersion, 0x00000020},
    {u"EXCEL", kAnyVersion, kAnyVersion, 0x80008000},
    {u"PHOTOPNT", kAnyVersion, kAnyVersion, 0x00001000},
    {u"PHOTOSHP", kAnyVersion, kAnyVersion, 0x200B0001},
    {u"PHOTOSHOP", kAnyVersion, kAnyVersion, 0x200B0001},
    {u"POWERPNT", kAnyVersion, kAnyVersion, 0x80001000},
    {u"ACRORD32", kAnyVersion, kAnyVersion, 0x00000200},
    {u"ACROBAT", kAnyVersion, kAnyVersion, 0x0E020000},
    {u"ACAD", kAnyVersion, kAnyVersion, 0x00000100},
    {u"devcaps2", kAnyVersion, kAnyVersion, 0x00010000},
    {u"NOTEPAD", 0x0003000A, kAnyVersion, 0x0C000002},
    {u"NOTEPAD", 0x0003000B, 0x0000FFFF, 0x0C000002},
    {u"CORELDRW", kAnyVersion, kAnyVersion, 0x0C030090},
    {u"SPOOLSV", kAnyVersion, kAnyVersion, 0x20004000},
    {u"WINWORD", kAnyVersion, kAnyVersion, 0x9C000200},
    {u"MSPUB", kAnyVersion, kAnyVersion, 0x80000000},
    {u"MSACCESS", kAnyVersion, kAnyVersion, 0x10000200},
    {u"ADOBE_IL", 0x00040000, 0, 0x0C210000},
    {u"FREEHAND 8", kAnyVersion, kAnyVersion, 0x00010018},
    {u"FREEHAND 9", kAnyVersion, kAnyVersion, 0x00010018},
    {u"ILLUSTRA", 0x0004000A, 0, 0x0C210021},
    {u"ILLUSTRA", kAnyVersion, kAnyVersion, 0x00010021},
    {u"ImageReady", kAnyVersion, kAnyVersion, 0x00010000},
    {u"MAPINFOW", kAnyVersion, kAnyVersion, 0x00010000},
    {u"VectorWorks Viewer", kAnyVersion, kAnyVersion, 0x00010000},
    {u"InDesign", kAnyVersion, kAnyVersion, 0x00010000},
    {u"OUTLOOK", kAnyVersion, kAnyVersion, 0x40000000},
};

// Nobody tells the version of a caller, so only rows for any version can match.
DWORD bitsOf(std::u16string_view name) {
    // The first row that matches wins. Of the two for ILLUSTRA the first names versions and is
    // passed over, so the answer is 0x00010021.
    for (const KnownApplication& known : kKnownApplications)
        if (known.versionA == kAnyVersion && known.versionB == kAnyVersion && name == known.name)
            return known.bits;
    return 0;
}

/// How the maker of a program describes it, in the first language of its version record.
std::optional<std::u16string> descriptionOf(const std::u16string& path) {
    DWORD ignored = 0;
    // The size is 0 for a file without a version record, which leaves the vector empty.
    std::vector<BYTE> record(GetFileVersionInfoSizeW(path.c_str(), &ignored));
    if (record.empty() ||
        !GetFileVersionInfoW(path.c_str(), 0, static_cast<DWORD>(record.size()), record.data()))
        return {};
    void* value = nullptr;
    UINT length = 0;
    WORD language = 1033, codePage = 1252;
    // This length is in bytes, and one pair of language and code page takes 4. Without a pair the
    // defaults stay: 1033 and 1252 make 040904e4 in the name below.
    if (VerQueryValueW(record.data(), u"\\VarFileInfo\\Translation", &value, &length) && length >= 4) {
        language = static_cast<const WORD*>(value)[0];
        codePage = static_cast<const WORD*>(value)[1];
    }
    const std::u16string name =
        formatText(u"\\StringFileInfo\\%04x%04x\\FileDescription", {DWORD{language}, DWORD{codePage}});
    if (!VerQueryValueW(record.data(), name.c_str(), &value, &length) || !value) return {};
    // The value points into the record, which goes when this returns, so the text is copied.
    return std::u16string(textWithin(static_cast<const WCHAR*>(value), length));
}

/// Nothing for an account that isn't a group.
std::optional<std::u16string> groupName(const std::u16string& sidText) {
    PSID sid = nullptr;
    if (!ConvertStringSidToSidW(sidText.c_str(), &sid)) return {};
    // Windows allocates the SID and leaves it to the caller to free; the owner covers every way
    // out below.
    const LocalBlock<void> owned(sid);
    WCHAR name[520], domain[520];
    DWORD nameSize = std::size(name), domainSize = std::size(domain);
    SID_NAME_USE use;
    // Local groups and well-known ones such as Everyone have other types, so they give nothing
    // either.
    if (!LookupAccountSidW(nullptr, sid, name, &nameSize, domain, &domainSize, &use) || use != SidTypeGroup)
        return {};
    return std::u16string(textIn(name));
}
}  // namespace

bool isCalledBy(std::u16string_view program) {
    WCHAR path[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, path, MAX_PATH);
    const std::u16string_view caller = textIn(path);
    // Without a backslash rfind() gives npos, and npos + 1 is 0, so the whole text is compared.
    return equalNoCase(caller.substr(caller.rfind(u'\\') + 1), program);
}

// Starts from an empty object, because readGroups() appends to its parts and appFlags() keeps its
// first answer; otherwise a second call would mix old and new.
BOOL AppInfo::open() {
    *this = AppInfo();
    WCHAR buffer[MAX_PATH];
    const DWORD length = GetModuleFileNameW(nullptr, buffer, MAX_PATH);
    if (length == 0) return FALSE;
    path.assign(textIn(buffer));
    const std::size_t folderEnd = path.rfind(u'\\');
    if (folderEnd == path.npos) return FALSE;
    const std::u16string name = path.substr(folderEnd + 1);
    fileName = narrow(name, CP_UTF8).value_or(std::string());
    const std::size_t extension = name.rfind(u'.');
    if (extension == name.npos) return FALSE;
    baseName = name.substr(0, extension);
    CharUpperW(baseName.data());
    const auto found = descriptionOf(path);
    if (!found) return FALSE;
    description = found->substr(0, MAX_PATH - 1);
    return readGroups();
}

// Each part goes into a field of ten characters, so a long name ends the list.
bool AppInfo::readGroups() {
    constexpr std::size_t kLongest = 9;
    RegistryKey key;
    if (RegOpenKeyExW(HKEY_CURRENT_USER,
                      u"Software\\Microsoft\\Windows\\CurrentVersion\\Group Policy\\GroupMembership", 0,
                      KEY_QUERY_VALUE, key.receive()) != ERROR_SUCCESS)
        return false;
    const auto count = readRegistryValue(key.get(), u"Count");
    bool taken = false;
    for (DWORD i = 0; i < (count ? count->number().value_or(0) : 0); ++i) {
        const auto sid = readRegistryValue(key.get(), formatText(u"Group%u", {i}).c_str());
        // A value that can't be read ends the list, while an account that isn't a group is only
        // skipped.
        if (!sid) break;
        const auto name = groupName(sid->text());
        if (!name) continue;
        // One character is counted for the separator. After "Staff" there is room for "Lab" (5 + 1
        // + 3 = 9), but not for "Admin" (5 + 1 + 5 = 11), which goes to the second part.
        const auto hasRoom = [&](const std::u16string& part) {
            return part.size() + 1 + name->size() <= kLongest;
        };
        std::u16string* const part = hasRoom(groups[0])   ? &groups[0]
                                     : hasRoom(groups[1]) ? &groups[1]
                                                          : nullptr;
        if (!part) break;
        if (i != 0) *part += u';';
        *part += *name;
        taken = true;
    }
    return taken;
}

DWORD AppInfo::appFlags() {
    if (!flags) flags = bitsOf(baseName);
    return *flags;
}

DWORD AppInfo::appFlagsOf(std::string_view name) {
    std::u16string wide = widen(name).value_or(std::u16string());
    // Only a name with an extension is turned to upper case: "excel.exe" becomes EXCEL and finds
    // its row, while "qw" is compared as it stands.
    if (const std::size_t extension = wide.rfind(u'.'); extension != wide.npos) {
        wide.resize(extension);
        CharUpperW(wide.data());
    }
    return bitsOf(wide);
}
