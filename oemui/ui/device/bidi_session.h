// A conversation with a printer through the maker's server.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "bidi_server.h"
#include "device/answer_cache.h"
#include "device/component.h"
#include "device/patience.h"

class BidiSession {
public:
    using Answers = std::vector<std::optional<DeviceAnswer>>;
    static constexpr std::size_t kMostAtOnce = 20;

    BidiSession(const std::u16string& printer, SignsOfLife& life);
    ~BidiSession();
    BidiSession(const BidiSession&) = delete;
    BidiSession& operator=(const BidiSession&) = delete;

    bool isOpen() const { return isBound; }
    bool fellSilent() const { return isSilent; }
    /// One answer for each identifier, in their order; nothing for one that the printer doesn't answer. Once
    /// it has let us wait in vain, it isn't asked any more.
    Answers ask(std::span<const std::u16string> identifiers);
    std::optional<DeviceAnswer> ask(const std::u16string& identifier);
    /// Is tried even with a silent printer: it may put back what was changed before.
    void set(const std::u16string& identifier, DWORD value);

private:
    bool canAsk() const { return isBound && !isSilent; }
    void exchange(HRESULT (IZVBidiChannel::*send)(IZVBidiRequestList*));

    SignsOfLife& life;
    Component<IZVBidiChannel> channel{CLSID_ZVBidiChannel, IID_IZVBidiChannel};
    Component<IZVBidiRequestList> requests{CLSID_ZVBidiRequestList, IID_IZVBidiRequestList};
    bool isBound = false;
    bool isSilent = false;
};
