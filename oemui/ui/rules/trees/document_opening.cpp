#include "rules/trees/document_opening.h"

#include <algorithm>
#include <cstring>

#include "component_files.h"
#include "devmode_view.h"
#include "options/feature_tests.h"
#include "options/tree_memory.h"
#include "printer/paper_list_store.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/colour/colour_choice.h"
#include "rules/description/feature_xml.h"
#include "rules/document_options.h"
#include "rules/earlier_choices.h"
#include "rules/excludable_options.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing.h"
#include "rules/finishing/sheet_path.h"
#include "rules/job_storage.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/rolls.h"
#include "rules/layout/sent_as_pictures.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/borderless.h"
#include "rules/paper/custom_size.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_choice.h"
#include "rules/paper/paper_restrictions.h"
#include "rules/paper/paper_rules.h"
#include "rules/paper/user_media.h"
#include "rules/quality/photo_settings.h"
#include "rules/setup/printer_records.h"
#include "rules/trees/tree_rules.h"
#include "rules/watermark_pool.h"
#include "settings/maker_records.h"
#include "settings/stored_jobs.h"
#include "spooler_query.h"

namespace {
enum ProcessorKind : std::int32_t { kOurs = 1, kSystems = 2, kUnknownOne = 3 };

ProcessorKind processorKind(HANDLE printer, std::u16string_view processor) {
    const std::u16string file = std::u16string(processor) + u".dll";
    return equalNoCase(file, componentName(printer, Component::PrintProcessor)) ? kOurs
           : equalNoCase(file, u"WINPRINT.DLL")                                 ? kSystems
                                                                                : kUnknownOne;
}

/// One that takes jobs in a single form takes them in the printer's language.
bool takesPages(const PRINTER_INFO_2W& printer) {
    if (textAt(printer.pServerName).empty()) return true;  // this machine's own was asked already
    DWORD count = 0;
    queryBlock<DATATYPES_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumPrintProcessorDatatypesW(printer.pServerName, printer.pPrintProcessor, 1, buffer, bytes,
                                            needed, &count);
    });
    return count != 1;
}

/// Both the DEVMODE's settings and the copy that the pages edit.
template <class Field, class Value>
void note(CZVUiContext& sheet, Field PrivateDevmode::*field, Value value) {
    sheet.storedSettings()->*field = sheet.workingSettings.*field = static_cast<Field>(value);
}
}  // namespace

void VSetSpoolingMode(CZVUiContext& sheet) {
    constexpr std::int32_t kOrdersPages = 2;
    constexpr DWORD kCallerTakesNoPages = 0x20;
    PrivateDevmode* const stored = sheet.storedSettings();
    const auto printer = stored ? printerInfo<PRINTER_INFO_2W>(sheet.core->hPrinter) : nullptr;
    if (!stored) return;
    const ProcessorKind kind =
        printer ? processorKind(sheet.core->hPrinter, textAt(printer->pPrintProcessor)) : kUnknownOne;
    const bool plain = kind == kUnknownOne || (stored->applicationFlags & kCallerTakesNoPages) ||
                       !keepsPages(sheet.core->hPrinter) || !takesPages(*printer);
    stored->printProcessorKind = kind;
    stored->spoolingMode = plain ? kNoLayoutFunctions : kind == kSystems ? kOrdersPages : kAllLayoutFunctions;
}

void keepCombinedSource(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    const HANDLE printer = sheet.core ? sheet.core->hPrinter : nullptr;
    if (!stored || readPrinterNumber(printer, nullptr, u"CombinedMediaStatus").value_or(0) == 0 ||
        !readPrinterNumber(printer, nullptr, u"ZVMediaCount"))
        return;
    const int source = fieldOf(sheet.publicPart, &DEVMODEW::dmDefaultSource);
    const int medium = static_cast<int>(fieldOf(sheet.publicPart, &DEVMODEW::dmMediaType));
    SourceAndMedia& pages = stored->otherPages;
    if (pdlOf(sheet) != kPostScript || source != DMBIN_FORMSOURCE || medium == stored->coverBase.media)
        pages.source = source;
    else if (pages.media == medium && stored->rememberedSource)
        pages.source = std::exchange(stored->rememberedSource, 0);
    pages.media = medium;
}

void takeOverPublicLayout(CZVUiContext& sheet) {
    PrivateDevmode& stored = *sheet.storedSettings();
    sheet.workingSettings = stored;
    // Programs that know the settings alone say nothing in the driver's item.
    if (const OPTITEM* const scale = sheet.options().findById(DMPUB_SCALE); scale && scale->Sel == 100)
        sheet.options().selectById(DMPUB_SCALE, sheet.workingSettings.scalePercent);
    // Nor do those that ask for colour in the one for grayscale.
    if (const OPTITEM* const colour = sheet.options().findById(DMPUB_COLOR);
        colour && colour->Sel != 0 && stored.grayscale)
        sheet.options().select(Feature::PrintInGrayScale, 0);
    for (const BYTE id : {DMPUB_ORIENTATION, DMPUB_PAGEORDER, DMPUB_SCALE, DMPUB_NUP, DMPUB_DUPLEX,
                          DMPUB_COLOR, DMPUB_DEFSOURCE})
        if (const OPTITEM* const item = sheet.options().findById(id)) takeOver(sheet, *item);
    // A program that chooses both sides knows nothing of the order in which this printer's sheets lie.
    if (hasBothSides(stored) != hasBothSides(sheet)) doWithinLocks(sheet, orderPagesForSides);
    stored = sheet.workingSettings;
}

