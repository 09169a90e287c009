#include "device/bidi_servers.h"

#include <algorithm>
#include <array>
#include <mutex>

#include "device/bidi_session.h"
#include "launch.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr DWORD kRegistrationTime = 60000;  // milliseconds

struct Class {
    const CLSID* id;
    const IID* interface;
};
/// What is registered together. Names that a part doesn't have are null.
struct Part {
    std::array<Class, 2> classes;
    const WCHAR* proxy;    // carries calls to a program
    const WCHAR* program;  // in place of the library, when the driver brings one
    const WCHAR* library;
};
constexpr Part kParts[] = {
    {{{{&CLSID_ZVBidiPortProbe, &IID_IZVBidiPortProbe}}}, u"terskps.dll", u"tersk.exe", u"tersk.dll"},
    {{{{&CLSID_ZVBidiChannel, &IID_IZVBidiChannel}, {&CLSID_ZVBidiRequestList, &IID_IZVBidiRequestList}}},
     nullptr,
     nullptr,
     u"wemblapi.dll"},
    {{{{&CLSID_ZVBidiObjectServer, &IID_IZVBidiObjectServer}}},
     u"gravoidps.dll",
     u"gravoid.exe",
     u"gravoid.dll"},
};

bool isRegistered(const Part& part) {
    return std::all_of(part.classes.begin(), part.classes.end(), [](const Class& one) {
        return !one.id || Component<IUnknown>(*one.id, *one.interface);
    });
}

bool callLibrary(const std::u16string& library, const char* function) {
    const Library loaded(LoadLibraryW(library.c_str()));
    const auto call =
        loaded ? reinterpret_cast<HRESULT (*)()>(GetProcAddress(loaded.get(), function)) : nullptr;
    return call && call() == S_OK;
}

bool isProgram(std::u16string_view file) {
    return containsNoCase(file, u".exe");
}
bool registerFile(const std::u16string& file) {
    return isProgram(file) ? runHidden(quoted(file) + u" -RegServer", kRegistrationTime)
                           : callLibrary(file, "DllRegisterServer");
}
bool unregisterFile(const std::u16string& file) {
    return isProgram(file) ? runHidden(quoted(file) + u" -UnregServer", kRegistrationTime)
                           : callLibrary(file, "DllUnregisterServer");
}

/// The files that register the part; nothing when one of them is missing.
std::vector<std::u16string> filesOf(const Part& part, HANDLE printer) {
    std::vector<std::u16string> files;
    if (part.proxy) files.push_back(findDependentFile(printer, part.proxy).value_or(u""));
    auto server = part.program ? findDependentFile(printer, part.program) : std::nullopt;
    if (!server) server = findDependentFile(printer, part.library);
    files.push_back(server.value_or(u""));
    if (std::find(files.begin(), files.end(), u"") != files.end()) files.clear();
    return files;
}
}  // namespace

bool FindBidiServer(HANDLE printer) {
    return std::all_of(std::begin(kParts), std::end(kParts), [&](const Part& part) {
        return !part.program || findDependentFile(printer, part.program) ||
               findDependentFile(printer, part.library);
    });
}

bool areServersRegistered() {
    return std::all_of(std::begin(kParts), std::end(kParts), isRegistered);
}

namespace {
/// A sheet may ask for alerts while its printer is being set up.
struct Registration {
    std::mutex lock;
    int users = 0;
    std::vector<std::u16string> files;  // in the order in which they were registered here
} registration;
}  // namespace

RegisteredServers::RegisteredServers(HANDLE printer) {
    const std::lock_guard guard(registration.lock);
    ++registration.users;
    for (const Part& part : kParts) {
        if (isRegistered(part)) continue;
        const std::vector<std::u16string> own = filesOf(part, printer);
        if (own.empty() || !std::all_of(own.begin(), own.end(), registerFile) || !isRegistered(part)) return;
        registration.files.insert(registration.files.end(), own.begin(), own.end());
    }
    isComplete = true;
}

/// Whatever is still there after a failure may belong to somebody else by now.
RegisteredServers::~RegisteredServers() {
    const std::lock_guard guard(registration.lock);
    if (--registration.users > 0) return;
    std::all_of(registration.files.begin(), registration.files.end(), unregisterFile);
    registration.files.clear();
}
