// Asynchronous print notifications between the spooler's side and the user's desktop.
#pragma once

#include <unknwn.h>

using PrintAsyncNotificationType = GUID;
enum PrintAsyncNotifyUserFilter { kPerUser = 0, kAllUsers = 1 };
enum PrintAsyncNotifyConversationStyle { kBiDirectional = 0, kUniDirectional = 1 };

inline constexpr IID IID_IPrintAsyncNotifyDataObject = {
    0x77CF513E, 0x5D49, 0x4789, {0x9F, 0x30, 0xD0, 0x82, 0x2B, 0x33, 0x5C, 0x0D}};
struct IPrintAsyncNotifyDataObject : IUnknown {
    virtual HRESULT AcquireData(BYTE** data, ULONG* bytes, PrintAsyncNotificationType** type) = 0;
    virtual HRESULT ReleaseData() = 0;

protected:
    ~IPrintAsyncNotifyDataObject() = default;
};
inline constexpr IID IID_IPrintAsyncNotifyChannel = {
    0x4A5031B1, 0x1F3F, 0x4DB0, {0xA4, 0x62, 0x45, 0x30, 0xED, 0x8B, 0x04, 0x51}};
struct IPrintAsyncNotifyChannel : IUnknown {
    virtual HRESULT SendNotification(IPrintAsyncNotifyDataObject* data) = 0;
    virtual HRESULT CloseChannel(IPrintAsyncNotifyDataObject* data) = 0;

protected:
    ~IPrintAsyncNotifyChannel() = default;
};
inline constexpr IID IID_IPrintAsyncNotifyCallback = {
    0x7DEF34C1, 0x9D92, 0x4C99, {0xB3, 0xB3, 0xDB, 0x94, 0xA9, 0xD4, 0x19, 0x1B}};
struct IPrintAsyncNotifyCallback : IUnknown {
    virtual HRESULT OnEventNotify(IPrintAsyncNotifyChannel* channel, IPrintAsyncNotifyDataObject* data) = 0;
    virtual HRESULT ChannelClosed(IPrintAsyncNotifyChannel* channel, IPrintAsyncNotifyDataObject* data) = 0;

protected:
    ~IPrintAsyncNotifyCallback() = default;
};
PLATFORM_API HRESULT CreatePrintAsyncNotifyChannel(LPCWSTR printer, PrintAsyncNotificationType* type,
                                                   PrintAsyncNotifyUserFilter filter,
                                                   PrintAsyncNotifyConversationStyle style,
                                                   IPrintAsyncNotifyCallback* callback,
                                                   IPrintAsyncNotifyChannel** channel);
