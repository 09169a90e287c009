// Opening files and addresses, help and folders. Programs on the machine's disk run; what nothing here could
// open is shown, and reported as done if it is there.
#include <shellapi.h>

#include <algorithm>
#include <mutex>
#include <system_error>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "kernel/users.h"
#include "shell/help_note.h"
#include "shell/program.h"
#include "shell/shell.h"

namespace platform {
namespace {

struct Shell {
    std::mutex lock;
    std::vector<ShellStart> starts;
    std::vector<HelpRequest> help;
    DWORD failure = 0;
};

Shell& shell() {
    static auto* const one = new Shell;
    return *one;
}

const bool registered = onReset([] {
    std::lock_guard guard(shell().lock);
    shell().starts.clear();
    shell().help.clear();
    shell().failure = 0;
});

constexpr std::size_t kMostTopics = 4096;

/// Pairs of numbers up to a pair of zeros.
std::vector<std::pair<DWORD, DWORD>> topicsAt(DWORD_PTR data) {
    std::vector<std::pair<DWORD, DWORD>> topics;
    for (const auto* pair = reinterpret_cast<const DWORD*>(data);
         pair && (pair[0] || pair[1]) && topics.size() < kMostTopics; pair += 2)
        topics.emplace_back(pair[0], pair[1]);
    return topics;
}

/// Addresses and bare names are looked up elsewhere; a path must lead to something.
bool canStart(std::u16string_view file) {
    const bool path =
        file.find(u'\\') != std::u16string_view::npos && file.find(u"://") == std::u16string_view::npos;
    std::error_code error;
    return !file.empty() && (!path || std::filesystem::exists(hostPath(file), error));
}

void open(const std::u16string& file, const std::u16string& parameters, const std::u16string& directory) {
    const std::u16string commandLine = u'"' + file + u"\" " + parameters;
    const auto program = findProgram(file, commandLine);
    if (!program || !startProgram(*program, hostPath(directory), false, [](int) {}))
        showMissingProgram(parameters.empty() ? file : commandLine, [] {});
}

std::u16string folderPath(int folder) {
    const std::u16string people = u"C:\\Documents and Settings\\";
    const User user = currentUser();
    switch (folder) {
        case CSIDL_APPDATA:
            return people + (user.folder.empty() ? user.name : user.folder) + u"\\Application Data";
        case CSIDL_COMMON_APPDATA:
            return people + u"All Users\\Application Data";
        case CSIDL_WINDOWS:
            return std::u16string(kWindowsFolder);
        case CSIDL_SYSTEM:
            return std::u16string(kSystemFolder);
        default:
            return {};
    }
}

}  // namespace

std::vector<ShellStart> shellStarts() {
    std::lock_guard guard(shell().lock);
    return shell().starts;
}

void failShellStarts(DWORD error) {
    std::lock_guard guard(shell().lock);
    shell().failure = error;
}

std::vector<HelpRequest> helpRequests() {
    std::lock_guard guard(shell().lock);
    return shell().help;
}

}  // namespace platform

using namespace platform;

// Answers above 32 mean that it worked, others are the error.
HINSTANCE ShellExecuteW(HWND owner, LPCWSTR verb, LPCWSTR file, LPCWSTR parameters, LPCWSTR directory,
                        INT show) {
    std::unique_lock guard(shell().lock);
    const DWORD error = shell().failure ? shell().failure : canStart(viewOf(file)) ? 0 : ERROR_FILE_NOT_FOUND;
    if (error) {
        SetLastError(error);
        return reinterpret_cast<HINSTANCE>(static_cast<std::uintptr_t>(std::min<DWORD>(error, 31)));
    }
    const auto text = [](LPCWSTR given) { return std::u16string(viewOf(given)); };
    shell().starts.push_back({owner, text(verb), text(file), text(parameters), text(directory), show});
    guard.unlock();
    open(text(file), text(parameters), directory ? directory : currentDirectory());
    return reinterpret_cast<HINSTANCE>(std::uintptr_t{42});
}

/// The topic that is asked for: by its number, or by the control that the caller is.
static DWORD topicOf(const HelpRequest& request) {
    if (request.command == HH_HELP_CONTEXT) return static_cast<DWORD>(request.data);
    const auto control = static_cast<DWORD>(GetDlgCtrlID(request.window));
    const auto found = std::find_if(request.topics.begin(), request.topics.end(),
                                    [&](const auto& topic) { return topic.first == control; });
    return found == request.topics.end() ? 0 : found->second;
}

HWND HtmlHelpW(HWND caller, LPCWSTR file, UINT command, DWORD_PTR data) {
    HelpRequest request{
        .window = caller, .file = std::u16string(viewOf(file)), .command = command, .data = data};
    if (command == HH_TP_HELP_CONTEXTMENU || command == HH_TP_HELP_WM_HELP) request.topics = topicsAt(data);
    constexpr DWORD none = static_cast<DWORD>(-1);
    const DWORD topic = topicOf(request);
    const bool known = command == HH_DISPLAY_TOPIC || (topic != 0 && topic != none);
    {
        std::lock_guard guard(shell().lock);
        shell().help.push_back(std::move(request));
    }
    if (known) showHelpNote(caller, viewOf(file), topic);
    return caller;
}

HRESULT SHGetFolderPathW(HWND, int folder, HANDLE, DWORD, LPWSTR path) {
    const std::u16string found = folderPath(folder & 0xFF);
    if (!path || found.empty()) return E_INVALIDARG;
    std::error_code error;
    std::filesystem::create_directories(hostPath(found), error);
    if (error || found.size() >= MAX_PATH) return E_FAIL;
    *std::copy(found.begin(), found.end(), path) = u'\0';
    return S_OK;
}
