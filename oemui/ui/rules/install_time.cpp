/*
 * Finds the options a printer was installed with and puts them back where asked.
 * BApplyInstallPaperSize relies on VGetInstallTimeOption to return to the installed paper, while
 * VApplyInstallTimeSettings writes the description's device settings into the printer's sheet
 * during setup.
 */
#include "rules/install_time.h"

#include "printer/printer_facts.h"
#include "rules/description/feature_xml.h"

/// What the driver starts with, whatever somebody chose since.
static std::optional<std::u16string> driverDefault(const CZVUiContext& sheet, FeatureName feature) {
    const auto keyword = narrow(sheet.options().keywordFor(feature));
    LPCSTR option = nullptr;
    // Success alone isn't enough: the pointer stays null when no option was handed back.
    const bool known = sheet.helper && keyword &&
                       SUCCEEDED(sheet.helper->GetOption(nullptr, 0, keyword->c_str(), &option)) && option;
    return known ? widen(option) : std::nullopt;
}

// The shortcuts are asked first, then the driver's default, and last the current selection. Empty
// when the printer isn't set up yet or none of them knows the feature.
std::u16string VGetInstallTimeOption(const CZVUiContext& sheet, FeatureName feature) {
    if (!sheet.core || !isSetUp(sheet.core->hPrinter)) return {};
    auto found = sheet.ports.shortcuts ? sheet.ports.shortcuts->option(sheet.options().keywordFor(feature))
                                       : std::nullopt;
    if (!found) found = driverDefault(sheet, feature);
    if (!found) found = sheet.options().option(feature);
    return found.value_or(std::u16string());
}

bool BApplyInstallPaperSize(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    const std::u16string paper = VGetInstallTimeOption(sheet, Feature::PaperSize);
    const OPTITEM* const forms = options.findById(DMPUB_FORMNAME);
    // The installed option is a keyword, but the form list is searched by display name, so the
    // keyword is translated first. Without a name nothing is changed.
    const auto name =
        paper.empty() || !forms ? std::nullopt : options.nameOfKeyword(Feature::PaperSize, paper);
    if (!name) return false;
    for (int i = 0; i < optionCount(*forms); ++i) {
        const OPTPARAM* const form = optionAt(*forms, i);
        if (!form || !equalNoCase(textAt(nameOf(*form)), *name)) continue;
        sheet.options().selectById(DMPUB_FORMNAME, 0, i);
        // Borderless printing belonged to the paper that is being left, so both options go back to
        // their first entry before the macros for the new paper run.
        sheet.options().select(Feature::BorderLessPhoto, 0);
        sheet.options().select(Feature::BorderLessAutoFit, 0);
        if (sheet.description && sheet.description->isLoaded())
            sheet.description->runNodeMacros(Feature::PaperSize, sheet.core);
        return true;
    }
    return false;
}

void VApplyInstallTimeSettings(const CZVUiContext& sheet) {
    if (!sheet.core || !sheet.description || !sheet.description->isLoaded() ||
        !isBeingSetUp(sheet.core->hPrinter))
        return;
    // Splits at the first dot, so "A.B.C" selects option "B.C" of feature "A". Text without a dot
    // is passed over.
    const auto select = [&](const std::u16string& setting) {
        const std::size_t dot = setting.find(u'.');
        if (dot != setting.npos)
            sheet.options().select(setting.substr(0, dot), setting.substr(dot + 1), kPrinterSheet);
    };
    // A node either holds one setting as its own text or one in each child.
    for (const XmlNode& node : sheet.description->deviceSettings.all()) {
        const XmlNodes settings = node.children();
        if (settings.empty()) select(node.text());
        for (const XmlNode& setting : settings) select(setting.text());
    }
}
