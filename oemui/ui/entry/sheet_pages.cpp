#include "entry/sheet_pages.h"

#include <algorithm>

#include "exchange/convert_session.h"
#include "exchange/driver_switches.h"
#include "printer_data.h"
#include "rules/page_order.h"
#include "settings/maker_records.h"
#include "settings/settings_codes.h"

namespace {
constexpr int kManifest = 2;

/// As `ACTCTXW` wants it: the library's file and the number of its manifest.
ActivationContext contextOfManifest(HMODULE module) {
    const ACTCTXW wanted{.cbSize = sizeof wanted,
                         .dwFlags = ACTCTX_FLAG_RESOURCE_NAME_VALID | ACTCTX_FLAG_HMODULE_VALID,
                         .lpResourceName = MAKEINTRESOURCEW(kManifest),
                         .hModule = module};
    return ActivationContext(CreateActCtxW(&wanted));
}

/// What the settings remember the page by; -999 stands for both pages of features.
int startMark(SheetPage kind) {
    constexpr int kFeatures = -999;
    return kind == SheetPage::Features || kind == SheetPage::WideFeatures ? kFeatures : pageEntry(kind).title;
}
}  // namespace

LONG SheetPages::PropertySheetDispatcher(PROPSHEETUI_INFO* information, LPARAM parameter, DWORD kind,
                                         IPrintOemDriverUI* core) {
    if (!information) return -1;
    LONG result = 0;
    switch (information->Reason) {
        case PROPSHEETUI_REASON_INIT:
            result = open(*information, reinterpret_cast<OEMUIPSPARAM*>(information->lParamInit), kind, core);
            break;
        case PROPSHEETUI_REASON_GET_INFO_HEADER:
            reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(parameter)->pTitle = nullptr;
            result = 1;
            break;
        case PROPSHEETUI_REASON_DESTROY:
            close(kind);
            result = 1;
            break;
        case PROPSHEETUI_REASON_SET_RESULT:
            result = static_cast<LONG>(reinterpret_cast<const SETRESULT_INFO*>(parameter)->Result);
            break;
        default:
            break;
    }
    information->Result = static_cast<ULONG_PTR>(result);
    return result;
}

// --- the sheet opens

LONG SheetPages::open(PROPSHEETUI_INFO& information, OEMUIPSPARAM* parameters, DWORD kind,
                      IPrintOemDriverUI* core) {
    if (!parameters || !sheet.core) return -1;
    if (isDriverSwitchOn(parameters->hPrinter, kHideNativeSettings)) return 1;
    const CommonSheet common{information.pfnComPropSheet, information.hComPropSheet};
    pages.clear();
    if (!controls) controls = contextOfManifest(sheet.module);
    if (kind != kDocumentSheet) {
        add(SheetPage::About, common, *parameters, core, 0);
        return !pages.empty();
    }
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored) return -1;
    sheet.servicesOffered = services.BIsServicesPageAvailable(sheet, core);
    const auto kinds = sheetPages(sheet, *stored);
    for (std::size_t i = 0; i < kinds.size(); ++i)
        add(kinds[i], common, *parameters, core, static_cast<int>(i));
    chooseStart(common);
    information.UserData = reinterpret_cast<ULONG_PTR>(parameters);
    return !kinds.empty();
}

void SheetPages::add(SheetPage kind, const CommonSheet& common, OEMUIPSPARAM& parameters,
                     IPrintOemDriverUI* core, int position) {
    const PageEntry& entry = pageEntry(kind);
    const std::u16string title = sheet.text(entry.title);
    PROPSHEETPAGEW record{.dwSize = sizeof record};
    if (kind == SheetPage::Services) {
        if (!services.setUp(sheet, parameters, core, record)) return;
    } else {
        if (!entry.make) return;
        Page& page = *pages.emplace_back(entry.make(sheet));
        page.common = common;
        page.position = position;
        page.startMark = startMark(kind);
        const DialogTemplate dialog = page.dialog();
        record.hInstance = static_cast<HINSTANCE>(parameters.hModule);
        record.pszTemplate = MAKEINTRESOURCEW(sheet.rightToLeft ? dialog.mirrored : dialog.usual);
        record.pfnDlgProc = Page::pageProcedure;
        record.lParam = reinterpret_cast<LPARAM>(&page);
    }
    record.dwFlags |= PSP_USETITLE;
    record.pszTitle = title.c_str();
    if (controls) {
        record.dwFlags |= PSP_USEFUSIONCONTEXT;
        record.hActCtx = controls.get();
    }
    const LONG_PTR handle =
        common.call(common.handle, CPSFUNC_ADD_PROPSHEETPAGEW, reinterpret_cast<LPARAM>(&record), 0);
    if (kind == SheetPage::Services) return;
    if (handle > 0)
        pages.back()->handle = handle;
    else
        pages.pop_back();
}

/// The page that was shown last, or one of the first two the first time; else the driver's tree.
void SheetPages::chooseStart(const CommonSheet& common) {
    PrivateDevmode& stored = *sheet.storedSettings();
    const bool driven = isConverting(&stored);  // by another program
    if (!stored.firstUse && !driven &&
        readPrinterNumber(sheet.core->hPrinter, nullptr, u"InstallationComplete") == DWORD{0}) {
        stored.firstUse = 1;
        stored.startPage = startMark(stored.hasShortcuts ? SheetPage::Shortcuts : SheetPage::PaperQuality);
    }
    const auto start = std::find_if(pages.begin(), pages.end(), [&](const auto& page) {
        return page->kind == SheetPage::SettingsInformation || page->startMark == stored.startPage;
    });
    if (start == pages.end() || driven) {
        sheet.highestActivatedPage = -1;
        common.call(common.handle, CPSFUNC_SET_HSTARTPAGE, 0, SSP_TVPAGE);
        return;
    }
    sheet.highestActivatedPage = (*start)->position;
    common.call(common.handle, CPSFUNC_SET_HSTARTPAGE, (*start)->handle, 0);
}

// --- and closes

void SheetPages::close(DWORD kind) {
    if (kind != kDocumentSheet && sheet.core) updateWebAddress(*sheet.core);
    services.tearDown();
}
