// The maker's server as a test plays it: answers by identifier, and tells what it was asked.
#pragma once

#include <map>
#include <mutex>

#include "bidi_server.h"
#include "com/object.h"
#include "device/answer_cache.h"
#include "testing/com.h"

namespace device_tests {

// Registers its own COM classes, so code that creates the maker's objects gets these. A request
// list collects identifiers by index, the channel counts the batch and runs onSend, and the list
// then looks each identifier up in the answers. The registered creators keep a pointer to this
// object, so it must stay in place and outlive whatever still asks.
class PlayedServer {
public:
    PlayedServer() {
        using platform::testing::registerClass;
        registerClass(CLSID_ZVBidiPortProbe, creatorOf<Probe>());
        registerClass(CLSID_ZVBidiChannel, creatorOf<Channel>());
        registerClass(CLSID_ZVBidiRequestList, creatorOf<Requests>());
        registerClass(CLSID_ZVBidiObjectServer, creatorOf<Probe>());
    }

    // Read without the lock when results are fetched, so a test fills it before a batch is under
    // way.
    std::map<std::u16string, DeviceAnswer> answers;
    std::vector<std::size_t> batches;  // questions in each call
    std::vector<DWORD> settings;       // values written
    // Runs on the thread that sends, and its result becomes the result of the send. A test can
    // block in it to delay the answers.
    std::function<HRESULT()> onSend = [] { return S_OK; };

private:
    std::mutex lock;  // several batches may come at once

    // The creator ignores the interface asked for and makes a new object each time, tied to this
    // server.
    template <class Object>
    platform::CreateObject creatorOf() {
        return [this](REFIID, void** object) {
            *object = new Object(*this);
            return S_OK;
        };
    }

    struct Probe final : platform::Component<IZVBidiPortProbe, IID_IZVBidiPortProbe> {
        explicit Probe(PlayedServer&) {}
        HRESULT IsBidiPort(LPCWSTR, LPCWSTR, int* isBidi, int*) override {
            *isBidi = 1;
            return S_OK;
        }
    };
    struct Requests final : platform::Component<IZVBidiRequestList, IID_IZVBidiRequestList> {
        explicit Requests(PlayedServer& server) : server(server) {}
        // The index is the caller's key for the status and the result later; using it again
        // replaces the earlier identifier.
        HRESULT AddRequest(int index, LPCWSTR identifier) override {
            identifiers[index] = identifier;
            return S_OK;
        }
        HRESULT Clear() override {
            identifiers.clear();
            return S_OK;
        }
        // A value is noted as soon as it is set, not when SendSettings is called. It is read as a
        // DWORD, so the data must have at least four bytes.
        HRESULT SetRequestData(int, int, const void* data, DWORD) override {
            server.settings.push_back(*static_cast<const DWORD*>(data));
            return S_OK;
        }
        // The bytes are allocated with CoTaskMemAlloc, so the caller has to release them with
        // CoTaskMemFree. Both at() calls throw for what isn't there, so a caller asks
        // GetRequestStatus first.
        HRESULT GetResult(int index, BYTE* type, BYTE** data, DWORD* bytes) override {
            const DeviceAnswer& answer = server.answers.at(identifiers.at(index));
            *type = answer.type;
            *bytes = static_cast<DWORD>(answer.bytes.size());
            *data = static_cast<BYTE*>(CoTaskMemAlloc(answer.bytes.size()));
            std::copy(answer.bytes.begin(), answer.bytes.end(), *data);
            return S_OK;
        }
        // The call itself succeeds; an identifier without an answer is reported as E_FAIL through
        // the parameter.
        HRESULT GetRequestStatus(int index, HRESULT* status) override {
            *status = server.answers.contains(identifiers.at(index)) ? S_OK : E_FAIL;
            return S_OK;
        }

        PlayedServer& server;
        std::map<int, std::u16string> identifiers;
    };
    struct Channel final : platform::Component<IZVBidiChannel, IID_IZVBidiChannel> {
        explicit Channel(PlayedServer& server) : server(server) {}
        HRESULT Bind(LPCWSTR) override { return S_OK; }
        HRESULT SendRequests(IZVBidiRequestList* list) override {
            {
                // The lock covers only the counting. If it were held during onSend, one blocked
                // batch would stop the others from even being counted.
                const std::lock_guard guard(server.lock);
                server.batches.push_back(static_cast<Requests*>(list)->identifiers.size());
            }
            return server.onSend();
        }
        HRESULT SendSettings(IZVBidiRequestList*) override { return S_OK; }
        HRESULT Unbind() override { return S_OK; }
        HRESULT Configure(int, int, int, int, int, int, int) override { return S_OK; }

        PlayedServer& server;
    };
};

}  // namespace device_tests
