/*
 * Checks how a question travels over the print notification channel and how the reply is judged: 1
 * means accepted, while 0 covers a refusal and a failure alike. One table test hands reply texts
 * straight to the judge. The fixture's tests send a whole request to a simulated host, whose
 * behaviour has to be set before the send because the call waits for its outcome.
 */
#include "async_ui.h"

#include <gmock/gmock.h>

#include <thread>

#include "kernel/machine.h"
#include "testing/notifications.h"
#include "testing/printers.h"
#include "testing/system.h"

using platform::NotificationHost;

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";

// Only what stands inside the answer element counts, so an OK in front of CustomUI does not
// outweigh the Cancel within it, and a bare OK accepts nothing. In the message box form, button 1
// accepts and button 2 does not.
TEST(UiAnswers, AreJudgedByWhatTheyAnswer) {
    const struct {
        const WCHAR* text;
        bool accepted;
    } cases[] = {{u"<CustomUI>OK</CustomUI>", true},
                 {u"OK <CustomUI>Cancel</CustomUI>", false},
                 {u"<CustomData>OK</CustomData>", true},
                 {u"<CustomData>Cancel</CustomData>", false},
                 {u"<messageBoxUI><buttonID>1</buttonID></messageBoxUI>", true},
                 {u"<messageBoxUI><buttonID>2</buttonID></messageBoxUI>", false},
                 {u"OK", false},
                 {u"", false}};
    for (const auto& one : cases)
        EXPECT_EQ(IsAccepted(one.text), one.accepted) << testing::PrintToString(one.text);
}

class UiChannel : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
    }
    void TearDown() override { platform::useMachineFolder({}); }
    static int send(const WCHAR* mode = u"bidi", const WCHAR* printer = kPrinter) {
        constexpr BYTE kBlock[] = {1, 2, 3};
        const auto payload = buildUiRequest({u"a&b.dll", u"Show", kBlock, kBlock});
        return CAsyncUIChannel::Send(printer, mode, payload.data(), static_cast<DWORD>(payload.size()),
                                     nullptr);
    }
};

TEST_F(UiChannel, BringsTheAnswerBack) {
    platform::useNotificationHost({NotificationHost::Answer, u"OK"});
    EXPECT_EQ(send(u"BIDI"), 1);
    const auto sent = platform::sentNotifications();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].library, u"a&b.dll");
    std::vector<BYTE> block{1, 2, 3, 1, 2, 3};
    // The two blocks of 3 bytes arrive joined as 6, followed by 20 zero bytes.
    block.resize(26);
    EXPECT_EQ(sent[0].block, block);
    platform::useNotificationHost({NotificationHost::PressButton, {}, 2});
    EXPECT_EQ(send(), 0);
}

TEST_F(UiChannel, NeverWaitsForAnAnswerThatCantCome) {
    // The host would answer OK here, so the next three zeros come from the arguments alone.
    platform::useNotificationHost({NotificationHost::Answer, u"OK"});
    EXPECT_EQ(send(u"both"), 0);
    EXPECT_EQ(send(u"bidi", u"No such printer"), 0);
    EXPECT_EQ(send(u"unidi"), 0);  // tells everybody and hears nothing
    platform::useNotificationHost({NotificationHost::Refuse});
    EXPECT_EQ(send(), 0);
    platform::useNotificationHost({NotificationHost::CloseWithoutData});
    EXPECT_EQ(send(), 0);
    // Comes last because nothing in this test brings the export back.
    platform::hideExport(u"winspool.drv", "CreatePrintAsyncNotifyChannel");
    EXPECT_EQ(send(), 0);
}

TEST_F(UiChannel, EndsWhenTheUserLogsOff) {
    platform::useNotificationHost({NotificationHost::Silent});
    int answer = -1;
    std::atomic<bool> done = false;
    std::thread sender([&] {
        answer = send();
        done = true;
    });
    while (!done && platform::sentNotifications().empty()) std::this_thread::yield();
    // A sent notification does not prove that the sender is already waiting, so one reset could
    // come too early; it is repeated until the send returns.
    for (; !done; std::this_thread::sleep_for(std::chrono::milliseconds(10))) platform::useMachineFolder({});
    sender.join();
    EXPECT_EQ(answer, 0);
}
}  // namespace
