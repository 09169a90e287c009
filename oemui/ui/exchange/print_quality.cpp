#include "exchange/print_quality.h"

#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/paper_choice.h"
#include "text.h"

namespace {
// As tickets call them; the driver's features have the same names.
constexpr WCHAR kGroups[] = u"PrintQualityGroup", kQuality[] = u"PrintQuality";

CZVFeatureXml* descriptionOf(const CZVUiContext& context) {
    return context.description && context.description->isLoaded() ? context.description : nullptr;
}

int selectionOf(const OptionItems& options, Feature feature) {
    const OPTITEM* const item = options.find(feature);
    return item ? static_cast<int>(item->Sel) : 0;
}

// Scans count groups by the numbers in their keywords. Descriptions list them in any order.

std::u16string groupNamed(int counted) {
    return formatText(u"PQGroup_%d", {counted + 1});
}
int chosenGroup(const OptionItems& options) {
    const std::u16string group = options.option(Feature::PrintQualityGroup).value_or(std::u16string());
    return leadingNumber(group.substr(group.find(u'_') + 1)).value_or(1) - 1;
}

/// What the description makes of a stored word, in its scan. False when it doesn't know the word.
bool scanWord(const CZVUiContext& context, CZVFeatureXml& description, const SettingsSource& source,
              const std::u16string& word) {
    constexpr WCHAR kMedia[] = u"MediaType";
    const OptionItems options = context.options();
    const auto medium = source.read(SettingsTree::OptionItems, kMedia);
    MacroScan& scan = description.scan;
    scan = {};
    scan.unmapText = word;
    scan.mediaType = medium ? toDriver(kMedia, *medium).value_or(*medium)
                            : options.option(Feature::MediaType).value_or(std::u16string());
    // What the word says nothing about stays.
    scan.selectedGroup = chosenGroup(options);
    scan.photoPaper = ScanState::Enabled;
    scan.photoPaperChoice = selectionOf(options, Feature::PhotoPaperPrinting);
    return description.scanFeatureMacros(description.events, u"KFGInstallTime");
}

/// The driver's quality that the word would lead to.
std::u16string qualityBehind(CZVFeatureXml& description, const std::u16string& word) {
    description.scan = {};
    description.scan.unmapText = word;
    description.scanFeatureMacros(description.events, u"KFGInstallTime");
    description.scan.mapText = groupNamed(description.scan.selectedGroup);
    description.scanFeatureMacros(description.features, kGroups);
    return description.scan.printQuality;
}

/// The locks are the states that a scan can find as well.
void lock(CZVUiContext& sheet, const MacroScan& locks) {
    if (OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup))
        for (std::size_t i = 0; i < locks.groupHidden.size(); ++i) {
            const auto place =
                sheet.options().indexOfKeyword(groupNamed(static_cast<int>(i)), Feature::PrintQualityGroup);
            if (OPTPARAM* const group = place ? optionAt(*groups, *place) : nullptr)
                group->Flags = static_cast<BYTE>(locks.groupHidden[i] ? group->Flags | OPTPF_HIDE
                                                                      : group->Flags & ~OPTPF_HIDE);
        }
    if (locks.turboMode == ScanState::Disabled) sheet.options().disable(Feature::TurboMode);
    if (locks.photoPaper == ScanState::Disabled) sheet.options().disable(Feature::PhotoPaperPrinting);
}
}  // namespace

void VRestoreQualityOptions(CZVUiContext& sheet, const MacroScan& scan) {
    if (!sheet.core || !sheet.core->poemuiobj) return;
    if (OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup)) {
        const auto place = static_cast<std::size_t>(scan.selectedGroup);
        const bool isHidden = place >= scan.groupHidden.size() || scan.groupHidden[place];
        if (isHidden)
            sheet.options().apply(*groups, {});
        else
            sheet.options().select(Feature::PrintQualityGroup, groupNamed(scan.selectedGroup),
                                   kDocumentSheet);
        if (!scan.printQuality.empty()) sheet.options().select(Feature::PrintQuality, scan.printQuality);
    }
    if (scan.turboMode == ScanState::Disabled || !scan.turboModeOff)
        sheet.options().select(Feature::TurboMode, 0);
    else
        sheet.options().select(Feature::TurboMode, u"Off");
    sheet.options().select(Feature::PhotoPaperPrinting,
                           scan.photoPaper == ScanState::Disabled ? 0 : scan.photoPaperChoice);

    OPTITEM* const resolution = sheet.options().findById(DMPUB_PRINTQUALITY);
    const auto feature = resolution ? keywordOf(*resolution) : std::nullopt;
    if (feature && !scan.resolution.empty()) sheet.options().select(*feature, scan.resolution);
    if (!scan.quickdot.empty()) sheet.options().select(Feature::Quickdot, scan.quickdot);
    if (!scan.screen.empty()) sheet.options().select(Feature::LpiSelection, scan.screen);
}

void applyStoredQuality(CZVUiContext& context, const SettingsSource& source) {
    ChangeableItems options = context.options();
    const auto quality = source.read(SettingsTree::DevmodeItems, kQuality);
    if (!quality) return;
    CZVFeatureXml* const description = descriptionOf(context);
    if (description && scanWord(context, *description, source, *quality)) {
        VRestoreQualityOptions(context, description->scan);
        description->runNodeMacros(Feature::PrintQualityGroup, context.core);
    }
    if (!options.select(Feature::PrintQuality, *quality)) return;
    bringQualityGroup(context);
    // The pages of wide printers show this one, as a slider.
    if (BIsPlotvanePrinter(context)) options.select(Feature::StandardPrintQuality, *quality);
}

void lockQualities(CZVUiContext& context, const SettingsSource& source) {
    const auto quality = source.read(SettingsTree::DevmodeItems, kQuality);
    CZVFeatureXml* const description = descriptionOf(context);
    if (quality && description && scanWord(context, *description, source, *quality))
        lock(context, description->scan);
}

std::optional<std::u16string> printQualityOf(const CZVUiContext& context) {
    const auto exact = context.options().option(Feature::PrintQuality);
    const auto group = context.options().option(Feature::PrintQualityGroup);
    CZVFeatureXml* const description = descriptionOf(context);
    if (!group || !description) return exact;
    description->scan = {};
    description->scan.mapText = *group;
    if (!description->scanFeatureMacros(description->events, u"KFGUpgradeTime")) return exact;
    const std::u16string word = description->scan.unmapText;
    return exact && qualityBehind(*description, word) != *exact ? exact : word;
}
