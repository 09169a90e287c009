#include "form_size.h"

#include "devmode_view.h"
#include "spooler_query.h"

std::optional<SIZE> formSize(HANDLE printer, const DEVMODEW* devmode, int paper) {
    DWORD count = 0;
    const auto forms = queryBlock<FORM_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumFormsW(printer, 1, buffer, bytes, needed, &count);
    });
    if (!forms) return {};
    constexpr int kMostForms = 255;
    constexpr LONG kMicrometresPerTenth = 100;
    if (const int place = paper - 1; place >= 0 && place < kMostForms && static_cast<DWORD>(place) < count) {
        const SIZEL& size = forms.get()[place].Size;
        return SIZE{size.cx / kMicrometresPerTenth, size.cy / kMicrometresPerTenth};
    }
    return SIZE{fieldOf(devmode, &DEVMODEW::dmPaperWidth), fieldOf(devmode, &DEVMODEW::dmPaperLength)};
}