void VLoadWorkingSettings(CZVUiContext& sheet) {
    constexpr int kAutomaticName = 3058;
    constexpr std::size_t kJobNameLength = 16;
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored || !sheet.core->pPublicDM) return;
    const DEVMODEW& devmode = *sheet.core->pPublicDM;
    if (!*stored->jobName) copyText(stored->jobName, sheet.text(kAutomaticName).substr(0, kJobNameLength));
    stored->paperSize = stored->paperSizeCopy = devmode.dmPaperSize;
    stored->paperLength = devmode.dmPaperLength;
    stored->paperWidth = devmode.dmPaperWidth;
    sheet.workingSettings = *stored;
    dropUnknownPagePapers(sheet);
    readColourChoice(sheet);
    if (pdlOf(sheet) == kPostScript) VReadLayoutSelection(sheet);

    VCollectDocumentOptions(sheet);
    VClearDuplexWithoutDuplexer(sheet);
    settleSettings(sheet);
    stored->rotate90 = sheet.workingSettings.rotate90;
    stored->pinRequired = sheet.workingSettings.pinRequired;
}

/// Where people may do that, else only one side is printed.
static void turnByHand(CZVUiContext& sheet) {
    BIsManualDuplexAvailable(sheet) ? chooseUnit(sheet, false) : dropBothSides(sheet);
}

/// What goes to the device at once can't be looked at before, and nobody could take the wish back.
static void dropPreviewOfDirectJobs(CZVUiContext& sheet) {
    if (sheet.workingSettings.spoolingMode == kNoLayoutFunctions)
        sheet.options().select(Feature::PrintPreview, 0);
}

void settleSettings(CZVUiContext& sheet) {
    // The paper comes first, since the rest depends on it. It gives way itself where it excludes a locked
    // layout.
    if (!doWithinLocks(sheet, VApplyPaperSizeRestrictions)) doWithinLocks(sheet, useInstallPaper);
    doWithinLocks(sheet, syncBorderlessFeatures);
    doWithinLocks(sheet, dropWithoutUnit);
    // Who gave some pages paper of their own did so on a sheet, where the face followed.
    if (!havePagesOwnPaper(sheet)) doWithinLocks(sheet, fitFaceToPaper);
    // Beside what brings pages to a size of its own, a percentage does nothing.
    const auto settlePercentage = [&](void (*settle)(CZVUiContext&, LayoutChoice)) {
        return doWithinLocks(sheet, [&](CZVUiContext&) { settle(sheet, LayoutChoice::Percentage); });
    };
    if (!settlePercentage(giveWay)) settlePercentage(makeRoomFor);
    // What a roll can depends on its width, which the printer may tell only after this.
    if (takesSheets(sheet)) doWithinLocks(sheet, settleRollOptions);
    doWithinLocks(sheet, showColourChoice);
    doWithinLocks(sheet, dropPreviewOfDirectJobs);
    tellOrientation(sheet);
    BSyncDuplexItem(sheet);
    // The unit needs more room at the edges than some margins leave. Where these are locked, it isn't used.
    if (!doWithinLocks(sheet, settleMargins)) doWithinLocks(sheet, turnByHand);
    BResetTransverseForBitmap(sheet);
    VUpdateSendAsBitmapFlag(sheet);
    settlePin(sheet);
    expectPhotoCorrection(sheet);
    noteBesideColours(sheet);
}

void noteDriverFacts(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !sheet.papers) return;
    const auto medium = [&](const WCHAR* name) {
        return BMapMediaTypeName(sheet, name, *sheet.papers).value_or(0);
    };
    const auto source = [&](const WCHAR* name) {
        return BMapPaperSourceName(sheet, name, *sheet.papers).value_or(0);
    };
    note(sheet, &PrivateDevmode::preprintedMedia, medium(u"PREPRINTED"));
    note(sheet, &PrivateDevmode::letterheadMedia, medium(u"LETTERHEAD"));
    note(sheet, &PrivateDevmode::plainMedia, medium(u"PLAIN"));
    note(sheet, &PrivateDevmode::manualFeedSource, source(u"ManualFeed"));
    note(sheet, &PrivateDevmode::tray1Source, source(u"Tray1"));

    note(sheet, &PrivateDevmode::manualTwoSidedAvailable, BIsManualDuplexAvailable(sheet));
    VApplyManualDuplexDialogItems(sheet);
    std::memcpy(sheet.storedSettings()->turningSteps, sheet.workingSettings.turningSteps,
                sizeof sheet.workingSettings.turningSteps);
    IGetManualFeedOrientation(sheet);
    BIsOutputBinFaceUp(sheet);
    note(sheet, &PrivateDevmode::manualFeedFaceUp, sheet.workingSettings.manualFeedFaceUp);
    note(sheet, &PrivateDevmode::outputFaceUp, sheet.workingSettings.outputFaceUp);

    note(sheet, &PrivateDevmode::mirror, BIsMirrorPrintOn(sheet));
    note(sheet, &PrivateDevmode::hasShortcuts,
         isOn(sheet.options(), Feature::DisplayDocUITab) && sheet.description &&
             !sheet.description->docSettings.empty());
    note(sheet, &PrivateDevmode::reportQuality, isOn(sheet.options(), Feature::ReportPQToApplication));
    noteReportedQuality(sheet);
    if (const auto wants = wantsJobStorageDialog(sheet.core->hPrinter))
        note(sheet, &PrivateDevmode::showJobId, *wants);
}

