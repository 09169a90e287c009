#include "entry/sheet_pages.h"

#include <algorithm>

#include "exchange/convert_session.h"
#include "exchange/driver_switches.h"
#include "options/feature_tests.h"
#include "printer_data.h"
#include "rules/feature_questions.h"
#include "rules/paper/custom_limits.h"
#include "rules/tab_order.h"
#include "settings/maker_records.h"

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

constexpr int kFeatures = -999;

/// What the settings remember the page by: the number of its title, but for one.
int startMark(SheetPage kind) {
    return kind == SheetPage::Features ? kFeatures : pageEntry(kind).title;
}
/// A sheet has one page of features. Settings may come from a printer with the other one.
bool isRememberedBy(SheetPage kind, int mark) {
    return pageEntry(kind).title == (mark == kFeatures ? pageEntry(SheetPage::Features).title : mark);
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

Page* SheetPages::make(SheetPage kind, int position) {
    const PageEntry& entry = pageEntry(kind);
    if (!entry.make) return nullptr;
    Page& page = *pages.emplace_back(entry.make(sheet));
    page.position = position;
    page.startMark = startMark(kind);
    return &page;
}

void SheetPages::create(IPrintOemDriverUI* core) {
    pages.clear();
    sheet.itemsOnPages.clear();
    sheet.servicesOffered = services.BIsServicesPageAvailable(sheet, core);
    hasServices = false;
    int position = 0;
    for (const SheetPage kind : sheetPages(sheet, *sheet.storedSettings())) {
        if (const Page* const page = make(kind, position++))
            std::ranges::copy(page->itemsShown(), std::back_inserter(sheet.itemsOnPages));
        else
            hasServices |= kind == SheetPage::Services;
    }
}

bool SheetPages::has(SheetPage kind) const {
    return std::ranges::any_of(pages, [=](const auto& page) { return page->kind == kind; });
}

LONG SheetPages::open(PROPSHEETUI_INFO& information, OEMUIPSPARAM* parameters, DWORD kind,
                      IPrintOemDriverUI* core) {
    if (!parameters || !sheet.core) return -1;
    if (isDriverSwitchOn(parameters->hPrinter, kHideNativeSettings)) return 1;
    const CommonSheet common{information.pfnComPropSheet, information.hComPropSheet, parameters};
    if (!sheet.controls) sheet.controls = contextOfManifest(sheet.module);
    if (kind != kDocumentSheet) {
        pages.clear();
        add(*make(SheetPage::About, 0), common, *parameters);
        return 1;
    }
    if (!sheet.storedSettings()) return -1;
    for (const auto& page : pages) add(*page, common, *parameters);
    const auto has = [&](Feature feature) { return exists(sheet.options(), feature); };
    if (!has(Feature::SimplifiedUI) || has(Feature::DocUISUI) || BIsPlotvanePrinter(sheet))
        BUpdateCustomSizeLimits(sheet);
    PROPSHEETPAGEW record{.dwSize = sizeof record};
    if (hasServices && services.setUp(sheet, *parameters, core, record))
        add(record, SheetPage::Services, common);
    chooseStart(common);
    return 1;
}

void SheetPages::add(Page& page, const CommonSheet& common, const OEMUIPSPARAM& parameters) {
    const DialogTemplate dialog = page.dialogTemplate();
    PROPSHEETPAGEW record{.dwSize = sizeof record,
                          .hInstance = static_cast<HINSTANCE>(parameters.hModule),
                          .pszTemplate = MAKEINTRESOURCEW(sheet.rightToLeft ? dialog.mirrored : dialog.usual),
                          .pfnDlgProc = Page::pageProcedure,
                          .lParam = reinterpret_cast<LPARAM>(&page)};
    // It asks for a missing PIN, whether somebody looks at it or not.
    if (page.kind == SheetPage::JobStorage) record.dwFlags |= PSP_PREMATURE;
    page.common = common;
    page.handle = add(record, page.kind, common);
}

LONG_PTR SheetPages::add(PROPSHEETPAGEW& record, SheetPage kind, const CommonSheet& common) const {
    const std::u16string title = sheet.text(pageEntry(kind).title);
    record.dwFlags |= PSP_USETITLE;
    record.pszTitle = title.c_str();
    if (sheet.controls) {
        record.dwFlags |= PSP_USEFUSIONCONTEXT;
        record.hActCtx = sheet.controls.get();
    }
    return common.call(common.handle, CPSFUNC_ADD_PROPSHEETPAGEW, reinterpret_cast<LPARAM>(&record), 0);
}

/// The page that was shown last, or one of the first two the first time; else the driver's tree.
void SheetPages::chooseStart(const CommonSheet& common) {
    PrivateDevmode& stored = *sheet.storedSettings();
    const bool driven = isConverting(&stored);  // by another program
    if (!stored.firstUse && !driven &&
        readPrinterNumber(sheet.core->hPrinter, nullptr, u"InstallationComplete") == DWORD{0}) {
        stored.firstUse = 1;
        stored.startPage =
            startMark(has(SheetPage::Shortcuts) ? SheetPage::Shortcuts : SheetPage::PaperQuality);
    }
    const auto start = std::find_if(pages.begin(), pages.end(), [&](const auto& page) {
        return page->handle > 0 &&
               (page->kind == SheetPage::SettingsInformation || isRememberedBy(page->kind, stored.startPage));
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
