// The sections of the feature description, and what is looked up in them.
#include "rules/description/feature_xml.h"
#include "settings/user_locale.h"
#include "text.h"

namespace {
constexpr int kJapan = 81;

// Ties a query to the member that takes its result, so load and close go through the same table.
// Presets and device settings aren't in it, since their queries depend on the country.
struct Section {
    const WCHAR* pattern;
    NamedNodes HelperXmlData::*nodes;
};
constexpr Section kSections[] = {
    {u"//helper/events/event", &HelperXmlData::events},
    {u"//helper/features/feature", &HelperXmlData::features},
    {u"//helper/macros/macro", &HelperXmlData::macros},
    {u"//helper/BorderlessSettings/Borderless", &HelperXmlData::borderless},
    {u"//helper/MarginValues/Margin", &HelperXmlData::margins},
    {u"//helper/DocUISettings/DocSetting", &HelperXmlData::docSettings},
    {u"//helper/PmlOIDs/pmldata", &HelperXmlData::pmlData},
    {u"//helper/NKLRollSheetData", &HelperXmlData::rollSheets},
    {u"//helper/NKLDeviceSetting/RollWidth", &HelperXmlData::rollWidths},
    {u"//helper/NKLDeviceSetting/RollType", &HelperXmlData::rollTypes},
    {u"//helper/groups/group", &HelperXmlData::groups},
};

float decimalOf(const XmlNode& node) {
    return static_cast<float>(leadingDecimal(node.text()).value_or(0));
}
}  // namespace

XmlNode NamedNodes::find(std::u16string_view name) const {
    // The index is a member, so assigning a new list replaces it together with the nodes and it
    // can't go stale.
    if (places.empty())
        for (std::size_t i = 0; i < nodes.size(); ++i)
            places.emplace(upperAscii(nodes[i].childText(u"name")), i);  // keeps the first of each name
    // Elements without a name are indexed under the empty text, so an empty name is turned away
    // before it could find one.
    const auto place = name.empty() ? places.end() : places.find(upperAscii(name));
    return place == places.end() ? XmlNode() : nodes[place->second];
}

bool HelperXmlData::open(const WCHAR* path) {
    file = textAt(path);
    forgetPopups();
    popupResult = 0;
    popup = {};
    // Needed before load, which reads nothing without it. Opening again keeps the apartment that
    // is there.
    if (!apartment) apartment = std::make_unique<ComApartment>();
    return apartment->isOpen();
}

bool HelperXmlData::load() {
    loaded = false;
    root = apartment && !file.empty() ? loadXml(file) : XmlNode();
    const XmlNode component = root.first(u"device/software/component[name $ieq$ \"Telro\"]");
    if (!component) return false;
    // The patterns start at the document's root, so the component found above only decides whether
    // the file is taken at all.
    for (const Section& section : kSections) this->*section.nodes = component.query(section.pattern);

    // A description with presets for everybody shows none of them as shortcuts.
    const bool japan = countryCode() == kJapan;  // which has lists of its own
    presets = {};
    if (!component.first(u"//helper/presets/preset")) {
        // Japan falls back to the English presets if it has none of its own; the device settings
        // below have no such fallback.
        if (japan) presets = component.query(u"//helper/presets/presetjapanese");
        if (presets.empty()) presets = component.query(u"//helper/presets/presetenglish");
    }
    deviceSettings = component.query(japan ? u"//helper/DeviceSettings/japanesesetting"
                                           : u"//helper/DeviceSettings/englishsetting");
    loaded = true;
    return true;
}

// Nodes are COM objects, so all of them go before the apartment. The destructor relies on this
// too: the public lists are declared ahead of the apartment and would otherwise be destroyed after
// it.
void HelperXmlData::close() {
    for (const Section& section : kSections) this->*section.nodes = {};
    presets = deviceSettings = {};
    root = {};
    loaded = false;
    file.clear();
    apartment.reset();
}

XmlNode HelperXmlData::caseOf(const XmlNode& choice, std::u16string_view option) {
    for (const XmlNode& candidate : choice.children(u"case"))
        for (const XmlNode& name : candidate.children(u"name"))
            if (equalNoCase(name.text(), option)) return candidate;
    // Only reached when no direct case fits, so a nested case can't win over a direct one that
    // stands later in the document.
    for (const XmlNode& name : choice.query(u"case//name"))
        if (equalNoCase(name.text(), option)) return name.parent();
    return {};
}

bool HelperXmlData::getBorderlessInfo(std::u16string_view paper, BorderlessPaper& counterpart) const {
    for (const XmlNode& entry : borderless.all()) {
        const std::u16string without = entry.childText(u"Borderless_Paper");
        const std::u16string with = entry.childText(u"Paper");
        // An empty paper would match an entry that lacks one of the two names.
        if (paper.empty() || (!equalNoCase(without, paper) && !equalNoCase(with, paper))) continue;
        // Works in both directions: for an entry with "A4" and "A4.FB", asking for "a4" gives
        // "A4.FB" and the reverse gives "A4". The margins are the same either way.
        const std::u16string& other = equalNoCase(without, paper) ? with : without;
        if (!other.empty()) counterpart.paper = other;
        counterpart.left = decimalOf(entry.child(u"Overspray_Left"));
        counterpart.top = decimalOf(entry.child(u"Overspray_Top"));
        counterpart.right = decimalOf(entry.child(u"Overspray_Right"));
        counterpart.bottom = decimalOf(entry.child(u"Overspray_Bottom"));
        return true;
    }
    return false;
}

RollLimits HelperXmlData::rollLimits(const XmlNode& roll) {
    // Filled by position, so the order must follow the fields of RollLimits. As all are texts, a
    // swap would compile unnoticed.
    return {roll.childText(u"MinJobPageWidth"), roll.childText(u"MaxJobPageWidth"),
            roll.childText(u"RollRealWidth"), roll.childText(u"MinJobPageHeight"),
            roll.childText(u"MaxJobPageHeight")};
}
