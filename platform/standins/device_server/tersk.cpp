// Knows the ports that talk both ways.
#include <algorithm>

#include "bidi_server.h"
#include "served_classes.h"
#include "text.h"

namespace {
class PortProbe final : public Served<IZVBidiPortProbe, IID_IZVBidiPortProbe> {
    /// Files and folders never say anything.
    HRESULT IsBidiPort(LPCWSTR, LPCWSTR port, int* isBidi, int* kind) override {
        if (!port || !isBidi) return E_INVALIDARG;
        constexpr std::u16string_view kSilent[] = {u"FILE:", u":\\"};
        *isBidi = std::none_of(std::begin(kSilent), std::end(kSilent),
                               [&](std::u16string_view part) { return containsNoCase(port, part); });
        if (kind) *kind = 0;
        return S_OK;
    }
};
constexpr ServedClass kClasses[] = {{CLSID_ZVBidiPortProbe, createObject<PortProbe>}};
}  // namespace

std::span<const ServedClass> servedClasses() {
    return kClasses;
}
