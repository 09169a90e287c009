#include "exchange/print_quality.h"

#include "rules/description/feature_xml.h"
#include "text.h"

namespace {
constexpr WCHAR kGroups[] = u"PrintQualityGroup", kQuality[] = u"PrintQuality";
constexpr WCHAR kPhotoPaper[] = u"ZVPhotoPaperPrinting";

CZVFeatureXml* descriptionOf(const CZVUiContext& context) {
    return context.description && context.description->isLoaded() ? context.description : nullptr;
}

int selectionOf(const OptionItems& options, std::u16string_view feature) {
    OPTITEM* item;
    return options.find(feature, item) == kOptionDone ? static_cast<int>(item->Sel) : 0;
}

std::u16string groupNamed(int place) {
    return formatText(u"PQGroup_%d", {place + 1});
}

/// The driver's quality that the word would lead to.
std::u16string qualityBehind(CZVFeatureXml& description, const std::u16string& word) {
    description.scan = {};
    description.scan.unmapText = word;
    description.BScanFeatureMacros(description.events, u"KFGInstallTime");
    description.scan.mapText = groupNamed(description.scan.selectedGroup);
    description.BScanFeatureMacros(description.features, kGroups);
    return description.scan.printQuality;
}
}  // namespace

void applyStoredQuality(const CZVUiContext& context, const SettingsSource& source,
                        const Annotation& annotate) {
    const OptionItems options = context.options();
    const auto quality = source.read(SettingsTree::DevmodeItems, kQuality);
    if (!quality) return;
    bool known = false, isDrivers = false;
    if (CZVFeatureXml* const description = descriptionOf(context)) {
        constexpr WCHAR kMedia[] = u"MediaType";
        const auto medium = source.read(SettingsTree::OptionItems, kMedia);
        MacroScan& scan = description->scan;
        scan = {};
        scan.unmapText = *quality;
        scan.mediaType = medium ? toDriver(kMedia, *medium).value_or(*medium)
                                : options.option(kMedia).value_or(std::u16string());
        // What the word says nothing about stays.
        scan.selectedGroup = selectionOf(options, kGroups);
        scan.photoPaper = ScanState::Enabled;
        scan.photoPaperChoice = selectionOf(options, kPhotoPaper);
        known = description->BScanFeatureMacros(description->events, u"KFGInstallTime");
        if (known) {
            context.VRestoreQualityOptions(scan);
            description->BRunNodeMacros(kGroups, context.block);
        }
    }
    options.select(kQuality, *quality, kDocumentSheet, &isDrivers);
    if (annotate) annotate(kQuality, quality->c_str(), known || isDrivers);
}

std::optional<std::u16string> printQualityOf(const CZVUiContext& context) {
    const auto exact = context.options().option(kQuality);
    const auto group = context.options().option(kGroups);
    CZVFeatureXml* const description = descriptionOf(context);
    if (!group || !description) return exact;
    description->scan = {};
    description->scan.mapText = *group;
    if (!description->BScanFeatureMacros(description->events, u"KFGUpgradeTime")) return exact;
    const std::u16string word = description->scan.unmapText;
    return exact && qualityBehind(*description, word) != *exact ? exact : word;
}
