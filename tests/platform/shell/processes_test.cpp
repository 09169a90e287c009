#include <windows.h>

#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>

#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;
namespace fs = std::filesystem;

namespace {

class Processes : public ::testing::Test {
protected:
    void SetUp() override { useMachineFolder({}); }

    static bool start(std::u16string command, PROCESS_INFORMATION& process) {
        STARTUPINFOW startup{};
        return CreateProcessW(nullptr, command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                              &process);
    }
    static DWORD exitCodeOf(const PROCESS_INFORMATION& process) {
        EXPECT_EQ(WaitForSingleObject(process.hProcess, 60'000), WAIT_OBJECT_0);
        DWORD exitCode = 0;
        GetExitCodeProcess(process.hProcess, &exitCode);
        CloseHandle(process.hProcess);
        CloseHandle(process.hThread);
        return exitCode;
    }
};

TEST_F(Processes, ProgramsOnTheDiskRunWithTheirArguments) {
    const fs::path folder = hostPath(u"C:\\Program Files\\Toolbox");
    fs::create_directories(folder);
    std::ofstream(folder / "show.exe")
        << "#!/bin/sh\nprintf '%s|' \"$@\" > \"$PRINTDESK_HOME/said\"\nexit 7\n";
    std::ofstream(folder / "data.exe") << "no program";
    fs::permissions(folder / "show.exe", fs::perms::owner_all);
    const std::pair<std::u16string, std::string> cases[] = {
        {u"\"C:\\program files\\toolbox\\show.exe\" \"Printer 1\" C:\\x\\ \"a \\\"b\\\" \\\\\"",
         "Printer 1|C:\\x\\|a \"b\" \\|"},
        {u"C:\\Program Files\\Toolbox\\show -RegServer", "-RegServer|"},
    };
    for (const auto& [command, said] : cases) {
        PROCESS_INFORMATION process{};
        ASSERT_TRUE(start(command, process));
        EXPECT_EQ(exitCodeOf(process), 7u);
        std::string heard;
        std::getline(std::ifstream(machineFolder() / "said"), heard);
        EXPECT_EQ(heard, said);
    }
    PROCESS_INFORMATION process{};
    EXPECT_FALSE(start(u"\"C:\\Program Files\\Toolbox\\data.exe\"", process));
    EXPECT_FALSE(start(u"/bin/sh -c true", process));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

TEST_F(Processes, ATestPlaysPrograms) {
    PROCESS_INFORMATION process{};
    playProcesses([](const StartedProcess&) { return STILL_ACTIVE; });
    ASSERT_TRUE(start(u"helper.exe -RegServer", process));
    EXPECT_EQ(WaitForSingleObject(process.hProcess, 0), WAIT_TIMEOUT);
    endProcesses(3);
    EXPECT_EQ(exitCodeOf(process), 3u);
    ASSERT_EQ(startedProcesses().size(), 1u);
    EXPECT_EQ(startedProcesses()[0].commandLine, u"helper.exe -RegServer");
}

}  // namespace
