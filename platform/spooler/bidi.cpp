// What the spooler can ask a device about itself.
#include <bidispl.h>

#include <cstring>
#include <optional>

#include "com/classes.h"
#include "com/object.h"
#include "kernel/text.h"
#include "spooler/answer.h"
#include "spooler/printers.h"
#include "standins/device/device_file.h"

namespace platform::spooler {
namespace {

using Value = std::optional<LONG>;  // nothing: the device doesn't know what that is

/// The sets of cartridges that devices have numbers for.
Value cartridgeSet(const SimulatedDevice& device) {
    constexpr struct {
        std::u16string_view name;
        int number;
    } kSets[] = {{u"tricolour", 2},       {u"black", 4},           {u"photo", 5},
                 {u"photo and black", 9}, {u"photo and grey", 10}, {u"photo and photo grey", 11}};
    const auto in = device.text("cartridges");
    if (!in) return {};
    for (const auto& set : kSets)
        if (equalNoCase(*in, set.name)) return set.number;
    return 1;
}

Value isThere(const SimulatedDevice& device, std::string_view part) {
    return device.text(part) ? Value(device.has(part) ? 1 : 0) : Value();
}

constexpr struct {
    std::u16string_view schema;
    Value (*value)(const SimulatedDevice&);
} kSchema[] = {
    {u"/Printer/PenStatus", cartridgeSet},
    {u"/Printer/Installableoption/Duplexunit",
     [](const SimulatedDevice& device) { return isThere(device, "duplex unit"); }},
    {u"/Printer/InputBin", [](const SimulatedDevice& device) { return isThere(device, "tray 2 installed"); }},
};

template <class Character>
Character* copyOf(const Character* from, std::size_t count) {
    auto* const copy = static_cast<Character*>(CoTaskMemAlloc(count * sizeof(Character)));
    if (copy) std::memcpy(copy, from, count * sizeof(Character));
    return copy;
}

class Request final : public Component<IBidiRequest, IID_IBidiRequest> {
public:
    HRESULT SetSchema(LPCWSTR schema) override {
        schema_ = viewOf(schema);
        return schema_.empty() ? E_INVALIDARG : S_OK;
    }
    HRESULT SetInputData(DWORD, const BYTE*, UINT) override { return E_NOTIMPL; }  // nothing is set here
    HRESULT GetResult(HRESULT* result) override {
        if (!result) return E_POINTER;
        *result = result_;
        return S_OK;
    }
    HRESULT GetOutputData(DWORD index, LPWSTR* schema, DWORD* type, BYTE** data, ULONG* bytes) override {
        if (!schema || !type || !data || !bytes) return E_POINTER;
        if (index != 0 || !answer_) return E_INVALIDARG;
        *schema = copyOf(schema_.c_str(), schema_.size() + 1);
        *type = BIDI_INT;
        *data = copyOf(reinterpret_cast<const BYTE*>(&*answer_), sizeof *answer_);
        *bytes = sizeof *answer_;
        return *schema && *data ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT GetEnumCount(DWORD* count) override {
        if (!count) return E_POINTER;
        *count = answer_ ? 1 : 0;
        return S_OK;
    }

    void ask(const SimulatedDevice& device) {
        answer_.reset();
        for (const auto& row : kSchema)
            if (equalNoCase(schema_, row.schema)) answer_ = row.value(device);
        result_ = answer_ ? S_OK : HRESULT_FROM_WIN32(ERROR_NOT_SUPPORTED);
    }

private:
    std::u16string schema_;
    Value answer_;
    HRESULT result_ = S_OK;
};

class Channel final : public Component<IBidiSpl, IID_IBidiSpl> {
public:
    HRESULT BindDevice(LPCWSTR printer, DWORD) override {
        printer_.clear();
        const DWORD error = codeOf([&] {
            const auto found = findPrinter(viewOf(printer));
            if (found) printer_ = found->name;
            return found ? ERROR_SUCCESS : ERROR_INVALID_PRINTER_NAME;
        });
        return error == ERROR_SUCCESS ? S_OK : HRESULT_FROM_WIN32(error);
    }
    HRESULT UnbindDevice() override {
        printer_.clear();
        return S_OK;
    }
    HRESULT SendRecv(LPCWSTR action, IBidiRequest* request) override {
        auto* const ours = dynamic_cast<Request*>(request);  // the only class that makes them
        if (!ours) return E_INVALIDARG;
        if (printer_.empty()) return HRESULT_FROM_WIN32(ERROR_INVALID_HANDLE);
        if (!equalNoCase(viewOf(action), u"Get")) return HRESULT_FROM_WIN32(ERROR_NOT_SUPPORTED);
        const SimulatedDevice device(printer_);
        if (!device.answers()) return HRESULT_FROM_WIN32(ERROR_TIMEOUT);
        ours->ask(device);
        return S_OK;
    }

private:
    std::u16string printer_;
};

template <class Object>
HRESULT create(REFIID id, void** object) {
    auto* const made = new Object;
    const HRESULT result = made->QueryInterface(id, object);
    made->Release();
    return result;
}
const bool registered =
    offerClass(CLSID_BidiRequest, create<Request>) && offerClass(CLSID_BidiSpl, create<Channel>);

}  // namespace
}  // namespace platform::spooler
