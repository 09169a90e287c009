#include "rules/layout/two_sided.h"

#include "options/feature_tests.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/colour/colour_choice.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/layout_rules.h"
#include "rules/paper/device_papers.h"
#include "settings/settings_codes.h"
#include "system_version.h"

namespace {
int duplexOption(short duplex) {
    return duplex == DMDUP_VERTICAL ? 1 : duplex == DMDUP_HORIZONTAL ? 2 : 0;
}

/// What is brought to other paper is printed on that. Selected for as long as this lives, so that the core
/// judges by it.
class PrintedPaper {
public:
    explicit PrintedPaper(const CZVUiContext& sheet) : options(sheet.options()) {
        const DevicePapers device(sheet);
        const std::u16string name(device->nameOf(sheet.workingSettings.fitPaperSize));
        known = !device->papers.empty() && !device->paperNames.empty();
        forms = options.findById(DMPUB_FORMNAME);
        const auto smaller = forms ? optionNamed(*forms, name) : std::nullopt;
        if (!smaller) return;
        before = forms->Sel;
        options.apply(*forms, {.select = *smaller, .previous = 0});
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

bool BIsDuplexUnitInstalled(CZVUiContext& sheet, bool update) {
    if (!sheet.core || !exists(sheet.options(), Feature::DuplexUnit)) return false;
    bool result = false;
    if (update || sheet.options().findById(DMPUB_DUPLEX)) {
        if (!sheet.duplexUnit) {
            // An administrator's word counts more than the option.
            const auto disabled = readPrinterNumber(sheet.core->hPrinter, nullptr, u"QuellorDisableDuplex");
            sheet.duplexUnit = disabled ? *disabled == 0 : isInstalled(sheet.options(), Feature::DuplexUnit);
        }
        result = *sheet.duplexUnit;
    }
    OPTITEM* const item = sheet.options().find(Feature::DuplexUnit);
    if (update && item &&
        readPrinterNumber(sheet.core->hPrinter, nullptr, u"QuellorUpdateDuplexSetting").value_or(0))
        sheet.options().apply(*item, {.select = result,
                                      .set = OPTIF_CALLBACK | OPTIF_CHANGED,
                                      .previous = result,
                                      .sheet = kPrinterSheet});
    return result;
}

bool BIsManualDuplexAvailable(const CZVUiContext& sheet) {
    if (!sheet.core || !isInstalled(sheet.options(), Feature::ManualDuplex)) return false;
    if (pdlOf(sheet) == kPostScript && !isSystemAtLeast(5, 1)) return false;
    if (sheet.workingSettings.spoolingMode != kAllLayoutFunctions) return false;
    // A dialog that printing waits for would appear on the server, where nobody sees it.
    const auto model = sheet.options().option(Feature::ManualDuplexDialogModel);
    return !(model && equalNoCase(*model, u"Modal") && !isLocalPrinter(sheet.core->hPrinter));
}

int IGetUseAutoDuplexUnit(const CZVUiContext& sheet) {
    const auto use = sheet.options().option(Feature::UseAutoDuplexUnit);
    return !use ? 0 : equalNoCase(*use, u"true") ? 1 : 2;
}

bool BSetDuplexItemFromDevmode(const CZVUiContext& sheet, short duplex) {
    return sheet.options().selectById(DMPUB_DUPLEX, 0, duplexOption(duplex));
}

void VSetPrintOnBothSidesManually(const CZVUiContext& sheet, bool on) {
    sheet.options().select(Feature::PrintOnBothSidesManually, on ? 1 : 0);
}

void BSyncDuplexItem(CZVUiContext& sheet) {
    if (!sheet.core) return;
    const short duplex = sheet.workingSettings.duplex;
    const bool unit = BIsDuplexUnitInstalled(sheet, false);
    const bool byHand = BIsManualDuplexAvailable(sheet);
    sheet.workingSettings.manualTwoSided = 0;
    if (!byHand) {
        if (unit) BSetDuplexItemFromDevmode(sheet, duplex);
        VSetPrintOnBothSidesManually(sheet, false);
        return;
    }
    bool unitCan = unit;
    if (unit) {
        std::optional<PrintedPaper> printed;
        if (pdlOf(sheet) == kPcl3 && sheet.workingSettings.fitToPaper && !printed.emplace(sheet).known)
            return;
        const OPTITEM* const sides = sheet.options().findById(DMPUB_DUPLEX);
        const OPTITEM* const manual = sheet.options().find(Feature::PrintOnBothSidesManually);
        const bool conflicts = sides && isMarked(optionAt(*sides, duplexOption(duplex))) &&
                               !(manual && isMarked(optionAt(*manual, 1)));
        unitCan =
            !conflicts && sheet.workingSettings.straightPaperPath != 1 && IGetUseAutoDuplexUnit(sheet) != 2;
    }
    BSetDuplexItemFromDevmode(sheet, unitCan ? duplex : short{DMDUP_SIMPLEX});
    sheet.workingSettings.manualTwoSided = !unitCan && duplex != DMDUP_SIMPLEX;
    VSetPrintOnBothSidesManually(sheet, sheet.workingSettings.manualTwoSided);
}

void chooseBothSides(CZVUiContext& sheet, bool on) {
    PrivateDevmode& settings = sheet.workingSettings;
    settings.duplex = static_cast<short>(
        on ? duplexBinding(settings.pagesPerSheetCode, settings.orientation, false, false) : DMDUP_SIMPLEX);
    settings.flipPagesUp = 0;
    settleBothSides(sheet);
    // Ink printers lay their sheets down face up.
    if (pdlOf(sheet) == kPcl3 && exists(sheet.options(), Feature::OutputOrderReverse))
        VSetPageOrder(sheet, on);
}

void settleBothSides(CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    if (sheet.workingSettings.duplex == DMDUP_SIMPLEX) return dropBothSides(sheet);
    makeRoomFor(sheet, LayoutChoice::BothSides);
    VReplaceBlackOnlyGrayscale(sheet);
    BSyncDuplexItem(sheet);
    VCheckCustomSizeDuplex(sheet);
    const OPTITEM* const sources = options.findById(DMPUB_DEFSOURCE);
    if (sources && isMarked(optionAt(*sources, sources->Sel))) options.selectById(DMPUB_DEFSOURCE, 0, 0);
    if (sheet.workingSettings.manualTwoSided) options.select(Feature::Stapling, 0);
}

void settleBinding(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (settings.duplex == DMDUP_SIMPLEX) return;
    const bool booklet = settings.booklet != 0;
    if (booklet) settings.flipPagesUp = flipsPagesUp(settings);
    settings.duplex = static_cast<short>(
        duplexBinding(settings.pagesPerSheetCode, settings.orientation, settings.flipPagesUp != 0, booklet));
    BSyncDuplexItem(sheet);
}

void VClearDuplexWithoutDuplexer(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored || BIsDuplexUnitInstalled(sheet, false) || BIsManualDuplexAvailable(sheet)) return;
    PrivateDevmode& settings = sheet.workingSettings;
    dropBothSides(sheet);
    settings.straightPaperPath = 0;
    stored->duplex = settings.duplex;
    for (const auto field :
         {&PrivateDevmode::flipPagesUp, &PrivateDevmode::straightPaperPath, &PrivateDevmode::booklet,
          &PrivateDevmode::pagesPerSheetCode, &PrivateDevmode::fitToPaper, &PrivateDevmode::fitPaperSize})
        stored->*field = settings.*field;
}

void VSetStraightPaperPath(CZVUiContext& sheet, bool on) {
    if (!sheet.options().select(Feature::StraightPaperPath, on ? 1 : 0)) return;
    sheet.workingSettings.straightPaperPath = on;
    BSyncDuplexItem(sheet);
}
