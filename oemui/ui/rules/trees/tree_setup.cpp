// What the plug-in notes and arranges while the core builds its trees of options.
#include <cstring>

#include "components/resource_files.h"
#include "options/feature_tests.h"
#include "options/memory_options.h"
#include "options/tree_memory.h"
#include "printer/printer_facts.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "rules/finishing/sheet_path.h"
#include "rules/job_storage.h"
#include "rules/trees/tree_rules.h"
#include "texts/language_table.h"

namespace {
constexpr const WCHAR* kPrinterCodes[] = {u"MODEL_NOT_NEEDED", u"ZVTRQ5",  u"ZVK1104", u"ZVK1103",
                                          u"ZVK1102",          u"ZVK1101", u"ZVK1105"};
constexpr const WCHAR* kColourModes[] = {u"INVALID_COLOR_MODE", u"MONOCHROME_MODE", u"COLOR_MODE"};
constexpr const WCHAR* kResolutions[] = {u"PDM_INVALID_RESOLUTION", u"PDM_150DPI", u"PDM_300DPI",
                                         u"PDM_600DPI", u"PDM_1200DPI"};
constexpr int kNoWatermark = 874;

// How the driver says what job storage the printer offers.
constexpr const WCHAR* kOfferedModes[] = {u"INVALID_JRCHD", u"JRCHDFull", u"JRCHDPartial", u"JRCHDNone"};
constexpr int kSomeModes = 1;
constexpr const WCHAR* kModes[] = {u"INVALID_JRCJROPT", u"JRHDOff",     u"JRHDQuickCopy",
                                   u"JRHDProof",        u"JRHDPrivate", u"JRHDStore"};

template <std::size_t N>
std::optional<int> placeIn(const WCHAR* const (&keywords)[N], std::u16string_view keyword) {
    for (std::size_t i = 0; i < N; ++i)
        if (keyword == keywords[i]) return static_cast<int>(i);
    return {};
}

// Reverting the document's tree puts these back. A margins choice isn't among them.
constexpr SnapshotRow kSavedOptions[] = {
    {Feature::Thriftmode},
    {Feature::OHTInterleave},
    {Feature::PrintFinish},
    {Feature::EmulateTonvrelMargins},
    {Feature::BorderLessPhoto},
    {Feature::BorderLessAutoFit},
    {Feature::SymmetricMargins},
    {Feature::CMYKInks},
    {.feature = Feature::ColorMode, .postScriptItem = DMPUB_COLOR},
    {Feature::OutputBin},
    {Feature::Stapling},
    {Feature::Punching},
    {Feature::Folding},
    {Feature::RedEyeReduction},
    {Feature::Keenview},
    {Feature::MaximumDetail},
    {Feature::OptimizeFor},
};
}  // namespace

bool BInitSettingsProductFields(CZVUiContext& sheet) {
    PrivateDevmode* const settings = sheet.storedSettings();
    if (!settings) return false;
    // The settings may come from another printer.
    const auto placeOf = [&](Feature feature, auto& keywords) {
        return placeOfOption(sheet.options(), feature, keywords).value_or(0);
    };
    settings->printerCode = placeOf(Feature::PrinterCode, kPrinterCodes);
    settings->colourMode = placeOf(Feature::ZVColorMode, kColourModes);
    const bool isNew = settings->pdl == 0;
    if (const int pdl = OptionItems(sheet.core).pdl()) settings->pdl = pdl;
    // A program may have chosen a watermark before the sheet was ever opened.
    const std::u16string none = sheet.text(kNoWatermark);
    const auto watermark = textIn(settings->watermark.text);
    if (isNew && settings->pdl && (watermark.empty() || watermark == none)) {
        copyText(settings->watermark.face, watermarkFontName(sheet.texts.get()));
        copyText(settings->watermark.name, none);
        copyText(settings->watermark.text, none);
    }
    sheet.pdlType = settings->pdl;

    settings->jobStorageOn = exists(sheet.options(), Feature::JobRetention);
    if (settings->jobStorageOn) {
        if (!BReadJobRetentionConstraints(sheet)) settings->retentionMode = settings->pinRequired = 0;
        const auto override = sheet.options().option(Feature::DuplicateJobNameOverride);
        settings->jobNameOverride = override.has_value();
        settings->jobNameOverrideBySoftware = override && equalNoCase(*override, u"SWFW");
        VReadStorageHardware(sheet);
    }
    // The printer may have lost its disk since, or somebody switched storage off: then its page is gone, too.
    if (!canStoreJobs(*settings) ||
        !isRetentionOffered(*settings, static_cast<Retention>(settings->retentionMode)))
        settings->retentionMode = settings->pinRequired = settings->pin = 0;

    settings->outputBinPresent = sheet.options().find(Feature::OutputBin) != nullptr;
    settings->maximumResolution = placeOf(Feature::MaxResolution, kResolutions);
    const OPTITEM* const group = sheet.options().find(Feature::PrintQualityGroup);
    if (settings->printQualityIndex == -1 && group) settings->printQualityIndex = group->Sel;
    return true;
}

