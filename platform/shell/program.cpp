#include "shell/program.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <windows.h>
#include <algorithm>
#include <thread>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "window/display.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

/// The next argument, taken off the front: quotes hold it together, and backslashes mean themselves except
/// before a quote.
std::u16string takeArgument(std::u16string_view& rest) {
    std::u16string argument;
    bool quoted = false;
    std::size_t at = 0, slashes = 0;
    const auto endSlashes = [&](std::size_t meant) {
        argument.append(meant, u'\\');
        slashes = 0;
    };
    for (; at < rest.size(); ++at) {
        const char16_t c = rest[at];
        if (c == u'\\') {
            ++slashes;
        } else if (c == u'"') {
            const bool isText = slashes % 2 != 0;
            endSlashes(slashes / 2);
            isText ? void(argument += c) : void(quoted = !quoted);
        } else {
            endSlashes(slashes);
            if (!quoted && (c == u' ' || c == u'\t')) break;
            argument += c;
        }
    }
    endSlashes(slashes);
    rest.remove_prefix(at);
    rest.remove_prefix(std::min(rest.find_first_not_of(u" \t"), rest.size()));
    return argument;
}

std::vector<std::string> argumentsIn(std::u16string_view text) {
    std::vector<std::string> all;
    text.remove_prefix(std::min(text.find_first_not_of(u" \t"), text.size()));
    while (!text.empty()) all.push_back(toUtf8(takeArgument(text)));
    return all;
}

std::optional<fs::path> programAt(std::u16string_view name) {
    if (name.empty()) return {};
    std::u16string full(name);
    if (fileNameOf(full).find(u'.') == std::u16string_view::npos) full += u".exe";
    const bool bare = full.find_first_of(u"\\:") == std::u16string::npos;
    const std::u16string places[] = {currentDirectory(), std::u16string(kSystemFolder),
                                     std::u16string(kWindowsFolder)};
    for (const std::u16string& place : places) {
        const fs::path file = hostPath(bare ? joinPath(place, full) : full);
        std::error_code error;
        if (fs::is_regular_file(file, error) && ::access(file.c_str(), X_OK) == 0) return file;
        if (!bare) break;
    }
    return {};
}

std::vector<std::string> environmentFor(bool hidden) {
    std::vector<std::string> all;
    for (char** entry = environ; entry && *entry; ++entry) {
        const std::string_view variable = *entry;
        const bool replaced = variable.starts_with("PRINTDESK_HOME=");
        const bool display = variable.starts_with("DISPLAY=") || variable.starts_with("WAYLAND_DISPLAY=");
        if (!replaced && !(hidden && display)) all.emplace_back(variable);
    }
    all.push_back("PRINTDESK_HOME=" + machineFolder().string());
    return all;
}

std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

std::optional<Program> findProgram(std::u16string_view application, std::u16string_view commandLine) {
    if (!application.empty()) {
        const auto file = programAt(application);
        std::vector<std::string> arguments = argumentsIn(commandLine);
        if (!arguments.empty()) arguments.erase(arguments.begin());  // the program's own name
        return file ? std::optional(Program{*file, std::move(arguments)}) : std::nullopt;
    }
    if (commandLine.starts_with(u'"')) {
        const std::size_t end = std::min(commandLine.find(u'"', 1), commandLine.size());
        const auto file = programAt(commandLine.substr(1, end - 1));
        if (!file) return {};
        return Program{*file, argumentsIn(commandLine.substr(std::min(end + 1, commandLine.size())))};
    }
    for (std::size_t end = 0; end < commandLine.size();) {
        end = std::min(commandLine.find(u' ', end + 1), commandLine.size());
        if (const auto file = programAt(commandLine.substr(0, end)))
            return Program{*file, argumentsIn(commandLine.substr(end))};
    }
    return {};
}

bool startProgram(const Program& program, const fs::path& folder, bool hidden,
                  std::function<void(int)> ended) {
    std::vector<std::string> words = program.arguments, environment = environmentFor(hidden);
    words.insert(words.begin(), program.file.string());
    posix_spawn_file_actions_t inFolder;
    ::posix_spawn_file_actions_init(&inFolder);
    ::posix_spawn_file_actions_addchdir_np(&inFolder, folder.c_str());
    pid_t child = 0;
    const int error = ::posix_spawn(&child, program.file.c_str(), &inFolder, nullptr,
                                    pointersTo(words).data(), pointersTo(environment).data());
    ::posix_spawn_file_actions_destroy(&inFolder);
    if (error != 0) return false;
    std::thread([child, ended = std::move(ended)] {
        int status = 0;
        while (::waitpid(child, &status, 0) < 0 && errno == EINTR) {
        }
        ended(WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status));
    }).detach();
    return true;
}

bool showMissingProgram(const std::u16string& what, std::function<void()> closed) {
    if (!window::hasDisplay()) return false;
    std::thread([what, closed = std::move(closed)] {
        const std::u16string text =
            systemText(u"Another program would open now, which isn't on this machine:") + (u"\n\n" + what);
        MessageBoxW(nullptr, text.c_str(), systemText(u"Program start"), MB_OK | MB_ICONINFORMATION);
        closed();
    }).detach();
    return true;
}

}  // namespace platform
