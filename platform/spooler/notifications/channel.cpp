// The channel between code in the spooler and the user's desktop.
#include <prnasnot.h>

#include <atomic>

#include "kernel/text.h"
#include "spooler/answer.h"
#include "spooler/notifications/data_object.h"
#include "spooler/notifications/desktop.h"
#include "spooler/notifications/host.h"
#include "spooler/printers.h"

namespace platform::spooler {
namespace {

// Passes requests from a sender to the desktop until the channel is closed. Only data of the type
// kDesktopRequest that readRequest can read gets through; other data is answered with
// E_INVALIDARG.
class Channel final : public Component<IPrintAsyncNotifyChannel, IID_IPrintAsyncNotifyChannel> {
public:
    Channel(std::u16string printer, bool answers, IPrintAsyncNotifyCallback* callback)
        : printer_(std::move(printer)), answers_(answers), callback_(callback) {}

    HRESULT SendNotification(IPrintAsyncNotifyDataObject* data) override {
        if (!data) return E_INVALIDARG;
        if (closed_) return HRESULT_FROM_WIN32(ERROR_OPERATION_ABORTED);
        BYTE* bytes = nullptr;
        ULONG size = 0;
        PrintAsyncNotificationType* type = nullptr;
        if (const HRESULT result = data->AcquireData(&bytes, &size, &type); FAILED(result)) return result;
        // A foreign type isn't refused at once, so that ReleaseData still follows each successful
        // AcquireData. The request is used after the release and so must hold nothing that points
        // into `bytes`.
        const bool ours = bytes && type && *type == kDesktopRequest;
        auto request = ours ? readRequest({bytes, size}) : std::nullopt;
        data->ReleaseData();
        if (!request) return E_INVALIDARG;
        // Noted first, because the next call moves the request away.
        noteNotification({printer_, request->xml, request->library, request->entryPoint, request->block});
        return showRequest({Reference<IPrintAsyncNotifyChannel>(this), callback_, answers_},
                           std::move(*request));
    }

    /// The sender needs no more answers; what is shown stays until the user is done with it.
    HRESULT CloseChannel(IPrintAsyncNotifyDataObject*) override {
        // exchange() gives S_OK to exactly one caller, even when two close at the same moment.
        return closed_.exchange(true) ? HRESULT_FROM_WIN32(ERROR_OPERATION_ABORTED) : S_OK;
    }

private:
    std::atomic<bool> closed_ = false;
    const std::u16string printer_;
    const bool answers_;
    const Reference<IPrintAsyncNotifyCallback> callback_;
};

}  // namespace
}  // namespace platform::spooler

// Of the styles only kBiDirectional sets answers_; any other leaves it false. The user filter has
// no effect.
HRESULT CreatePrintAsyncNotifyChannel(LPCWSTR printer, PrintAsyncNotificationType* type,
                                      PrintAsyncNotifyUserFilter, PrintAsyncNotifyConversationStyle style,
                                      IPrintAsyncNotifyCallback* callback,
                                      IPrintAsyncNotifyChannel** channel) {
    using namespace platform;
    // Tested before `*channel` is cleared; from then on each error code comes with a null channel.
    if (!channel || !callback || !type) return E_INVALIDARG;
    *channel = nullptr;
    if (*type != spooler::kDesktopRequest) return HRESULT_FROM_WIN32(ERROR_NOT_SUPPORTED);  // nobody listens
    // Only asks whether the printer exists; the channel keeps its name, not what was found.
    const DWORD error = spooler::codeOf(
        [&] { return spooler::findPrinter(viewOf(printer)) ? ERROR_SUCCESS : ERROR_INVALID_PRINTER_NAME; });
    if (error != ERROR_SUCCESS) return HRESULT_FROM_WIN32(error);
    *channel = new spooler::Channel(printer, style == kBiDirectional, callback);
    return S_OK;
}
