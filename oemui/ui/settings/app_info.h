// The program that calls the driver: its names, and what the driver must do differently for it.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

inline constexpr WCHAR kSpooler[] = u"spoolsv.exe";
inline constexpr WCHAR kPrintersFolder[] = u"explorer.exe";
/// Whether that program is the one that calls.
bool isCalledBy(std::u16string_view program);

class AppInfo {
public:
    /// Reads what can be known about the current process; FALSE when some of it is missing.
    BOOL open();

    /// The bits of a known application, 0 for any other.
    DWORD appFlags();
    /// For an 8-bit file name.
    static DWORD appFlagsOf(std::string_view fileName);

    const std::string& moduleFileName() const { return fileName; }             // UTF-8, without a folder
    const std::u16string& modulePath() const { return path; }                  // whole
    const std::u16string& versionString() const { return description; }        // how its maker describes it
    const std::u16string& groupNames(int part) const { return groups[part]; }  // the user's, in two parts

private:
    bool readGroups();

    std::string fileName;
    std::u16string path;
    std::u16string baseName;  // upper case, without extension
    std::u16string description;
    std::u16string groups[2];
    std::optional<DWORD> flags;
};
