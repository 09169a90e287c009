// Running macros against the options of the current call.
#include "rules/description/feature_xml.h"
#include "rules/ui_context.h"
#include "text.h"

namespace {
constexpr int kDeepest = 6;
// What one choice may set going. Far above any real description; one that calls itself over and over ends
// here.
constexpr int kMostCommands = 5000;

bool beginsWith(std::u16string_view text, std::u16string_view start) {
    return equalNoCase(text.substr(0, start.size()), start);
}
bool isPopup(std::u16string_view macro) {
    return beginsWith(macro, u"macro_POP_UP");
}

/// Macros that run where they are called, and again behind the body like all others, if the driver has the
/// feature that they are about.
struct EarlyMacro {
    std::u16string_view name;
    bool isWholeName;
    Feature feature;
};
constexpr EarlyMacro kEarlyMacros[] = {
    {u"macro_PrintQualityGroup_PQGroup", false, Feature::MediaType},
    {u"macro_ZVOptimizeFor", false, Feature::OptimizeFor},
    {u"macro_FaceControl_to_PaperSize", true, Feature::PaperSize},
    {u"macro_FaceControl_to_MediaType", true, Feature::MediaType},
    {u"macro_InstalledPenSet_Premium", true, Feature::InstalledPrintCartridges},
    {u"macro_InstalledPenSet_PremiumHighGloss", true, Feature::InstalledPrintCartridges},
    {u"macro_InstalledPenSet_PremiumPlusPhoto", true, Feature::InstalledPrintCartridges},
};

struct Limit {
    std::u16string_view name;
    SizeLimits MacroResults::*limits;
    int SizeLimits::*side;
};
constexpr Limit kLimits[] = {
    {u"min_width", &MacroResults::customSize, &SizeLimits::minWidth},
    {u"max_width", &MacroResults::customSize, &SizeLimits::maxWidth},
    {u"min_length", &MacroResults::customSize, &SizeLimits::minLength},
    {u"max_length", &MacroResults::customSize, &SizeLimits::maxLength},
    {u"inputbin_min_width", &MacroResults::inputBin, &SizeLimits::minWidth},
    {u"inputbin_max_width", &MacroResults::inputBin, &SizeLimits::maxWidth},
    {u"inputbin_min_length", &MacroResults::inputBin, &SizeLimits::minLength},
    {u"inputbin_max_length", &MacroResults::inputBin, &SizeLimits::maxLength},
};
}  // namespace

/// One choice with everything that it sets going.
class MacroRun {
public:
    enum class Effect { All, Silent, StatesOnly };
    MacroRun(CZVFeatureXml& engine, OEMCUIPPARAM* call, Effect wanted = Effect::All)
        : MacroRun(engine, static_cast<const OEMCUIPPARAM*>(call), wanted) {
        changeable.emplace(call);
    }
    /// Changes no option.
    MacroRun(CZVFeatureXml& engine, const OEMCUIPPARAM* call, Effect wanted)
        : xml(engine), core(call), options(call), effect(wanted) {
        xml.forgetPopups();
    }
    void macrosOf(std::u16string_view feature);
    void macro(std::u16string_view name);

private:
    bool asks(std::u16string_view macro) const { return effect == Effect::All && isPopup(macro); }
    HANDLE printer() const { return core ? core->hPrinter : nullptr; }
    /// False ends the body around it.
    bool body(const XmlNode& element);
    bool execute(const MacroCommand& command, std::size_t& messages);
    bool choose(const XmlNode& choice);
    void callEarly(const std::u16string& name);
    void callLate(const std::u16string& name);
    void changeItem(const MacroCommand& command);
    void changeOption(const MacroCommand& command);
    void select(OPTITEM& item, LONG index);
    void setLimit(const MacroCommand& command);

    CZVFeatureXml& xml;
    const OEMCUIPPARAM* core;
    const OptionItems options;
    std::optional<ChangeableItems> changeable;
    const Effect effect;
    int depth = 0;
    int commandsLeft = kMostCommands;
};

