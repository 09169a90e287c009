/*
 * Puts a question to the user through the print system's asynchronous notifications and blocks
 * until there is an answer. A request becomes one payload: XML text that names library and entry
 * point, then the data, then zero bytes. The payload travels in a reference-counted data object
 * over a channel that is opened for one conversation. The answer arrives at a callback object,
 * which stores the verdict first and then sets an event, and the sender waits for that event
 * before it closes the channel. Everything that goes wrong on the way counts as a refusal.
 */
#include "async_ui.h"

#include <prnasnot.h>
#include <atomic>
#include <cstring>
#include <optional>

#include "own_module.h"
#include "spooler_query.h"
#include "system_version.h"
#include "text.h"

namespace {
// --- the request

constexpr std::u16string_view kHead =
    u"<?xml version=\"1.0\"?>"
    u"<asyncPrintUIRequest xmlns=\"http://schemas.microsoft.com/2003/print/asyncui/v1/request\">"
    u"<v1><requestOpen><customData dll=\"";
constexpr std::u16string_view kMiddle = u"\" entrypoint=\"";
constexpr std::u16string_view kTail = u"\" bidi=\"true\"/></requestOpen></v1></asyncPrintUIRequest>";

// Readers know where the data begin behind the text: its length depends on the entry point's name alone,
// unless the library has an unusually long one. Blanks fill it up.
constexpr std::size_t kFrameLength = 227;
// Without the terminating zero that std::size counts: 11 characters.
constexpr std::size_t kUsualNameLength = std::size(kDesktopLibrary) - 1;
// A longer frame would push the data back even for the usual library, since buildUiRequest can
// only fill up, not shorten.
static_assert(kHead.size() + kMiddle.size() + kTail.size() <= kFrameLength);
constexpr std::size_t kRoomAtEnd = 20;  // zero bytes

/// For an attribute. File names hold no other character that would have a meaning there.
std::u16string escaped(std::u16string_view fileName) {
    std::u16string text;
    // The ampersand would begin an entity in XML: "A&B.dll" becomes "A&amp;B.dll".
    for (const WCHAR c : fileName) c == u'&' ? text += u"&amp;" : text += c;
    return text;
}

// --- the conversation

constexpr PrintAsyncNotificationType kDesktopRequest = {
    0xF6853F92, 0xEB31, 0x4E23, {0xB6, 0xE7, 0xFD, 0x69, 0x05, 0x61, 0x53, 0xF0}};

/// An object with one interface, which begins with one reference.
template <class Interface, const IID& kInterface>
class Component : public Interface {
public:
    HRESULT QueryInterface(REFIID id, void** object) override {
        // Follows COM's rules: the caller's pointer is null after a failure, and a pointer that is
        // handed out carries a reference of its own.
        if (!object) return E_POINTER;
        *object = id == IID_IUnknown || id == kInterface ? this : nullptr;
        if (!*object) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return static_cast<ULONG>(InterlockedIncrement(&references)); }
    ULONG Release() override {
        // The count is kept in a local because the object, and its member with it, may be gone by
        // the return.
        const LONG left = InterlockedDecrement(&references);
        if (left == 0) delete this;
        return static_cast<ULONG>(left);
    }

protected:
    // Protected, so that outside code can't delete an object or put one on the stack; the last
    // Release ends it.
    virtual ~Component() = default;

private:
    // This first reference belongs to whoever called new. Held takes it over without AddRef and
    // gives it back with Release.
    LONG references = 1;
    // The host may be the last to let go, or be inside a method still.
    KeepsModule module;
};

/// The request on its way to the host, which may keep it longer than the sender.
class CAsyncNotifyData final
    : public Component<IPrintAsyncNotifyDataObject, IID_IPrintAsyncNotifyDataObject> {
public:
    // Copies the bytes, so the sender's buffer needn't outlive the constructor.
    CAsyncNotifyData(const void* payload, DWORD bytes)
        : data(static_cast<const BYTE*>(payload), static_cast<const BYTE*>(payload) + bytes) {}

    // Lends pointers into this object instead of copies. The added reference keeps them valid
    // until the matching ReleaseData, even if the sender has let go by then.
    HRESULT AcquireData(BYTE** bytes, ULONG* size, PrintAsyncNotificationType** itsType) override {
        if (!bytes || !size || !itsType) return E_INVALIDARG;
        *bytes = data.data();
        *size = static_cast<ULONG>(data.size());
        *itsType = &type;
        AddRef();
        return S_OK;
    }
    HRESULT ReleaseData() override {
        Release();
        return S_OK;
    }

private:
    std::vector<BYTE> data;
    PrintAsyncNotificationType type = kDesktopRequest;
};

/// Hears the answer, on a thread of the host. Whatever ends the conversation wakes the sender.
class CAsyncNotifyCallback final
    : public Component<IPrintAsyncNotifyCallback, IID_IPrintAsyncNotifyCallback> {
public:
    HRESULT OnEventNotify(IPrintAsyncNotifyChannel*, IPrintAsyncNotifyDataObject* data) override {
        return data ? hear(*data) : E_FAIL;
    }
    // A channel may close with a last message, which is judged like any other. Without one, the
    // verdict stays as it was, which is a refusal unless an answer came before.
    HRESULT ChannelClosed(IPrintAsyncNotifyChannel* channel, IPrintAsyncNotifyDataObject* data) override {
        if (!channel) return E_FAIL;
        if (data) return hear(*data);
        wakeSender();
        return S_OK;
    }

    bool isReady() const { return static_cast<bool>(answered); }
    bool waitForAcceptance() const {
        // The event stays set until a wait takes it, so an answer that comes before the sender
        // gets here isn't missed.
        WaitForSingleObject(answered.get(), INFINITE);
        return accepted;
    }

private:
    HRESULT hear(IPrintAsyncNotifyDataObject& data) {
        BYTE* bytes = nullptr;
        ULONG size = 0;
        PrintAsyncNotificationType* type = nullptr;
        const HRESULT result = data.AcquireData(&bytes, &size, &type);
        if (SUCCEEDED(result)) {
            if (bytes) {
                // The size is in bytes; an odd last byte is dropped. The text is copied because
                // the bytes are only borrowed until ReleaseData.
                std::u16string text(size / sizeof(WCHAR), u'\0');
                std::memcpy(text.data(), bytes, text.size() * sizeof(WCHAR));
                accepted = IsAccepted(textWithin(text.data(), text.size()));
            }
            data.ReleaseData();
        }
        // Comes after the verdict is stored, as the sender reads it right after waking. It also
        // runs when the data couldn't be had, or the sender would wait forever.
        wakeSender();
        return result;
    }
    void wakeSender() {
        if (!SetEvent(answered.get())) OutputDebugStringA("OnEventNotify: SetEvent failed !!!\n");
    }

    // Resets itself after one wait and starts unset.
    const KernelHandle answered{CreateEventW(nullptr, FALSE, FALSE, nullptr)};
    std::atomic<bool> accepted = false;
};

struct ReleaseComponent {
    void operator()(IUnknown* component) const { component->Release(); }
};
template <class T>
using Held = std::unique_ptr<T, ReleaseComponent>;

struct Audience {
    PrintAsyncNotifyUserFilter users;
    PrintAsyncNotifyConversationStyle style;
};
// An unknown mode gives no audience, and Send then refuses without opening a channel.
std::optional<Audience> audienceOf(std::u16string_view mode) {
    if (equalNoCase(mode, u"bidi")) return Audience{kPerUser, kBiDirectional};
    if (equalNoCase(mode, u"unidi")) return Audience{kAllUsers, kUniDirectional};
    return {};
}

/// Whoever asked may still be returning through the module's code.
void freeLater(HMODULE module) {
    constexpr DWORD kLongEnough = 50000;
    // The wait of 50 seconds runs in the background, so the caller returns at once.
    runInBackground([module] {
        Sleep(kLongEnough);
        FreeLibrary(module);
    });
}

bool converse(const WCHAR* name, const Audience& audience, const void* payload, DWORD bytes) {
    // Declared first and so destroyed last: the channel and the callback are released before it.
    const Library spooler(LoadLibraryW(u"winspool.drv"));
    // Looked up at run time, so a system without this function leads to a refusal here.
    const auto createChannel = spooler ? reinterpret_cast<decltype(&CreatePrintAsyncNotifyChannel)>(
                                             GetProcAddress(spooler.get(), "CreatePrintAsyncNotifyChannel"))
                                       : nullptr;
    const Held<CAsyncNotifyCallback> callback(new CAsyncNotifyCallback);
    if (!createChannel || !callback->isReady()) return false;

    IPrintAsyncNotifyChannel* opened = nullptr;
    auto type = kDesktopRequest;
    if (FAILED(createChannel(name, &type, audience.users, audience.style, callback.get(), &opened)) ||
        !opened)
        return false;
    const Held<IPrintAsyncNotifyChannel> channel(opened);
    HRESULT sent;
    {
        // The inner block gives up the sender's reference as soon as the request is sent; a host
        // that needs the data longer holds its own.
        const Held<CAsyncNotifyData> data(new CAsyncNotifyData(payload, bytes));
        sent = channel->SendNotification(data.get());
    }
    bool accepted = false;
    // Waits only for a request that went out. After a failed one nobody might ever set the event,
    // and the wait has no time limit.
    if (SUCCEEDED(sent)) {
        accepted = callback->waitForAcceptance();
    } else {
        OutputDebugStringA("##########  SndNotification failed !!!!!! \n");
    }
    channel->CloseChannel(nullptr);
    return accepted;
}
}  // namespace

