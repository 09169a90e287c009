/*
 * Sends print notifications over an asynchronous channel and checks what the listener gets back. A
 * request is built as XML, sent with a few bytes behind it, and answered on another thread, where
 * the listener stores the text and wakes the waiting test. The first test lets the request reach a
 * function registered as a library's entry point, the second replaces the desktop with scripted
 * behaviour. Channel, data and listener are reference counted, and send gives up one reference to
 * each.
 */
#include <prnasnot.h>

#include <condition_variable>
#include <mutex>
#include <thread>

#include "com/object.h"
#include "spooler/notifications/data_object.h"
#include "support.h"
#include "testing/notifications.h"
#include "testing/system.h"

using namespace spooler_tests;
using platform::NotificationHost;

namespace {

/// What the sender hears, and from which thread.
class Listener final : public platform::Component<IPrintAsyncNotifyCallback, IID_IPrintAsyncNotifyCallback> {
public:
    // The text is copied into a string before ReleaseData, after which the bytes may no longer be
    // used.
    HRESULT OnEventNotify(IPrintAsyncNotifyChannel*, IPrintAsyncNotifyDataObject* data) override {
        BYTE* bytes = nullptr;
        ULONG size = 0;
        PrintAsyncNotificationType* type = nullptr;
        EXPECT_EQ(data->AcquireData(&bytes, &size, &type), S_OK);
        hear(shown(reinterpret_cast<LPCWSTR>(bytes)));
        return data->ReleaseData();
    }
    // Recorded as a word of its own, so that a closed channel differs from an answer and from
    // silence, which is an empty text.
    HRESULT ChannelClosed(IPrintAsyncNotifyChannel*, IPrintAsyncNotifyDataObject*) override {
        hear("closed");
        return S_OK;
    }
    // Returns at once if something was heard before the call, and an empty text if the time runs
    // out. The text isn't cleared, so a later call returns the latest one again.
    std::string wait(std::chrono::milliseconds longest = std::chrono::seconds(120)) {
        std::unique_lock guard(lock_);
        heard_.wait_for(guard, longest, [&] { return !text_.empty(); });
        return text_;
    }
    // Until something is heard this is the id of no thread, so comparing it with a running
    // thread's id gives unequal.
    std::thread::id thread;

private:
    void hear(std::string text) {
        std::lock_guard guard(lock_);
        text_ = std::move(text);
        thread = std::this_thread::get_id();
        heard_.notify_all();
    }
    std::mutex lock_;
    std::condition_variable heard_;
    std::string text_;
};

// The library's name goes in as it is, so it must hold no characters that XML would need escaped.
std::u16string request(std::u16string_view library) {
    return u"<?xml version=\"1.0\"?><asyncPrintUIRequest xmlns=\"any\"><v1><requestOpen><customData dll=\"" +
           std::u16string(library) +
           u"\" entrypoint=\"Show\" bidi=\"true\"/></requestOpen></v1></asyncPrintUIRequest>";
}

/// Sends the XML text with three bytes behind it and tells what came back.
struct Sent {
    HRESULT result = E_FAIL;
    std::string answer;
};
// Takes over the caller's reference to the listener and releases it at the end. Whoever wants to
// use the listener afterwards has to call AddRef first. The default argument makes a new one for
// each call.
Sent send(const std::u16string& xml, std::chrono::milliseconds longest = std::chrono::seconds(120),
          Listener* listener = new Listener) {
    auto type = platform::spooler::kDesktopRequest;
    IPrintAsyncNotifyChannel* channel = nullptr;
    EXPECT_EQ(CreatePrintAsyncNotifyChannel(kPrinter, &type, kPerUser, kBiDirectional, listener, &channel),
              S_OK);
    // The zero ends the XML. The unit 0x0201 behind it is stored low byte first, so the block that
    // show receives begins with 1.
    auto* const data = new platform::spooler::NotificationData(xml + u'\0' + u"\x0201");
    Sent sent{channel->SendNotification(data), {}};
    data->Release();
    // A refused request gets no answer, and waiting for one would use up the whole two minutes.
    if (SUCCEEDED(sent.result)) sent.answer = listener->wait(longest);
    EXPECT_NE(listener->thread, std::this_thread::get_id());
    channel->Release();
    listener->Release();
    return sent;
}

std::thread::id shownOn;
BYTE firstOfBlock = 0;
// Stands for a library's dialog function. It notes its thread and the block's first byte, and
// hands over memory that the receiver has to free.
LPWSTR show(BYTE* block) {
    shownOn = std::this_thread::get_id();
    firstOfBlock = block[0];
    // 520 bytes are 260 characters. At most 259 are copied, and LPTR has zeroed the rest, so the
    // text is ended.
    auto* const answer = static_cast<LPWSTR>(LocalAlloc(LPTR, 520));
    std::u16string_view(u"OK & <go>").copy(answer, 259);
    return answer;
}

TEST_F(Spooler, ShowsRequestsOnTheDesktopAndAnswers) {
    platform::addModule(u"dialogs.dll", {{"Show", reinterpret_cast<void*>(show)}});
    // Counted before sending; the same count afterwards shows that the answer allocated in show
    // was freed.
    const std::size_t blocks = platform::liveBlocks();
    const Sent sent = send(request(u"dialogs.dll"));
    EXPECT_EQ(sent.result, S_OK);
    EXPECT_THAT(sent.answer, testing::HasSubstr("CustomData>OK &amp; &lt;go>"));
    EXPECT_NE(shownOn, std::this_thread::get_id());
    EXPECT_EQ(firstOfBlock, 1);
    EXPECT_EQ(platform::liveBlocks(), blocks);
    // A library that can't be found isn't an error of sending: the request is accepted and the
    // channel then closed.
    EXPECT_EQ(send(request(u"nowhere.dll")).answer, "closed");

    // Paths, an empty name, broken XML and a wrong root element are refused during the send
    // itself, so the listener hears nothing.
    for (const auto& bad : {request(u"..\\dialogs.dll"), request(u"C:\\dialogs.dll"), request(u""),
                            std::u16string(u"<open"), std::u16string(u"<other/>")})
        EXPECT_EQ(send(bad).result, E_INVALIDARG) << shown(bad.c_str());
}

TEST_F(Spooler, PlaysTheDesktopThatATestWants) {
    const struct {
        platform::NotificationScript script;
        HRESULT result;
        const char* answer;
    } cases[] = {{{NotificationHost::Answer, u"Cancel"}, S_OK, "<CustomData>Cancel</CustomData>"},
                 {{NotificationHost::PressButton, {}, 2}, S_OK, "<messageBoxUI><buttonID>2</buttonID>"},
                 {{NotificationHost::CloseWithoutData}, S_OK, "closed"},
                 {{NotificationHost::Refuse}, E_FAIL, ""}};
    for (const auto& one : cases) {
        platform::useNotificationHost(one.script);
        const Sent sent = send(request(u"any.dll"));
        EXPECT_EQ(sent.result, one.result);
        // An empty expected answer is contained in any text, so the Refuse case rests on its
        // result code.
        EXPECT_THAT(sent.answer, testing::HasSubstr(one.answer));
        EXPECT_EQ(sent.answer.find("OK"), std::string::npos);
    }
    platform::useNotificationHost({NotificationHost::Silent});
    auto* const waiting = new Listener;
    // send releases one reference, and this second one keeps the listener alive for the wait at
    // the end.
    waiting->AddRef();
    EXPECT_EQ(send(request(u"any.dll"), std::chrono::milliseconds(20), waiting).answer, "");
    // The four cases and the silent one: a refused request is recorded as well.
    ASSERT_EQ(platform::sentNotifications().size(), 5u);
    EXPECT_EQ(platform::sentNotifications()[0].entryPoint, "Show");
    // Changing the machine folder closes the channel that was left unanswered, which the listener
    // hears as "closed".
    platform::useMachineFolder({});
    EXPECT_EQ(waiting->wait(), "closed");
    waiting->Release();
}

}  // namespace