void MacroRun::macrosOf(std::u16string_view feature) {
    for (const XmlNode& child : xml.features.find(feature).children(u"macro_name")) {
        const std::u16string name = child.text();
        if (name.empty()) return;
        macro(name);
    }
}

void MacroRun::macro(std::u16string_view name) {
    const XmlNode found = depth < kDeepest ? xml.macros.find(name) : XmlNode();
    if (!found) return;
    ++depth;
    xml.popup.show = asks(name);
    body(found);
    if (xml.popup.show && !xml.wasShown(name)) xml.showMacroPopup(found, printer());
    for (const XmlNode& child : found.children()) {
        const MacroCommand command(child);
        if (command.verb != MacroVerb::Call) continue;
        if (command.text.empty() || commandsLeft-- <= 0) break;
        callLate(command.text);
    }
    --depth;
}

void MacroRun::callLate(const std::u16string& name) {
    if (!beginsWith(name, u"macro_HideMaxDpi")) return macro(name);
    // "macro_FEATURE_...": the feature's own macros decide.
    const std::size_t start = name.find(u'_') + 1;
    const std::u16string feature = name.substr(start, name.find(u'_', start) - start);
    if (options.option(feature)) macrosOf(feature);
}

void MacroRun::callEarly(const std::u16string& name) {
    if (asks(name)) xml.popup.show = 1;
    for (const EarlyMacro& early : kEarlyMacros) {
        if (!(early.isWholeName ? equalNoCase(name, early.name) : beginsWith(name, early.name))) continue;
        if (options.option(early.feature)) macro(name);
        return;
    }
}

bool MacroRun::body(const XmlNode& element) {
    std::size_t messages = 0;
    for (const XmlNode& child : element.children()) {
        const MacroCommand command(child);
        if (command.text.empty() || commandsLeft-- <= 0 || !execute(command, messages)) return false;
    }
    return true;
}

bool MacroRun::execute(const MacroCommand& command, std::size_t& messages) {
    switch (command.verb) {
        case MacroVerb::Call:
            callEarly(command.text);
            break;
        case MacroVerb::Disable:
        case MacroVerb::Enable:
        case MacroVerb::Hide:
            changeItem(command);
            break;
        case MacroVerb::DisableOption:
        case MacroVerb::EnableOption:
        case MacroVerb::HideOption:
        case MacroVerb::SelectOption:
            changeOption(command);
            break;
        case MacroVerb::Switch:
            return choose(command.element);
        case MacroVerb::OptionName:
            setLimit(command);
            break;
        case MacroVerb::ResourceId:
            if (messages < xml.results.messages.size())
                xml.results.messages[messages++] = leadingNumber(command.text).value_or(0);
            break;
        case MacroVerb::MapOption:
        case MacroVerb::UnmapOption:
        case MacroVerb::None:
            break;
    }
    return true;
}

bool MacroRun::choose(const XmlNode& choice) {
    const XmlNodes parts = choice.children();
    if (parts.empty()) return false;
    const auto option = options.option(parts.front().text());
    XmlNode chosen = option ? HelperXmlData::caseOf(choice, *option) : choice.child(u"case");
    if (!chosen) chosen = choice.child(u"case_default");
    if (!chosen) return false;
    body(chosen);
    if (xml.popup.show) xml.showMacroPopup(chosen, printer());
    return true;
}

void MacroRun::changeItem(const MacroCommand& command) {
    OPTITEM* const item = changeable ? changeable->find(command.feature()) : nullptr;
    if (!item) return;
    constexpr DWORD kAway = OPTIF_HIDE | OPTIF_DISABLED;
    if (command.verb == MacroVerb::Enable && item->Flags & kAway)
        changeable->apply(*item, {.clear = kAway});
    else if (command.verb == MacroVerb::Disable && !(item->Flags & kAway))
        changeable->apply(*item, {.set = OPTIF_CHANGED | OPTIF_DISABLED});
    else if (command.verb == MacroVerb::Hide && !(item->Flags & OPTIF_HIDE))
        changeable->apply(*item, {.set = OPTIF_CHANGED | OPTIF_HIDE});
}

