// What the plug-in notes and arranges while the core builds its trees of options.
#include <cstring>

#include "frame/czv_ui_context.h"
#include "frame/memory_options.h"
#include "printer_data.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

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
    {u"Thriftmode", u"JCLThriftmode"},
    {u"OHTInterleave"},
    {u"PrintFinish"},
    {u"ZVEmulateTonvrelMargins"},
    {u"ZVBorderLessPhoto"},
    {u"ZVBorderLessAutoFit"},
    {u"ZVSymmetricMargins"},
    {u"CMYKInks"},
    {.feature = u"ColorMode", .postScriptItem = DMPUB_COLOR},
    {u"OutputBin"},
    {u"Stapling", u"StapleLocation"},
    {u"Punching"},
    {u"Folding"},
    {u"ZVRedEyeReduction"},
    {u"ZVKeenview"},
    {u"ZVMaximumDetail"},
    {u"ZVOptimizeFor"},
};
}  // namespace

BOOL CZVUiContext::BInitSettingsProductFields() {
    PrivateDevmode* const settings = storedSettings();
    if (!settings) return FALSE;
    const auto fill = [&](std::int32_t& field, const WCHAR* feature, auto& keywords) {
        if (field == 0) field = placeOfOption(options(), feature, keywords).value_or(0);
    };
    fill(settings->printerCode, u"ZVPrinterCode", kPrinterCodes);
    fill(settings->colourMode, u"ZVColorMode", kColourModes);
    if (settings->pdl == 0 && (settings->pdl = readPdl(options())) != 0) {
        VGetWatermarkFontName(settings->watermark.face);
        copyText(settings->watermark.name, text(kNoWatermark));
        copyText(settings->watermark.text, text(kNoWatermark));
    }
    pdlType = settings->pdl;

    settings->jobStorageOn = exists(options(), u"JobRetention");
    if (settings->jobStorageOn) {
        if (!BReadJobRetentionConstraints()) settings->retentionMode = settings->pinRequired = 0;
        const auto override = options().option(u"ZVDuplicateJobNameOverride");
        settings->jobNameOverride = override.has_value();
        settings->jobNameOverrideBySoftware = override && equalNoCase(*override, u"SWFW");
        VReadStorageHardware();
    }

    OPTITEM* item;
    settings->outputBinPresent = options().find(u"OutputBin", item) == kOptionDone;
    fill(settings->maximumResolution, u"ZVMaxResolution", kResolutions);
    if (settings->printQualityIndex == -1 && options().find(u"PrintQualityGroup", item) == kOptionDone)
        settings->printQualityIndex = item->Sel;
    return TRUE;
}

BOOL CZVUiContext::BReadPdlType() {
    pdlType = readPdl(options());
    return pdlType != 0;
}

BOOL CZVUiContext::BReadJobRetentionConstraints() const {
    PrivateDevmode* const settings = storedSettings();
    std::vector<std::u16string> rules;
    if (!settings || options().keywords(u"JRConstraints", rules, kDocumentSheet) != kOptionDone) return FALSE;
    rules.resize(3);
    settings->offeredModes = placeIn(kOfferedModes, rules[0]).value_or(0) - 1;
    settings->storageChoice = rules[1] == u"JRCJobRet";
    settings->storageMinimum = leadingNumber(rules[2]).value_or(0);

    const auto allow = [&](const WCHAR* feature, auto& modes) {
        std::fill(std::begin(modes), std::end(modes), 0);
        std::vector<std::u16string> allowed;
        if (settings->offeredModes != kSomeModes ||
            options().keywords(feature, allowed, kDocumentSheet) != kOptionDone)
            return;
        for (std::size_t i = 0; i < allowed.size() && i < std::size(modes); ++i)
            modes[i] = placeIn(kModes, allowed[i]).has_value();
    };
    allow(u"JRHDInstalled", settings->modesWithDisk);
    allow(u"JRHDNotInstalled", settings->modesWithoutDisk);
    return TRUE;
}

void CZVUiContext::VReadStorageHardware() const {
    PrivateDevmode* const settings = storedSettings();
    if (!settings) return;
    settings->hasDisk = isInstalled(options(), u"PrinterHardDisk");
    settings->storageTarget = isInstalled(options(), u"JobRetention");
    const auto memory = options().option(keywordOf(DriverFeature::Memory, *this));
    const auto size = memory ? narrow(*memory) : std::nullopt;
    settings->storageLevel = size ? memorySize(*size) : 0;
}

void CZVUiContext::VSaveDocumentOptions() {
    if (!block) return;
    savedOptions.capture(options(), pdlOf(*this), kSavedOptions);
    OPTITEM* margins;
    if (options().find(u"ZVMinimizeMargins", margins) != kOptionDone) return;
    marginsOption = margins->Sel;
    marginsChosen |= margins->Sel != 0;
}