void noteInstallFacts(CZVUiContext& sheet) {
    if (!sheet.storedSettings() || !isBeingSetUp(sheet.core->hPrinter)) return;
    BStorePaperSizeDuplexConstraints(sheet);
    BStoreMediaTypeDuplexConstraints(sheet);
    BStorePaperSizeAlmConstraints(sheet);
    updateWebAddress(*sheet.core);
    updateSerialNumber(*sheet.core);
    syncToolboxPaths(sheet.core->hPrinter);
    const auto chosen = [&](Feature feature) { return sheet.options().selectedIndex(feature).value_or(1); };
    for (PrivateDevmode* const settings : {sheet.storedSettings(), &sheet.workingSettings}) {
        settings->frontFeederCover.source = chosen(Feature::Front_Cover_from_Feeder_InputBin);
        settings->backFeederCover.source = chosen(Feature::Back_Cover_from_Feeder_InputBin);
    }
    if (exists(sheet.options(), Feature::CustomDUplexableRange)) BStoreCustomDuplexRanges(sheet);
    BStoreCustomSizeLimits(sheet, sheet.core->hPrinter);
    if (BIsWatermarkAvailable(sheet)) setUpWatermarks(sheet);
}

void selectAskedResolution(CZVUiContext& sheet) {
    const short dots = fieldOf(sheet.publicPart, &DEVMODEW::dmYResolution);
    const auto before = sheet.options().option(Feature::Resolution);
    const std::u16string asked = formatText(u"%ddpi", {std::int64_t{dots}});
    PrivateDevmode* const stored = sheet.storedSettings();
    const bool isWord = stored && std::exchange(stored->askedQuality, std::int16_t{0}) != 0;
    if (!before) return;
    // An administrator's quality keeps its own dots, whatever group another printer's settings name.
    if (BIsSettingLocked(sheet.core->hPrinter, u"PrintQuality")) {
        bringQualityGroup(sheet);
        return runMacro(sheet, u"macro_PrintQualityGroup");
    }
    if (!isWord && equalNoCase(*before, asked)) return;
    doWithinLocks(sheet, [&](CZVUiContext&) {
        // A driver may name its resolutions otherwise; then its core knows better.
        if (!sheet.options().select(Feature::Resolution, asked)) return;
        runMacro(sheet, u"macro_Resolution");
        runMacro(sheet, u"macro_PQ_Imprava");
    });
}

void nameDeviceOptions(CZVUiContext& sheet) {
    BAddBidiMediaTypes(sheet);
    nameOwnMedia(sheet);
    if (BIsPlotvanePrinter(sheet)) BSetMediaTypeOptionTexts(sheet, usersPapers(sheet.core->hPrinter));
    replaceDeletedMedium(sheet);
    if (hasMailbox(sheet.options())) VApplyDeviceOutputBinNames(sheet);

    OPTITEM* const sources = sheet.options().findById(DMPUB_DEFSOURCE);
    if (!sources || !exists(sheet.options(), Feature::HideManualFeed)) return;
    const auto keywords = sheet.options().keywords(Feature::InputBin);
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (OPTPARAM* const source = optionAt(*sources, static_cast<LONG>(i));
            source && equalNoCase(keywords[i], u"ManualFeed"))
            source->Flags |= OPTPF_HIDE;
}

void attachButtons(CZVUiContext& sheet) {
    constexpr int kChange = 4637, kSelectTiles = 3324;
    if (!sheet.ports.dialogs) return;
    for (const auto& [feature, title] : {std::pair{Feature::DryTimeOption, kChange},
                                         {Feature::InkVolumeOption, kChange},
                                         {Feature::OverSprayOption, kChange},
                                         {Feature::PosterPrintingOptionSUI, kSelectTiles}}) {
        OPTITEM* const item = sheet.options().find(feature);
        auto* const button = item ? treeMemory<EXTPUSH>(sheet.core->hOEMHeap) : nullptr;
        if (!button) continue;
        *button = {.cbSize = sizeof *button, .pTitle = treeText(sheet.core->hOEMHeap, sheet.text(title))};
        item->pExtPush = button;
        item->Flags |= OPTIF_EXT_IS_EXTPUSH | OPTIF_CALLBACK;
    }
}
