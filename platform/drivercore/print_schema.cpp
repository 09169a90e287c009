/*
 * Writes a printer's features as Print Schema XML: printCapabilities() lists what can be chosen,
 * printTicket() what is chosen. Both walk the features through visitFeatures(), so they show the
 * same ones in the same order, and both take names from nameOf(), so a feature or option is called
 * the same in either. The tree is built in memory under a root that declares the namespaces, then
 * turned into text.
 */
#include "drivercore/print_schema.h"

#include <compstui.h>

#include <algorithm>
#include <utility>

#include "kernel/text.h"
#include "xml/tree.h"

namespace platform::drivercore {
namespace {

constexpr struct {
    std::uint8_t role;
    const char* name;
} kKnownFeatures[] = {
    {DMPUB_ORIENTATION, "PageOrientation"},
    {DMPUB_DEFSOURCE, "PageInputBin"},
    {DMPUB_PRINTQUALITY, "PageResolution"},
    {DMPUB_COLOR, "PageOutputColor"},
    {DMPUB_DUPLEX, "JobDuplexAllDocumentsContiguously"},
    {DMPUB_TTOPTION, "PageTrueTypeFontMode"},
    {DMPUB_FORMNAME, "PageMediaSize"},
    {DMPUB_ICMINTENT, "PageICMRenderingIntent"},
    {DMPUB_MEDIATYPE, "PageMediaType"},
    {DMPUB_OUTPUTBIN, "PageOutputBin"},
    {DMPUB_QUALITY, "PageOutputQuality"},
    {DMPUB_NUP, "JobNUpAllDocumentsContiguously"},
    {DMPUB_PAGEORDER, "JobPageOrder"},
};

std::string nameOf(const Feature& feature) {
    // A role in the table gives the standard name; otherwise the keyword is used in the printer's
    // own namespace, so Glue becomes own:Glue.
    const auto* const known =
        std::ranges::find(kKnownFeatures, feature.role, [](auto& one) { return one.role; });
    return known == std::end(kKnownFeatures) ? "own:" + feature.keyword : std::string("psk:") + known->name;
}
std::string nameOf(const Option& option) {
    return "own:" + (option.schemaName.empty() ? option.told() : option.schemaName);
}

/// A user's own paper is told as the one that it is printed through.
bool isForPeople(const Option& option) {
    return option.isNamed && !option.hidden && option.toldKeyword.empty();
}

pugi::xml_node add(pugi::xml_node parent, const char* kind, const std::string& name) {
    pugi::xml_node node = parent.append_child(kind);
    node.append_attribute("name") = name.c_str();
    return node;
}

pugi::xml_node addRoot(pugi::xml_document& document, const char* kind, const Description& description) {
    pugi::xml_node root = document.append_child(kind);
    // The prefixes psk, xsd and own turn up only inside attribute values, where a missing
    // declaration would go unnoticed in writing. A prefix can't be bound to an empty name, hence
    // urn:printer for a description without a schema.
    const std::pair<const char*, std::string> attributes[] = {
        {"xmlns:psf", "http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework"},
        {"xmlns:psk", "http://schemas.microsoft.com/windows/2003/08/printing/printschemakeywords"},
        {"xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance"},
        {"xmlns:xsd", "http://www.w3.org/2001/XMLSchema"},
        {"xmlns:own", description.schema.empty() ? "urn:printer" : description.schema},
        {"version", "1"}};
    for (const auto& [name, value] : attributes) root.append_attribute(name) = value.c_str();
    return root;
}

void addDisplayName(const pugi::xml_node& node, const std::u16string& text) {
    pugi::xml_node value = add(node, "psf:Property", "psk:DisplayName").append_child("psf:Value");
    value.append_attribute("xsi:type") = "xsd:string";
    value.text() = toUtf8(text).c_str();
}

template <class Visit>
void visitFeatures(const Description& description, Visit visit) {
    for (int i = 0; i < static_cast<int>(description.features.size()); ++i) {
        const Feature& feature = description.features[static_cast<std::size_t>(i)];
        // Skipped features still count in the index, so a visitor can pass it on to Choices: with
        // the second of three hidden, it gets 0 and 2.
        if (!feature.hidden && !feature.printerWide) visit(feature, i);
    }
}

}  // namespace

std::string printCapabilities(const Settings& settings, const ChoiceTexts& texts) {
    const Description& description = settings.choices.description();
    // The document's choices are cleared first, so a conflict below comes only from what the
    // printer is fitted with or lacks. A paper that clashes with the duplex mode chosen now is
    // still listed.
    const Choices fitted = settings.choices.fitted();
    pugi::xml_document document;
    const pugi::xml_node root = addRoot(document, "psf:PrintCapabilities", description);
    visitFeatures(description, [&](const Feature& feature, int index) {
        const pugi::xml_node node = add(root, "psf:Feature", nameOf(feature));
        addDisplayName(node, texts.text(feature.name));
        for (int i = 0; i < static_cast<int>(feature.options.size()); ++i) {
            const Option& option = feature.options[static_cast<std::size_t>(i)];
            if (isForPeople(option) && !fitted.conflicts(index, i))
                addDisplayName(add(node, "psf:Option", nameOf(option)), texts.text(option.name));
        }
    });
    return toXml(document);
}

std::string printTicket(const Settings& settings) {
    const Description& description = settings.choices.description();
    pugi::xml_document document;
    const pugi::xml_node root = addRoot(document, "psf:PrintTicket", description);
    visitFeatures(description, [&](const Feature& feature, int index) {
        // Whatever is chosen goes in, even an option that the capabilities leave out as hidden or
        // unnamed. chosenOption() indexes with the choice, so no feature visited may stand at -1
        // here.
        add(add(root, "psf:Feature", nameOf(feature)), "psf:Option",
            nameOf(settings.choices.chosenOption(index)));
    });
    return toXml(document);
}

}  // namespace platform::drivercore
