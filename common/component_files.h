// The maker's other components. Their file names can be set in the section "ComponentFiles" of the driver's
// INI file; they lie in the driver's folder.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

enum class Component {
    StatusResources,  // pictures and texts of the status component
    Texts,            // the user-interface texts
    ServiceResources,
    HelpNames,      // names the help files
    UserInterface,  // the plug-in itself
    PrintProcessor,
    Preview,
    EventDialogs,  // the dialogs shown while a job prints
};
const WCHAR* componentKey(Component component);
const WCHAR* componentDefault(Component component);

/// The component's file name: the INI file's when it can be used, else the default.
std::u16string componentName(HANDLE printer, Component component);
/// Its full path; nothing when the driver's folder isn't known.
std::optional<std::u16string> componentPath(HANDLE printer, Component component);

/// A name that can't lead out of the folder it is joined to.
bool isPlainFileName(std::u16string_view name);

inline constexpr std::size_t kComponentNameSize = 30;

/// One look into the INI file of a printer's driver.
class CDriverIniFile {
public:
    /// The first dependent file of the driver with ".INI" in its name.
    BOOL BFindIniFile(HANDLE printer);
    /// name has room for 30 characters. TRUE when the INI file answered (also with the default, when it lacks
    /// the key); FALSE with the default for an answer that can't be used, and with name untouched for missing
    /// arguments, a default that is too long or when there is no INI file.
    BOOL BGetComponentFile(WCHAR* name, const WCHAR* defaultName, const WCHAR* key) const;

private:
    WCHAR path[MAX_PATH] = {};
};
