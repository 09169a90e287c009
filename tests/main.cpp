// Every test program: no display, and a machine of its own that goes with the process. A test fails when a
// dialog opened that nobody was set to answer, or one that it waited for never did.
#include <gtest/gtest.h>
#include <cstdlib>

#include "kernel/leak_noise.h"
#include "kernel/machine.h"
#include "testing/windows.h"

namespace {

class DialogFaults : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        for (const std::string& fault : platform::testing::takeDialogFaults()) ADD_FAILURE() << fault;
        platform::testing::takeMessageBoxes();  // what nobody looked at is no concern of the next test
    }
};

}  // namespace

int main(int count, char** arguments) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    testing::InitGoogleTest(&count, arguments);
    platform::useMachineFolder({});
    testing::UnitTest::GetInstance()->listeners().Append(new DialogFaults);
    platform::endProcess(RUN_ALL_TESTS());
}
