#include "entry/services_page.h"

#include <algorithm>

#include "component_files.h"
#include "options/feature_tests.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/feature_questions.h"
#include "settings/maker_records.h"
#include "text.h"

namespace {
constexpr int kServicesTemplate = 206;
using ServicesInit = BOOL (*)(CComponentLibrary*, OEMUIPSPARAM*, OEMCUIPPARAM*, IPrintOemDriverUI*,
                              HINSTANCE* module, DLGPROC* procedure, LPARAM* pageData, DWORD* unused);
using ServicesDeInit = void (*)(LPARAM pageData);

/// At most one service may be left to what the printer can't offer now.
bool anyServiceIsLeft(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    if (exists(options, Feature::Aidnest) || !exists(options, Feature::PSServicesOption)) return true;
    const HANDLE printer = sheet.core->hPrinter;
    const bool hasWebPages = isWebLinkUsable(printer);
    bool isLeft = false;
    for (const std::u16string& service : offeredServices(sheet)) {
        // Without web pages only the last one counts.
        if (!hasWebPages) isLeft = false;
        const bool needsWebPages = equalNoCase(service, u"EmbeddedServer") ||
                                   equalNoCase(service.substr(0, 19), u"ZVColorUsageLogFile");
        if (equalNoCase(service, u"LaunchToolBox")) {
            isLeft = isLeft || toolboxPath(printer);
        } else if (!equalNoCase(service, u"ZVServiceFileNameEnd") && (hasWebPages || !needsWebPages)) {
            return true;
        }
    }
    return isLeft;
}
}  // namespace

bool ServicesPage::BIsServicesPageAvailable(const CZVUiContext& sheet, IPrintOemDriverUI* core) {
    libraryName.clear();
    if (!core || !sheet.core) return false;
    const HANDLE printer = sheet.core->hPrinter;
    const auto hidden = readPrinterText(printer, u"KFGDriverData\\Printing\\OptItems", u"ServicesTab");
    if ((hidden && equalNoCase(*hidden, u"FALSE")) ||
        readPrinterNumber(printer, nullptr, u"InstallationComplete") != DWORD{0})
        return false;
    char name[16] = {};
    DWORD needed = 0, options = 0;
    if (FAILED(core->DrvGetDriverSetting(sheet.core->poemuiobj, "PSAlignmentFile", name, sizeof name, &needed,
                                         &options)))
        return false;
    name[sizeof name - 1] = '\0';
    const auto wide = widen(name);
    // It becomes a path.
    if (!wide || !isPlainFileName(*wide) || !isDependentFile(printer, *wide)) return false;
    libraryName = name;
    return anyServiceIsLeft(sheet);
}

bool ServicesPage::setUp(CZVUiContext& sheet, OEMUIPSPARAM& parameters, IPrintOemDriverUI* core,
                         PROPSHEETPAGEW& page) {
    tearDown();
    if (libraryName.empty()) return false;
    library = std::make_unique<CComponentLibrary>(parameters.pPrinterName, libraryName);
    const auto begin = reinterpret_cast<ServicesInit>(library->getProcAddress("ServicesInit"));
    if (!begin || !library->getProcAddress("ServicesDeInit")) return library.reset(), false;
    DWORD unused = 0;
    page.dwFlags = PSP_USEICONID;
    if (!begin(library.get(), &parameters, sheet.core, core, &page.hInstance, &page.pfnDlgProc, &pageData,
               &unused))
        return library.reset(), false;
    page.lParam = pageData;
    page.pszTemplate = MAKEINTRESOURCEW(kServicesTemplate);
    return true;
}

void ServicesPage::tearDown() {
    if (!library) return;
    if (const auto end = reinterpret_cast<ServicesDeInit>(library->getProcAddress("ServicesDeInit")))
        end(pageData);
    library.reset();
}
