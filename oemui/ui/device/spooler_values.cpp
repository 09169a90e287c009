/*
 * Asks the system's spooler for one value by its schema name and returns it when it is an integer.
 * The request runs under a time limit, and its answers are searched in order until one fits the
 * name and type.
 */
#include "device/spooler_values.h"

#include <bidispl.h>
#include <cstring>
#include <string>

#include "device/component.h"
#include "device/patience.h"
#include "rules/description/xml_node.h"
#include "text.h"

namespace {
struct FreeTask {
    void operator()(void* memory) const { CoTaskMemFree(memory); }
};
template <class T>
using TaskBlock = std::unique_ptr<T, FreeTask>;

/// One of the answers to the request, when it is a number and belongs to the value.
std::optional<int> numberAt(IBidiRequest& request, DWORD index, std::u16string_view value) {
    LPWSTR schema = nullptr;
    BYTE* data = nullptr;
    DWORD type = BIDI_NULL;
    ULONG bytes = 0;
    const HRESULT result = request.GetOutputData(index, &schema, &type, &data, &bytes);
    // Schema and data are ours to free once the call returns. They are taken over before the
    // checks, so each way out frees them.
    const TaskBlock<WCHAR> ownedSchema(schema);
    const TaskBlock<BYTE> ownedData(data);
    int number;
    if (FAILED(result) || type != BIDI_INT || !data || bytes < sizeof number ||
        !equalNoCase(textAt(schema), value))
        return {};
    // Copied rather than cast, as the bytes need not be aligned for an int.
    std::memcpy(&number, data, sizeof number);
    return number;
}

std::optional<int> ask(const std::u16string& printer, const std::u16string& value) {
    // Stays open until the two components below are released, since they are destroyed in reverse
    // order.
    const ComApartment apartment;
    const Component<IBidiSpl> spooler(CLSID_BidiSpl, IID_IBidiSpl);
    const Component<IBidiRequest> request(CLSID_BidiRequest, IID_IBidiRequest);
    if (!spooler || !request || FAILED(spooler->BindDevice(printer.c_str(), BIDI_ACCESS_USER))) return {};
    std::optional<int> number;
    DWORD count = 0;
    // The request has a result of its own, apart from whether the calls succeeded; both must be
    // good before answers are counted.
    HRESULT result = E_FAIL;
    if (SUCCEEDED(request->SetSchema(value.c_str())) && SUCCEEDED(spooler->SendRecv(u"Get", request.get())) &&
        SUCCEEDED(request->GetResult(&result)) && SUCCEEDED(result) &&
        SUCCEEDED(request->GetEnumCount(&count)))
        for (DWORD index = 0; index < count && !number; ++index)
            number = numberAt(*request.get(), index, value);
    spooler->UnbindDevice();
    return number;
}
}  // namespace

std::optional<int> askSpooler(const std::u16string& printer, const std::u16string& value) {
    // The work gets copies of both texts. No answer in time and an answer without a number both
    // end as nothing.
    const auto answer = answerWithin([=](SignsOfLife&) { return ask(printer, value); });
    return answer.value_or(std::nullopt);
}
