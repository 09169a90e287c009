// Asks the simulated device, as the real library asks a printer over its connection.
#include <map>

#include "bidi_server.h"
#include "device_values.h"
#include "served_classes.h"
#include "text.h"

namespace {
struct Request {
    std::u16string identifier;
    std::optional<DeviceValue> answer;
};

class RequestList final : public Served<IZVBidiRequestList, IID_IZVBidiRequestList> {
public:
    std::map<int, Request> requests;

private:
    HRESULT AddRequest(int index, LPCWSTR identifier) override {
        if (!identifier) return E_INVALIDARG;
        requests[index] = {identifier, {}};
        return S_OK;
    }
    HRESULT Clear() override {
        requests.clear();
        return S_OK;
    }
    HRESULT SetRequestData(int index, int, const void* data, DWORD) override {
        return data && requests.contains(index) ? S_OK : E_INVALIDARG;
    }
    HRESULT GetResult(int index, BYTE* type, BYTE** data, DWORD* bytes) override {
        if (!type || !data || !bytes) return E_INVALIDARG;
        *data = nullptr;
        *bytes = 0;
        const auto found = requests.find(index);
        if (found == requests.end() || !found->second.answer) return E_FAIL;
        const DeviceValue& answer = *found->second.answer;
        *type = answer.type;
        *bytes = static_cast<DWORD>(answer.bytes.size());
        *data = static_cast<BYTE*>(CoTaskMemAlloc(answer.bytes.size()));
        std::copy(answer.bytes.begin(), answer.bytes.end(), *data);
        return S_OK;
    }
    HRESULT GetRequestStatus(int index, HRESULT* status) override {
        const auto found = requests.find(index);
        if (!status || found == requests.end()) return E_INVALIDARG;
        *status = found->second.answer ? S_OK : E_FAIL;
        return S_OK;
    }
};

class Channel final : public Served<IZVBidiChannel, IID_IZVBidiChannel> {
    HRESULT Bind(LPCWSTR name) override {
        printer = textAt(name);
        return printer.empty() ? E_INVALIDARG : S_OK;
    }
    HRESULT SendRequests(IZVBidiRequestList* list) override {
        if (!list || printer.empty()) return E_INVALIDARG;
        const platform::SimulatedDevice device(printer);
        if (!device.answers()) return E_FAIL;
        for (auto& [index, request] : static_cast<RequestList*>(list)->requests)
            request.answer = valueOf(device, request.identifier);
        return S_OK;
    }
    /// The simulated device's file is for people to change.
    HRESULT SendSettings(IZVBidiRequestList*) override {
        return platform::SimulatedDevice(printer).answers() ? S_OK : E_FAIL;
    }
    HRESULT Unbind() override {
        printer.clear();
        return S_OK;
    }
    HRESULT Configure(int, int, int, int, int, int, int) override { return S_OK; }

    std::u16string printer;
};

constexpr ServedClass kClasses[] = {{CLSID_ZVBidiChannel, createObject<Channel>},
                                    {CLSID_ZVBidiRequestList, createObject<RequestList>}};
}  // namespace

std::span<const ServedClass> servedClasses() {
    return kClasses;
}
