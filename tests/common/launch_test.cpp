/*
 * Checks how command lines are built and programs started, using simulated processes and a clock
 * that lets waits pass at once.
 */
#include "launch.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "testing/system.h"

namespace {
struct Launch : testing::Test {
    void SetUp() override {
        platform::useMachineFolder({});
        platform::useClock(platform::ClockMode::Instant);
    }
    void TearDown() override { platform::useMachineFolder({}); }
};

TEST_F(Launch, ArgumentsArriveAsTheyAre) {
    EXPECT_EQ(commandLineOf({u"C:\\Program Files\\care.exe", u"", u"The \"big\" one", u"C:\\", u"a\\\"b"}),
              u"\"C:\\Program Files\\care.exe\" \"\" \"The \\\"big\\\" one\" \"C:\\\\\" \"a\\\\\\\"b\"");
}

TEST_F(Launch, StartsAWholeCommandLineOrNone) {
    platform::playProcesses([](const auto&) { return STILL_ACTIVE; });
    const std::u16string longest(kLongestCommandLine, u'x');
    EXPECT_TRUE(launch(longest));
    // One character too many starts nothing, since a cut command line could mean something else.
    EXPECT_FALSE(launch(longest + u'x'));
    EXPECT_FALSE(launch(u""));
    ASSERT_EQ(platform::startedProcesses().size(), 1u);
    EXPECT_EQ(platform::startedProcesses()[0].commandLine, longest);
}

TEST_F(Launch, WaitsForAHiddenProgramButNotForever) {
    platform::playProcesses([](const platform::StartedProcess& process) {
        return process.commandLine == u"hangs" ? STILL_ACTIVE : 3;
    });
    // The program ends with code 3, and that still counts as success: only the end matters.
    EXPECT_TRUE(runHidden(u"ends", 1000));
    EXPECT_FALSE(runHidden(u"hangs", 1000));
    for (const auto& process : platform::startedProcesses()) EXPECT_EQ(process.showWindow, SW_HIDE);
}
}  // namespace
