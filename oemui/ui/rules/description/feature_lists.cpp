// Names, presets, rows of document pages, groups and the device's answers, as the description lists them.
#include "rules/description/feature_xml.h"
#include "text.h"

namespace {
constexpr std::size_t kLongestEntry = 81;

std::u16string entryText(std::u16string text) {
    text.resize(std::min(text.size(), kLongestEntry));
    return text;
}

/// The first entry of a list says what it holds.
std::vector<std::u16string> entriesOf(const XmlNode& list) {
    std::vector<std::u16string> texts;
    for (const XmlNode& entry : list.children()) texts.push_back(entry.text());
    if (!texts.empty()) texts.erase(texts.begin());
    return texts;
}
}  // namespace

bool CZVFeatureXml::getDisplayName(const XmlNode& element, std::u16string& text) const {
    const std::u16string name = element.childText(u"name");
    if (name.empty()) return false;
    const int number = element.childNumber(u"resource_id");
    text = number > 0 ? texts.text(number) : std::u16string();
    if (text.empty()) text = name;
    return true;
}

bool CZVFeatureXml::readPresetEntry(const XmlNode& preset, Preset& entry) const {
    entry = {};
    if (!getDisplayName(preset, entry.name)) return false;
    entry.name = entryText(std::move(entry.name));
    for (const XmlNode& setting : preset.children(u"setting"))
        entry.settings.push_back(entryText(setting.text()));
    return true;
}

bool CZVFeatureXml::getDocFeatureList(const XmlNode& feature, DocFeature& row) {
    row = {.name = feature.childText(u"name"),
           .hidden = feature.childText(u"hidden"),
           .selected = feature.childText(u"select_option"),
           .disabled = feature.childText(u"Disabled"),
           .text = feature.childNumber(u"resource_id"),
           .help = feature.childNumber(u"help_id")};
    // A switch answers with "feature.option", of which the rows know the option.
    std::u16string_view option = row.selected;
    if (row.selected.empty()) {
        row.selected = selectionOf(feature.child(u"switch"));
        option = row.selected;
        option.remove_prefix(std::min(option.find(u'.') + 1, option.size()));
    }
    for (const XmlNode& element : feature.children(u"DocOption")) {
        row.options.push_back({element.childText(u"name"), element.childNumber(u"bitmap_id"),
                               element.childNumber(u"resource_id")});
        if (equalNoCase(row.options.back().name, option))
            row.current = static_cast<int>(row.options.size()) - 1;
    }
    return static_cast<bool>(feature);
}

std::vector<FeatureSetting> CZVFeatureXml::docSelections(const XmlNode& docSetting) {
    std::vector<FeatureSetting> settings;
    for (const XmlNode& element : docSetting.children(u"DocFeature")) {
        DocFeature row;
        getDocFeatureList(element, row);
        if (row.name.empty() || row.selected.empty()) continue;
        const auto place = static_cast<std::size_t>(row.current);
        settings.push_back({row.name, row.options.empty() ? row.selected : row.options[place].name});
    }
    return settings;
}

bool CZVFeatureXml::groupLists(std::u16string_view group, std::vector<std::u16string>& first,
                               std::vector<std::u16string>& second) const {
    first.clear();
    second.clear();
    for (const XmlNode& element : groups.all()) {
        const XmlNodes parts = element.children();
        if (parts.empty() || !equalNoCase(parts[0].text(), group)) continue;
        if (parts.size() > 1) first = entriesOf(parts[1]);
        if (parts.size() > 2) second = entriesOf(parts[2]);
        break;
    }
    return !first.empty() || !second.empty();
}

bool CZVFeatureXml::readPmlData(const XmlNode& element, std::u16string& query, std::u16string& identifier) {
    query = element.childText(u"pmlname");
    identifier = element.childText(u"oidvalue");
    return !query.empty() && !identifier.empty();
}

std::vector<BidiOption> CZVFeatureXml::bidiOptions(const XmlNode& element) {
    std::vector<BidiOption> options;
    for (const XmlNode& option : element.children(u"Option"))
        options.push_back({option.childNumber(u"resource_id"),
                           static_cast<float>(leadingDecimal(option.childText(u"bidi_value")).value_or(0))});
    return options;
}

bool CZVFeatureXml::mapBidiValue(const XmlNode& element, float answer, int& text) {
    text = 0;
    for (const BidiOption& option : bidiOptions(element)) {
        if (option.value != answer) continue;
        text = option.text;
        break;
    }
    return text != 0;
}