std::vector<BYTE> buildUiRequest(const UiRequest& request) {
    std::u16string text(kHead);
    text += escaped(request.library);
    text += kMiddle;
    text += request.entryPoint;
    text += kTail;
    // With the usual library and an entry point of 10 characters, the text is filled to 227 + 11 +
    // 10 = 248 characters. With the terminating zero that makes 249, so the data begin at byte
    // 498. The maximum keeps a longer text from being cut off.
    text.resize(std::max(text.size(), kFrameLength + kUsualNameLength + request.entryPoint.size()), u' ');

    const std::size_t textBytes = (text.size() + 1) * sizeof(WCHAR);
    std::vector<BYTE> payload;
    payload.reserve(textBytes + request.block.size() + request.more.size() + kRoomAtEnd);
    payload.resize(textBytes);
    std::memcpy(payload.data(), text.c_str(), textBytes);
    payload.insert(payload.end(), request.block.begin(), request.block.end());
    payload.insert(payload.end(), request.more.begin(), request.more.end());
    // The bytes that resize adds are zero.
    payload.resize(payload.size() + kRoomAtEnd);
    return payload;
}

bool IsAccepted(std::u16string_view answer) {
    constexpr struct {
        std::u16string_view kind;
        std::u16string_view yes;
    } kAnswers[] = {
        {u"CustomUI", u"OK"}, {u"CustomData", u"OK"}, {u"messageBoxUI", u"<buttonID>1</buttonID>"}};
    // The first kind in the table that occurs in the answer decides alone, and its yes counts only
    // from there on: "OK" ahead of "CustomUI" is no acceptance.
    for (const auto& known : kAnswers)
        if (const std::size_t start = answer.find(known.kind); start != answer.npos)
            return answer.find(known.yes, start) != answer.npos;
    return false;
}

int CAsyncUIChannel::Send(const WCHAR* name, const WCHAR* mode, const void* payload, DWORD bytes,
                          HMODULE module) {
    const auto audience = audienceOf(textAt(mode));
    const bool accepted = audience && payload && converse(name, *audience, payload, bytes);
    // Done on every path, also for an unknown mode or a null payload, so the caller gives the
    // module away in any case.
    if (module) freeLater(module);
    return accepted ? 1 : 0;
}

bool askOnDesktop(HANDLE printer, const UiRequest& request, HMODULE module) {
    const auto information = printerInfo<PRINTER_INFO_4W>(printer);
    const std::vector<BYTE> payload = buildUiRequest(request);
    // The name belongs to the printer information, which lives until Send has returned. Without
    // that information the name is empty.
    return CAsyncUIChannel::Send(information ? information->pPrinterName : u"", u"bidi", payload.data(),
                                 static_cast<DWORD>(payload.size()), module) == 1;
}

bool isDesktopApart() {
    return isSystemAtLeast(6, 0);
}
