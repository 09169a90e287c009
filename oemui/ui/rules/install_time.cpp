// The paper and device settings that a printer starts with.
#include "frame/czv_ui_context.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_names.h"
#include "rules/printer_facts.h"

void CZVUiContext::VGetInstallTimeOption(const WCHAR* feature, WCHAR* option) const {
    constexpr std::size_t kCapacity = 256;
    copyText(option, kCapacity, {});
    if (!block || !isSetUp(block->hPrinter)) return;
    auto found = ports.shortcuts ? ports.shortcuts->option(textAt(feature)) : std::nullopt;
    if (!found) found = options().option(textAt(feature));
    if (found) copyText(option, kCapacity, *found);
}

DWORD CZVUiContext::BApplyInstallPaperSize() const {
    const WCHAR* const feature = keywordOf(DriverFeature::Paper, *this);
    WCHAR paper[256];
    std::u16string name;
    OPTITEM* forms;
    VGetInstallTimeOption(feature, paper);
    if (!*paper) return kOptionNotFound;
    if (const auto status = options().findById(DMPUB_FORMNAME, 0, forms)) return status;
    if (const auto status = options().nameOfKeyword(feature, paper, name)) return status;
    for (int i = 0; i < optionCount(*forms); ++i) {
        const OPTPARAM* const form = optionAt(*forms, i);
        if (!form || !equalNoCase(textAt(nameOf(*form)), name)) continue;
        options().selectById(DMPUB_FORMNAME, 0, i);
        options().select(u"ZVBorderLessPhoto", 0, kDocumentSheet);
        options().select(u"ZVBorderLessAutoFit", 0, kDocumentSheet);
        if (description && description->isLoaded()) description->BRunNodeMacros(feature, block);
        return kOptionDone;
    }
    return kOptionNoMatch;
}

void CZVUiContext::VApplyInstallTimeSettings() const {
    if (!block || !description || !description->isLoaded() || !isBeingSetUp(block->hPrinter)) return;
    const auto select = [&](const std::u16string& setting) {
        const std::size_t dot = setting.find(u'.');
        if (dot != setting.npos)
            options().select(setting.substr(0, dot), setting.substr(dot + 1), kPrinterSheet);
    };
    for (const XmlNode& node : description->deviceSettings.all()) {
        const XmlNodes settings = node.children();
        if (settings.empty()) select(node.text());
        for (const XmlNode& setting : settings) select(setting.text());
    }
}