BOOL CZVUiContext::BRestoreSavedDocumentOptions() {
    if (!block) return FALSE;
    const BOOL changed = savedOptions.restore(options(), pdlOf(*this), kSavedOptions);
    BIsOutputBinFaceUp();
    return changed;
}

// Either the last option names the topic, "HelpIndex 5123", or the items have help of their own, for which
// the driver's file is new.
void CZVUiContext::VAttachItemHelpIndexes(DWORD mode, OIEXT& help) const {
    constexpr std::u16string_view kTopic = u"HelpIndex";
    if (!block || !block->pDrvOptItems || !isSetUp(block->hPrinter)) return;
    const bool numbered = BIsUnidrvDevmode(block->hPrinter);
    WCHAR* file = nullptr;
    for (DWORD i = 0; i < block->cDrvOptItems; ++i) {
        OPTITEM& item = block->pDrvOptItems[i];
        if (IS_INTRESOURCE(item.pName)) continue;
        if (!numbered) {
            if (!item.pOIExt || (!file && !BGetHlpFilePath(block->hPrinter, &file))) continue;
            const std::size_t bytes = (textAt(file).size() + 1) * sizeof(WCHAR);
            void* const copy = HeapAlloc(block->hOEMHeap, HEAP_ZERO_MEMORY, bytes);
            if (!copy) continue;
            item.pOIExt->pHelpFile = static_cast<WCHAR*>(std::memcpy(copy, file, bytes));
            options().apply(item, {.mode = mode});
            continue;
        }
        OPTPARAM* const last = optionAt(item, optionCount(item) - 1);
        const std::u16string_view topic = last ? textAt(nameOf(*last)) : std::u16string_view();
        if (!topic.starts_with(kTopic) || topic.size() <= kTopic.size()) continue;
        item.HelpIndex = static_cast<DWORD>(leadingNumber(topic.substr(kTopic.size() + 1)).value_or(0));
        item.pOIExt = &help;
        last->Flags |= OPTPF_HIDE;
        options().apply(item, {.set = OPTIF_CHANGED | OPTIF_HAS_POIEXT, .mode = mode});
    }
    LocalFree(file);
}

void CZVUiContext::VApplyDeviceTreeVisibility() const {
    if (!block || !block->pDrvOptItems) return;
    const auto hide = [&](const WCHAR* feature) { options().hide(feature, kPrinterSheet); };
    const auto status = options().option(u"DuplexUnitStatus");
    const auto unit = options().option(u"DuplexUnit");
    if (!status && unit) {
        const auto fitted = readPrinterText(block->hPrinter, u"PrinterDriverData", u"DuplexerInstalled");
        if (fitted && equalNoCase(*fitted, u"FALSE")) {
            bool known = false;
            options().select(u"DuplexUnit", u"NOTINSTALLED", kPrinterSheet, &known);
            if (!known) options().select(u"DuplexUnit", 0, kPrinterSheet);
            hide(u"DuplexUnit");
        }
    }
    if (status == u"AlwaysInstalled") hide(u"DuplexUnit");

    hide(u"ScaleFromLargePaper");
    // With so few trays there is no choice of papers for them. They stand in front, behind their heading.
    const auto trays = readPrinterNumber(block->hPrinter, nullptr, u"ZVTrayCount");
    for (DWORD i = 0; trays && *trays <= 2 && i <= *trays && i < block->cDrvOptItems; ++i)
        if (OPTITEM& item = block->pDrvOptItems[i]; !(item.Flags & OPTIF_HIDE))
            options().apply(item, {.set = OPTIF_HIDE, .mode = kPrinterSheet});
    for (const WCHAR* const feature :
         {u"ZVCleaningFilesData", u"PSServicesOption", u"ZVDisplayDocUITab", u"ZVPrnPropResourceData"})
        hide(feature);
    if (exists(options(), u"ZVSimplifiedUI")) hide(u"ManualDuplex");

    OPTITEM* rolls;
    std::vector<std::u16string> keywords;
    if (options().find(u"InstalledRolls", rolls) == kOptionDone &&
        options().keywords(u"InstalledRolls", keywords, kPrinterSheet) == kOptionDone && !keywords.empty() &&
        keywords.back() == u"NONE")
        if (OPTPARAM* const none = optionAt(*rolls, optionCount(*rolls) - 1)) none->Flags |= OPTPF_HIDE;
}

void CZVUiContext::VStoreCombinedMediaStatus() const {
    if (block)
        writePrinterNumber(block->hPrinter, nullptr, u"CombinedMediaStatus",
                           isInstalled(options(), u"CombineMediaTypesAndInputBins"));
}