void MacroRun::changeOption(const MacroCommand& command) {
    OPTITEM* const item = changeable ? changeable->find(command.feature()) : nullptr;
    if (!item) return;
    const int index = options.indexOfKeyword(command.option(), command.feature(), item).value_or(-1);
    OPTPARAM* const option = optionAt(*item, index);
    if (!option) return;
    if (command.verb == MacroVerb::SelectOption) {
        if (effect != Effect::StatesOnly) select(*item, index);
        return;
    }

    constexpr BYTE kAway = OPTPF_HIDE | OPTPF_DISABLED;
    const BYTE before = option->Flags;
    if (command.verb == MacroVerb::EnableOption) option->Flags &= static_cast<BYTE>(~kAway);
    if (command.verb == MacroVerb::DisableOption) option->Flags |= OPTPF_DISABLED;
    if (command.verb == MacroVerb::HideOption) option->Flags |= OPTPF_HIDE;
    if (option->Flags == before) return;
    ItemChange change{.previous = index};
    if (command.verb == MacroVerb::EnableOption) change.unmarked = index;
    changeable->apply(*item, change);
}

void MacroRun::select(OPTITEM& item, LONG index) {
    if (isFeature(&item, Feature::InputBin) && item.Sel != index) xml.results.replacedSource = item.Sel;
    if (isFeature(&item, Feature::Imprava)) xml.results.impravaOption = index;
    // An option that can't be seen can't be chosen either.
    OPTPARAM& option = *optionAt(item, index);
    constexpr BYTE kAway = OPTPF_HIDE | OPTPF_DISABLED;
    if (option.Flags & kAway) {
        option.Flags &= static_cast<BYTE>(~kAway);
        changeable->apply(item, {.previous = index});
    }
    changeable->apply(item, {.select = index, .previous = index, .unmarked = index});
}

void MacroRun::setLimit(const MacroCommand& command) {
    const int value = leadingNumber(command.option()).value_or(0);
    SizeLimits* const target = xml.results.customSizeTarget;
    for (const Limit& limit : kLimits) {
        if (!equalNoCase(limit.name, command.feature())) continue;
        xml.results.*limit.limits.*limit.side = value;
        if (target && limit.limits == &MacroResults::customSize) target->*limit.side = value;
        return;
    }
    if (target) *target = {};
}

bool CZVFeatureXml::open(const WCHAR* path) {
    scan = {};
    return HelperXmlData::open(path);
}

void CZVFeatureXml::runNodeMacros(FeatureName feature, OEMCUIPPARAM* core) {
    if (isLoaded()) MacroRun(*this, core).macrosOf(OptionItems(core).keywordFor(feature));
}

void CZVFeatureXml::tryNodeMacros(FeatureName feature, OEMCUIPPARAM* core) {
    const MacroResults before = results;
    if (isLoaded())
        MacroRun(*this, core, MacroRun::Effect::Silent).macrosOf(OptionItems(core).keywordFor(feature));
    results = before;
}

void CZVFeatureXml::readSizeLimits(const OEMCUIPPARAM* core) {
    if (isLoaded()) MacroRun(*this, core, MacroRun::Effect::Silent).macrosOf(u"CustomSize");
}

void CZVFeatureXml::runMacro(std::u16string_view macro, OEMCUIPPARAM* core) {
    if (isLoaded()) MacroRun(*this, core).macro(macro);
}

void runNodeMacros(CZVUiContext& sheet, FeatureName feature) {
    if (sheet.description) sheet.description->runNodeMacros(feature, sheet.core);
}

void runMacro(CZVUiContext& sheet, std::u16string_view macro) {
    if (sheet.description) sheet.description->runMacro(macro, sheet.core);
}

void CZVFeatureXml::restoreStates(OEMCUIPPARAM* core) {
    const OptionItems options(core);
    for (const Feature feature : {Feature::MediaType, Feature::PrintQualityGroup, Feature::PrintQuality})
        if (isLoaded() && options.option(feature))
            MacroRun(*this, core, MacroRun::Effect::StatesOnly).macrosOf(options.keywordFor(feature));
}
