#include "spooler/notifications/host.h"

#include <winbase.h>

#include <functional>
#include <memory>
#include <mutex>
#include <set>
#include <utility>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "spooler/notifications/data_object.h"
#include "spooler/notifications/desktop.h"

namespace platform::spooler {
namespace {

using EntryPoint = LPWSTR (*)(void* block);
constexpr std::size_t kLongestAnswer = 260;  // characters that an entry point may return

bool onThread(std::function<void()> work) {
    auto parameter = std::make_unique<std::function<void()>>(std::move(work));
    const auto start = [](LPVOID given) -> DWORD {
        const std::unique_ptr<std::function<void()>> own(static_cast<std::function<void()>*>(given));
        (*own)();
        return 0;
    };
    const HANDLE thread = CreateThread(nullptr, 0, start, parameter.get(), 0, nullptr);
    if (!thread) return false;
    parameter.release();
    CloseHandle(thread);
    return true;
}

/// Libraries stay loaded: what they show may outlive the call of their entry point.
class Libraries {
public:
    HMODULE load(const std::u16string& name) {
        const HMODULE library = LoadLibraryW(joinPath(kDriverFolder, name).c_str());
        std::lock_guard guard(lock_);
        if (library && !kept_.insert(library).second) FreeLibrary(library);
        return library;
    }
    void release() {
        std::lock_guard guard(lock_);
        for (const HMODULE library : kept_) FreeLibrary(library);
        kept_.clear();
    }

private:
    std::mutex lock_;
    std::set<HMODULE> kept_;
};

Libraries& libraries() {
    static auto* const one = new Libraries;
    return *one;
}
const bool registered = onReset([] { libraries().release(); });

/// Those that a silent host never answers.
struct Unanswered {
    std::mutex lock;
    std::vector<Conversation> conversations;
};
Unanswered& unanswered() {
    static auto* const all = new Unanswered;
    return *all;
}

/// Calls the entry point. Nothing when it isn't there or has nothing to say.
std::optional<std::u16string> run(NotificationRequest& request) {
    const HMODULE library = libraries().load(request.library);
    const FARPROC found = library ? GetProcAddress(library, request.entryPoint.c_str()) : nullptr;
    if (!found) return std::nullopt;
    const auto entry = reinterpret_cast<EntryPoint>(reinterpret_cast<void (*)()>(found));
    const LPWSTR text = entry(request.block.data());
    if (!text) return std::nullopt;
    std::size_t length = 0;
    while (length < kLongestAnswer && text[length] != 0) ++length;
    const std::u16string answer(text, length);
    LocalFree(text);
    return customAnswer(answer);
}

/// Sends the answer, or closes the channel when there is none.
void answer(const Conversation& to, const std::optional<std::u16string>& text) {
    if (!text || !to.answers) {
        to.callback->ChannelClosed(to.channel.get(), nullptr);
        return;
    }
    auto* const data = new NotificationData(*text);
    to.callback->OnEventNotify(to.channel.get(), data);
    data->Release();
}

void answerFromAnotherThread(const Conversation& to, const std::optional<std::u16string>& text) {
    // Somebody waits for the answer: without a thread to spare it comes from this one.
    if (!onThread([to, text] { answer(to, text); })) answer(to, text);
}

}  // namespace

void endConversations() {
    std::unique_lock guard(unanswered().lock);
    const std::vector<Conversation> left = std::exchange(unanswered().conversations, {});
    guard.unlock();
    for (const Conversation& one : left) answer(one, std::nullopt);
}

HRESULT showRequest(const Conversation& conversation, NotificationRequest request) {
    const NotificationScript script = notificationScript();
    switch (script.host) {
        case NotificationHost::Refuse:
            return E_FAIL;
        case NotificationHost::Silent: {
            std::lock_guard guard(unanswered().lock);
            unanswered().conversations.push_back(conversation);
            return S_OK;
        }
        case NotificationHost::Answer:
            answerFromAnotherThread(conversation, customAnswer(script.text));
            return S_OK;
        case NotificationHost::PressButton:
            answerFromAnotherThread(conversation, buttonAnswer(script.button));
            return S_OK;
        case NotificationHost::CloseWithoutData:
            answerFromAnotherThread(conversation, std::nullopt);
            return S_OK;
        case NotificationHost::Run:
            break;
    }
    const bool started = onThread([conversation, request = std::move(request)]() mutable {
        answerFromAnotherThread(conversation, run(request));
    });
    return started ? S_OK : E_OUTOFMEMORY;
}

}  // namespace platform::spooler
