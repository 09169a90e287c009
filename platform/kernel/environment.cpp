// The process's environment: what the host's holds at the start, then as it is changed.
#include <windows.h>

#include <unistd.h>
#include <map>
#include <mutex>
#include <optional>

#include "kernel/copy_text.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/system_settings.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "kernel/users.h"

using namespace platform;

namespace {

using Variables = std::map<std::u16string, std::u16string>;  // by name in small letters

Variables freshVariables() {
    Variables all;
    const auto put = [&](std::u16string_view name, std::u16string_view value) {
        all[foldCase(name)] = value;
    };
    for (char** entry = environ; entry && *entry; ++entry) {
        const std::u16string text = toUtf16(*entry);
        const std::size_t equals = text.find(u'=');
        if (equals != std::u16string::npos && equals != 0)
            put(text.substr(0, equals), text.substr(equals + 1));
    }
    put(u"SystemRoot", kWindowsFolder);
    put(u"windir", kWindowsFolder);
    put(u"SystemDrive", u"C:");
    for (const char16_t* const followed : {u"username", u"temp", u"tmp"}) all.erase(followed);  // the host's
    return all;
}

struct Environment {
    std::mutex lock;
    Variables variables = freshVariables();
};
Environment& environment() {
    static auto* const one = new Environment;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(environment().lock);
    environment().variables = freshVariables();
});

std::optional<std::u16string> valueOf(std::u16string_view name) {
    const auto found = environment().variables.find(foldCase(name));
    if (found != environment().variables.end()) return found->second;
    // These follow the process and whoever has signed in, unless somebody sets them.
    if (equalNoCase(name, u"USERNAME")) return currentUser().name;
    if (equalNoCase(name, u"TEMP") || equalNoCase(name, u"TMP")) return tempFolder();
    if (equalNoCase(name, u"COMPUTERNAME")) return systemSettings().computerName;
    return std::nullopt;
}

}  // namespace

DWORD GetEnvironmentVariableW(LPCWSTR name, LPWSTR buffer, DWORD characters) {
    std::lock_guard guard(environment().lock);
    const auto value = valueOf(viewOf(name));
    if (!value) return SetLastError(ERROR_ENVVAR_NOT_FOUND), 0;
    SetLastError(ERROR_SUCCESS);  // an empty value answers 0 as well
    return copyWhole(*value, buffer, characters);
}

BOOL SetEnvironmentVariableW(LPCWSTR name, LPCWSTR value) {
    const std::u16string_view text = viewOf(name);
    if (text.empty() || text.find(u'=') != std::u16string_view::npos)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    std::lock_guard guard(environment().lock);
    if (value)
        environment().variables[foldCase(text)] = value;
    else
        environment().variables.erase(foldCase(text));
    return TRUE;
}
