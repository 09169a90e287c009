// Programs as command lines name them, and as the host runs them.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct Program {
    std::filesystem::path file;  // the host's
    std::vector<std::string> arguments;
};

/// What a command line starts, when this machine has it. Without quotes a program's name may hold blanks: the
/// shortest one that is there counts. An application that is named beside the command line is no part of it.
std::optional<Program> findProgram(std::u16string_view application, std::u16string_view commandLine);

/// Runs it in a folder of the host. `ended` hears its exit code, on another thread. False when it can't be
/// started.
bool startProgram(const Program& program, const std::filesystem::path& folder, bool hidden,
                  std::function<void(int exitCode)> ended);

/// Tells the person at the display what would open now if it were there; `closed` runs when he has read it.
/// False without a display.
bool showMissingProgram(const std::u16string& what, std::function<void()> closed);

}  // namespace platform
