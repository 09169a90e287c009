/*
 * Writes small description files for a simulated device and checks what SimulatedDevice reads from
 * them: values by name, and whether and after what wait the device answers. The machine folder is
 * set before a description is written, as the path from platform::deviceFile lies in it. The test
 * of the answers also switches to the instant clock and then compares the waits noted by
 * platform::sleeps.
 */
#include "standins/device/device_file.h"

#include <gtest/gtest.h>

#include <fstream>

#include "kernel/machine.h"
#include "testing/system.h"

using platform::SimulatedDevice;

namespace {

// The folder is made first because an ofstream creates no directories: without it the open would
// fail and the text be lost silently.
void describe(const char* text) {
    std::filesystem::create_directories(platform::deviceFile(u"Printer").parent_path());
    std::ofstream(platform::deviceFile(u"Printer")) << text;
}

TEST(DeviceFile, SaysWhatIsThere) {
    platform::useMachineFolder({});
    describe(
        "Duplex  unit = Yes # since Monday\r\nmemory=256 MB\n[Tray 2]\n paper = A4 \nmedia =\nnonsense\n");
    const SimulatedDevice device(u"Printer");
    EXPECT_TRUE(device.has("duplex unit"));
    EXPECT_EQ(device.number("memory"), 256);
    // A section's name goes before its keys, so "paper" under [Tray 2] is found as "tray 2 paper"
    // and not as plain "paper".
    EXPECT_EQ(device.text("tray 2 paper"), u"A4");
    EXPECT_EQ(device.text("Tray 2 Media"), u"");
    EXPECT_FALSE(device.text("paper"));
    EXPECT_FALSE(device.number("tray 2 paper"));
}

TEST(DeviceFile, AnswersAsFastAsItSays) {
    const struct {
        const char* text;
        bool answers;
        std::vector<DWORD> waits;
    } cases[] = {{"", true, {}},
                 {"answers = yes", true, {}},
                 {"answers = 1.5 s", true, {1500}},
                 {"answers = never", false, {5000}},
                 {"answers = no", false, {}}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.text);
        platform::useMachineFolder({});
        platform::useClock(platform::ClockMode::Instant);
        describe(one.text);
        EXPECT_EQ(SimulatedDevice(u"Printer").answers(), one.answers);
        EXPECT_EQ(platform::sleeps(), one.waits);
        // A printer without a description doesn't answer, while one with an empty description
        // does.
        EXPECT_FALSE(SimulatedDevice(u"Nobody's").answers());
    }
}

}  // namespace