bool BReadPdlType(CZVUiContext& sheet) {
    sheet.pdlType = OptionItems(sheet.core).pdl();
    return sheet.pdlType != 0;
}

bool BReadJobRetentionConstraints(CZVUiContext& sheet) {
    PrivateDevmode* const settings = sheet.storedSettings();
    auto rules = sheet.options().keywords(Feature::JRConstraints);
    if (!settings || rules.empty()) return false;
    rules.resize(3);
    settings->offeredModes = placeIn(kOfferedModes, rules[0]).value_or(0) - 1;
    settings->storageChoice = rules[1] == u"JRCJobRet";
    settings->storageMinimum = leadingNumber(rules[2]).value_or(0);

    const auto allow = [&](Feature feature, auto& modes) {
        std::fill(std::begin(modes), std::end(modes), 0);
        if (settings->offeredModes != kSomeModes) return;
        const auto allowed = sheet.options().keywords(feature);
        for (std::size_t i = 0; i < allowed.size() && i < std::size(modes); ++i)
            modes[i] = placeIn(kModes, allowed[i]).has_value();
    };
    allow(Feature::JRHDInstalled, settings->modesWithDisk);
    allow(Feature::JRHDNotInstalled, settings->modesWithoutDisk);
    return true;
}

void VReadStorageHardware(CZVUiContext& sheet) {
    PrivateDevmode* const settings = sheet.storedSettings();
    if (!settings) return;
    settings->hasDisk = isInstalled(sheet.options(), Feature::PrinterHardDisk);
    settings->storageTarget = isInstalled(sheet.options(), Feature::JobRetention);
    const auto memory = sheet.options().option(Feature::Memory);
    const auto size = memory ? narrow(*memory) : std::nullopt;
    settings->storageLevel = size ? memorySize(*size) : 0;
}

void VSaveDocumentOptions(CZVUiContext& sheet) {
    if (!sheet.core) return;
    sheet.savedOptions.capture(sheet.options(), kSavedOptions);
    sheet.savedSettings = sheet.workingSettings;
}

void restoreRuleStates(CZVUiContext& sheet) {
    if (!sheet.description || !sheet.description->isLoaded()) return;
    if (sheet.constraints) sheet.constraints->release();
    sheet.description->restoreStates(sheet.core);
    if (sheet.constraints) sheet.constraints->restore();
}

bool BRestoreSavedDocumentOptions(CZVUiContext& sheet) {
    if (!sheet.core) return false;
    const bool changed = sheet.savedOptions.restore(sheet.options(), kSavedOptions);
    BIsOutputBinFaceUp(sheet);
    return changed;
}

