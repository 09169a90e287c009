#include "device/bidi_session.h"

#include <algorithm>

namespace {
constexpr DWORD kLargestAnswer = 64 * 1024;

/// The answer to one request of the list.
std::optional<DeviceAnswer> answerAt(IZVBidiRequestList& requests, int index) {
    HRESULT status = E_FAIL;
    requests.GetRequestStatus(index, &status);
    if (status != S_OK) return {};
    DeviceAnswer answer;
    BYTE* data = nullptr;
    DWORD bytes = 0;
    requests.GetResult(index, &answer.type, &data, &bytes);
    if (data) answer.bytes.assign(data, data + std::min(bytes, kLargestAnswer));
    CoTaskMemFree(data);
    return answer;
}
}  // namespace

BidiSession::BidiSession(const std::u16string& printer, SignsOfLife& life) : life(life) {
    isBound = channel && requests && channel->Bind(printer.c_str()) >= 0;
    if (isBound) channel->Configure(0, 0, 1, -1, -1, -1, -1);
}

BidiSession::~BidiSession() {
    if (!isBound) return;
    requests->Clear();
    channel->Unbind();
}

void BidiSession::exchange(HRESULT (IZVBidiChannel::*send)(IZVBidiRequestList*)) {
    const DWORD start = GetTickCount();
    const bool done = (channel.get()->*send)(requests.get()) >= 0;
    isSilent = (!done && GetTickCount() - start >= kSilence) || !life.give();
}

BidiSession::Answers BidiSession::ask(std::span<const std::u16string> identifiers) {
    Answers answers;
    for (; !identifiers.empty();
         identifiers = identifiers.subspan(std::min(kMostAtOnce, identifiers.size()))) {
        const auto batch = identifiers.first(std::min(kMostAtOnce, identifiers.size()));
        if (canAsk()) {
            requests->Clear();
            for (int index = 0; const std::u16string& identifier : batch)
                requests->AddRequest(index++, identifier.c_str());
            exchange(&IZVBidiChannel::SendRequests);
        }
        for (int index = 0; index < static_cast<int>(batch.size()); ++index)
            answers.push_back(canAsk() ? answerAt(*requests.get(), index) : std::nullopt);
    }
    return answers;
}

std::optional<DeviceAnswer> BidiSession::ask(const std::u16string& identifier) {
    return std::move(ask(std::span(&identifier, 1)).front());
}

void BidiSession::set(const std::u16string& identifier, DWORD value) {
    constexpr int kNumber = 2;
    if (!isBound) return;
    requests->Clear();
    requests->AddRequest(0, identifier.c_str());
    requests->SetRequestData(0, kNumber, &value, sizeof value);
    exchange(&IZVBidiChannel::SendSettings);
}
