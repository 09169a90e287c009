// A text on its way through a notification channel.
#pragma once

#include <prnasnot.h>

#include <string>

#include "com/object.h"

namespace platform::spooler {

/// The type of all requests to the user's desktop and of their answers.
inline constexpr PrintAsyncNotificationType kDesktopRequest = {
    0xF6853F92, 0xEB31, 0x4E23, {0xB6, 0xE7, 0xFD, 0x69, 0x05, 0x61, 0x53, 0xF0}};

class NotificationData final
    : public Component<IPrintAsyncNotifyDataObject, IID_IPrintAsyncNotifyDataObject> {
public:
    explicit NotificationData(std::u16string text) : text_(std::move(text)) {}

    /// The bytes are the text with its NUL; they stay until ReleaseData.
    HRESULT AcquireData(BYTE** data, ULONG* bytes, PrintAsyncNotificationType** type) override {
        if (!data || !bytes || !type) return E_INVALIDARG;
        *data = reinterpret_cast<BYTE*>(text_.data());
        *bytes = static_cast<ULONG>((text_.size() + 1) * 2);
        *type = &type_;
        AddRef();
        return S_OK;
    }
    HRESULT ReleaseData() override {
        Release();
        return S_OK;
    }

private:
    std::u16string text_;
    PrintAsyncNotificationType type_ = kDesktopRequest;
};

}  // namespace platform::spooler
