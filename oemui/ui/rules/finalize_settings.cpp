#include "rules/finalize_settings.h"

#include "options/feature_tests.h"
#include "registry_value.h"
#include "rules/colour/colour_matching.h"
#include "rules/document_options.h"
#include "rules/feature_questions.h"
#include "rules/finishing/sheet_path.h"
#include "rules/layout/resizing.h"
#include "rules/paper/custom_limits.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/user_media.h"
#include "rules/trees/tree_rules.h"
#include "settings/named_media.h"
#include "settings/private_sections.h"
#include "settings/settings_codes.h"
#include "settings/user_store.h"
#include "texts/paper_texts.h"

namespace {
struct Section {
    SettingsSection section;
    bool (*isUsed)(const CZVUiContext& sheet, const PrivateDevmode& stored);
};
constexpr auto kAlways = [](const CZVUiContext&, const PrivateDevmode&) { return true; };
constexpr Section kSections[] = {
    {SettingsSection::PaperAndMedia, kAlways},
    {SettingsSection::PageExceptions, kAlways},
    {SettingsSection::Layout, kAlways},
    {SettingsSection::PagesOnSheet, kAlways},
    {SettingsSection::Watermark,
     [](const CZVUiContext& sheet, const PrivateDevmode& s) {
         return s.spoolingMode == kAllLayoutFunctions || BIsPlotvanePrinter(sheet);
     }},
    {SettingsSection::ResolutionLimit, kAlways},
    {SettingsSection::JobStorage,
     [](const CZVUiContext&, const PrivateDevmode& s) { return canStoreJobs(s) || s.hasDisk; }},
    {SettingsSection::Colour, [](const CZVUiContext&, const PrivateDevmode& s) { return s.colourMode == 2; }},
    {SettingsSection::ImageShift,
     [](const CZVUiContext& sheet, const PrivateDevmode&) { return BIsFinishingDevicePresent(sheet); }},
    {SettingsSection::Folds,
     [](const CZVUiContext& sheet, const PrivateDevmode&) { return BIsFinishingDevicePresent(sheet); }},
    {SettingsSection::Accounting,
     [](const CZVUiContext& sheet, const PrivateDevmode&) {
         return exists(sheet.options(), Feature::AccountingTabDisplay) || BIsPlotvanePrinter(sheet);
     }},
    {SettingsSection::Shortcuts,
     [](const CZVUiContext&, const PrivateDevmode& s) { return s.hasShortcuts == 1; }},
};

/// A PostScript driver scales by an item that may be hidden, which then does nothing.
void uncoverScaling(CZVUiContext& sheet) {
    OPTITEM* const scale = sheet.options().findById(DMPUB_SCALE);
    if (pdlOf(sheet) != kPostScript || sheet.workingSettings.scalePercent == 100 || !scale ||
        !(scale->Flags & OPTIF_HIDE))
        return;
    sheet.options().apply(*scale, {.set = 0, .clear = ~DWORD{0}});
}

/// Papers and other choices that these depend on may have changed since.
void settleEffects(CZVUiContext& sheet) {
    constexpr int kDiagonal = 0;
    settleResizing(sheet);
    WatermarkRecord& watermark = sheet.workingSettings.watermark;
    if (watermark.angleMode == kDiagonal && sheet.papers)
        watermark.angle = diagonalAngle({sheet.workingSettings, sheet.publicPart, *sheet.papers});
}

/// The dialog that shows before a job is stored asks for it.
void noteJobStorageDialog(const CZVUiContext& sheet) {
    const auto guid = restrictedUserGuid(sheet.core->hPrinter);
    const BYTE shown = sheet.workingSettings.showJobId != 0;
    if (guid) writeMakerUserValue(guid->c_str(), u"ShowJobStorageDlg", &shown, sizeof shown);
}
}  // namespace

void VFinalizeSettings(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored) return;
    learnPapers(sheet);
    settleEffects(sheet);
    storeColourMatching(sheet);
    BApplyDocumentTreeToSettings(sheet);  // nobody may have opened the tree
    notePaperSize(sheet);
    noteReportedQuality(sheet);
    BUpdateCustomSizeLimits(sheet);
    IGetManualFeedOrientation(sheet);
    uncoverScaling(sheet);
    if (sheet.ports.quickSets) sheet.ports.quickSets->storeName();
    for (const Section& row : kSections) {
        if (!row.isUsed(sheet, *stored)) continue;
        const std::int32_t showedJobId = stored->showJobId;
        copySection(row.section, *stored, sheet.core->pPublicDM, &sheet.workingSettings);
        // It is kept beside the settings, where another sheet may have changed it meanwhile.
        if (stored->showJobId != showedJobId) noteJobStorageDialog(sheet);
    }
    noteNamedMedia(*stored, namedMedia(sheet));
    noteOutputPaper(sheet, *stored);
    // Only copied from one sheet to another, these are always found anew.
    stored->customTargetWidth = sheet.workingSettings.customTargetWidth;
    stored->customTargetLength = sheet.workingSettings.customTargetLength;
    if (!canStoreJobs(*stored)) copyText(stored->userName, textIn(sheet.workingSettings.userName));
    std::copy(std::begin(sheet.workingSettings.recentPaperSizes),
              std::end(sheet.workingSettings.recentPaperSizes), stored->recentPaperSizes);
    VCollectDocumentOptions(sheet);
    VSaveDocumentOptions(sheet);
}
