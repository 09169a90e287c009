// Printing on both sides: by the printer's unit, or by turning the paper by hand.
#include "frame/czv_ui_context.h"
#include "frame/printer_queries.h"
#include "printer_data.h"
#include "rules/device_papers.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "system_version.h"

namespace {
int duplexOption(short duplex) {
    return duplex == DMDUP_VERTICAL ? 1 : duplex == DMDUP_HORIZONTAL ? 2 : 0;
}

/// While a large paper is scaled, the printer sees the smaller one. Selected for as long as this lives, so
/// that the core judges by it.
class PrintedPaper {
public:
    explicit PrintedPaper(const CZVUiContext& context) : options(context.options()) {
        const DevicePapers device(context);
        const std::u16string name(device->nameOf(context.largePaperNumber));
        known = !device->papers.empty() && !device->paperNames.empty();
        if (name.empty() || options.findById(DMPUB_FORMNAME, 0, forms) != kOptionDone) return;
        for (int i = 0; i < optionCount(*forms); ++i) {
            if (!equalNoCase(textAt(nameOf(*optionAt(*forms, i))), name)) continue;
            before = forms->Sel;
            options.apply(*forms, {.select = i, .previous = 0});
            return;
        }
    }
    ~PrintedPaper() {
        if (before) options.apply(*forms, {.select = *before, .previous = 0, .unmarked = *before});
    }
    PrintedPaper(const PrintedPaper&) = delete;
    PrintedPaper& operator=(const PrintedPaper&) = delete;

    bool known;  // the device told its papers

private:
    OptionItems options;
    OPTITEM* forms = nullptr;
    std::optional<LONG> before;
};
}  // namespace

BOOL CZVUiContext::BIsDuplexUnitInstalled(BOOL update) {
    if (!block || !exists(options(), u"DuplexUnit")) return FALSE;
    OPTITEM* item;
    bool result = false;
    if (update || options().findById(DMPUB_DUPLEX, 0, item) == kOptionDone) {
        if (!duplexUnit) {
            // An administrator's word counts more than the option.
            const auto disabled = readPrinterNumber(block->hPrinter, nullptr, u"QuellorDisableDuplex");
            duplexUnit = disabled ? *disabled == 0 : isInstalled(options(), u"DuplexUnit");
        }
        result = *duplexUnit;
    }
    if (update && readPrinterNumber(block->hPrinter, nullptr, u"QuellorUpdateDuplexSetting").value_or(0) &&
        options().find(u"DuplexUnit", item) == kOptionDone)
        options().apply(*item, {.select = result,
                                .set = OPTIF_CALLBACK | OPTIF_CHANGED,
                                .previous = result,
                                .mode = kPrinterSheet});
    return result;
}

BOOL CZVUiContext::BIsManualDuplexAvailable() const {
    if (!block || !isInstalled(options(), u"ManualDuplex")) return FALSE;
    if (pdlOf(*this) == kPostScript && !isSystemAtLeast(5, 1)) return FALSE;
    if (workingSettings.spoolingMode != kAllLayoutFunctions) return FALSE;
    // A dialog that printing waits for would appear on the server, where nobody sees it.
    const auto model = options().option(u"ZVManualDuplexDialogModel");
    return !(model && equalNoCase(*model, u"Modal") && !isLocalPrinter(block->hPrinter));
}

int CZVUiContext::IGetUseAutoDuplexUnit() const {
    const auto use = options().option(u"ZVUseAutoDuplexUnit");
    return !use ? 0 : equalNoCase(*use, u"TRUE") ? 1 : 2;
}

DWORD CZVUiContext::BSetDuplexItemFromDevmode(short duplex) const {
    return options().selectById(DMPUB_DUPLEX, 0, duplexOption(duplex));
}

void CZVUiContext::VSetPrintOnBothSidesManually(BOOL on) const {
    options().select(keywordOf(DriverFeature::ManualTwoSided, *this), on ? 1 : 0, kDocumentSheet);
}

DWORD CZVUiContext::BSyncDuplexItem() {
    if (!block) return kOptionDone;
    const short duplex = workingSettings.duplex;
    const bool unit = BIsDuplexUnitInstalled(FALSE);
    const bool byHand = BIsManualDuplexAvailable();
    DWORD status = kOptionDone;
    workingSettings.manualTwoSided = 0;
    if (!byHand) {
        if (unit) status = BSetDuplexItemFromDevmode(duplex);
        VSetPrintOnBothSidesManually(FALSE);
        return status;
    }
    bool unitCan = unit;
    if (unit) {
        std::optional<PrintedPaper> printed;
        if (pdlOf(*this) == kPcl3 && largePaperScaling && !printed.emplace(*this).known) return status;
        OPTITEM *sides = nullptr, *manual = nullptr;
        options().findById(DMPUB_DUPLEX, 0, sides);
        options().find(keywordOf(DriverFeature::ManualTwoSided, *this), manual);
        const bool conflicts = sides && isMarked(optionAt(*sides, duplexOption(duplex))) &&
                               !(manual && isMarked(optionAt(*manual, 1)));
        unitCan = !conflicts && workingSettings.straightPaperPath != 1 && IGetUseAutoDuplexUnit() != 2;
        status = BSetDuplexItemFromDevmode(unitCan ? duplex : short{DMDUP_SIMPLEX});
    }
    workingSettings.manualTwoSided = !unitCan && duplex != DMDUP_SIMPLEX;
    VSetPrintOnBothSidesManually(workingSettings.manualTwoSided);
    return status;
}

void CZVUiContext::VClearDuplexWithoutDuplexer(PrivateDevmode& settings, const DEVMODEW& publicPart,
                                               PrivateDevmode& copy) {
    if (!block || BIsDuplexUnitInstalled(FALSE) || BIsManualDuplexAvailable()) return;
    const bool booklet = settings.booklet != 0;
    for (PrivateDevmode* const each : {&settings, &copy}) {
        each->duplex = DMDUP_SIMPLEX;
        each->flipPagesUp = 0;
        each->straightPaperPath = 0;
        if (!booklet) continue;
        each->booklet = 0;
        each->fitToPaper = 0;
        each->fitPaperSize = publicPart.dmPaperSize;
    }
}

void CZVUiContext::VSetStraightPaperPath(BOOL on) {
    if (options().select(u"ZVStraightPaperPath", on ? 1 : 0, kDocumentSheet) != kOptionDone) return;
    workingSettings.straightPaperPath = on;
    BSyncDuplexItem();
}
