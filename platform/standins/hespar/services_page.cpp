// The page, and the two functions by which the driver's plug-in finds it.
#include <prcomoem.h>
#include <prsht.h>
#include <shellapi.h>
#include <memory>

#include "controls.h"
#include "dialog.h"
#include "own_module.h"
#include "printer_data.h"

namespace {
class ServicesPage : public Dialog {
public:
    explicit ServicesPage(HANDLE printer) {
        // "address,port"
        const auto stored = readPrinterText(printer, nullptr, u"ZVEWSIPAddress");
        if (stored) address = stored->substr(0, stored->find(u','));
    }

    static INT_PTR CALLBACK pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) lParam = reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam;
        return procedure(window, message, wParam, lParam);
    }

private:
    void setText(HWND, int) const override {}  // the template has them
    BOOL onInit() override {
        EnableWindow(GetDlgItem(window, IDC_OPEN_PAGES), !address.empty());
        if (!address.empty()) SetDlgItemTextW(window, IDC_ADDRESS, address.c_str());
        return TRUE;
    }
    bool onCommand(int control, int) override {
        if (control != IDC_OPEN_PAGES) return false;
        ShellExecuteW(window, nullptr, (u"http://" + address + u"/").c_str(), nullptr, nullptr,
                      SW_SHOWNORMAL);
        return true;
    }

    std::u16string address;
};
}  // namespace

PLATFORM_EXPORT BOOL ServicesInit(void*, OEMUIPSPARAM* parameters, OEMCUIPPARAM*, IPrintOemDriverUI*,
                                  HINSTANCE* module, DLGPROC* procedure, LPARAM* page, DWORD*) {
    *module = ownModule();
    *procedure = ServicesPage::pageProcedure;
    *page = reinterpret_cast<LPARAM>(static_cast<Dialog*>(new ServicesPage(parameters->hPrinter)));
    return TRUE;
}

PLATFORM_EXPORT void ServicesDeInit(LPARAM page) {
    delete reinterpret_cast<Dialog*>(page);
}