// Either the last option names the topic, "HelpIndex 5123", or the items have help of their own, for which
// the driver's file is new.
void VAttachItemHelpIndexes(CZVUiContext& sheet, DWORD mode, OIEXT& help) {
    constexpr std::u16string_view kTopic = u"HelpIndex";
    if (!sheet.core || !sheet.core->pDrvOptItems || !isSetUp(sheet.core->hPrinter)) return;
    const bool numbered = writesPostScriptMark(sheet.core->hPrinter);
    const auto file = numbered ? std::nullopt : helpFilePath(sheet.core->hPrinter, HelpFile::Old);
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        if (IS_INTRESOURCE(item.pName)) continue;
        if (!numbered) {
            if (!item.pOIExt || !file) continue;
            item.pOIExt->pHelpFile = treeText(sheet.core->hOEMHeap, *file);
            sheet.options().apply(item, {.sheet = mode});
            continue;
        }
        OPTPARAM* const last = optionAt(item, optionCount(item) - 1);
        const std::u16string_view topic = last ? textAt(nameOf(*last)) : std::u16string_view();
        if (!topic.starts_with(kTopic) || topic.size() <= kTopic.size()) continue;
        item.HelpIndex = static_cast<DWORD>(leadingNumber(topic.substr(kTopic.size() + 1)).value_or(0));
        item.pOIExt = &help;
        last->Flags |= OPTPF_HIDE;
        sheet.options().apply(item, {.set = OPTIF_CHANGED | OPTIF_HAS_POIEXT, .sheet = mode});
    }
}

void VApplyDeviceTreeVisibility(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.core->pDrvOptItems) return;
    const auto hide = [&](Feature feature) { sheet.options().hide(feature, kPrinterSheet); };
    const auto status = sheet.options().option(Feature::DuplexUnitStatus);
    const auto unit = sheet.options().option(Feature::DuplexUnit);
    if (!status && unit) {
        const auto fitted = readPrinterText(sheet.core->hPrinter, u"PrinterDriverData", u"DuplexerInstalled");
        if (fitted && equalNoCase(*fitted, u"FALSE")) {
            if (!sheet.options().select(Feature::DuplexUnit, u"NOTINSTALLED", kPrinterSheet))
                sheet.options().select(Feature::DuplexUnit, 0, kPrinterSheet);
            hide(Feature::DuplexUnit);
        }
    }
    if (status == u"AlwaysInstalled") hide(Feature::DuplexUnit);

    hide(Feature::ScaleFromLargePaper);
    // With so few trays there is no choice of papers for them. They stand in front, behind their heading.
    const auto trays = readPrinterNumber(sheet.core->hPrinter, nullptr, u"ZVTrayCount");
    for (DWORD i = 0; trays && *trays <= 2 && i <= *trays && i < sheet.core->cDrvOptItems; ++i)
        if (OPTITEM& item = sheet.core->pDrvOptItems[i]; !(item.Flags & OPTIF_HIDE))
            sheet.options().apply(item, {.set = OPTIF_HIDE, .sheet = kPrinterSheet});
    for (const Feature feature : {Feature::CleaningFilesData, Feature::PSServicesOption,
                                  Feature::DisplayDocUITab, Feature::PrnPropResourceData})
        hide(feature);
    if (exists(sheet.options(), Feature::SimplifiedUI)) hide(Feature::ManualDuplex);

    OPTITEM* const rolls = sheet.options().find(Feature::InstalledRolls);
    const auto keywords = rolls ? sheet.options().keywords(Feature::InstalledRolls, kPrinterSheet)
                                : std::vector<std::u16string>();
    if (!keywords.empty() && keywords.back() == u"NONE")
        if (OPTPARAM* const none = optionAt(*rolls, optionCount(*rolls) - 1)) none->Flags |= OPTPF_HIDE;
}

void VStoreCombinedMediaStatus(const CZVUiContext& sheet) {
    if (sheet.core)
        writePrinterNumber(sheet.core->hPrinter, nullptr, u"CombinedMediaStatus",
                           isInstalled(sheet.options(), Feature::CombineMediaTypesAndInputBins));
}
