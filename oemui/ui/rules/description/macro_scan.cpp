// Scanning macros: following their commands without touching an option, to learn what they would do.
#include <algorithm>

#include "rules/description/feature_xml.h"
#include "settings/user_locale.h"
#include "text.h"

namespace {
// The depth ends macros that call each other in a circle. It isn't enough alone: macros with two
// calls each could still reach 2^32 runs at depth 32, so the number of commands is limited as
// well.
constexpr int kDeepest = 32;
constexpr int kMostCommands = 20000;
constexpr std::size_t kLongestOption = 79;

bool contains(std::u16string_view text, std::u16string_view part) {
    return text.find(part) != std::u16string_view::npos;
}

struct OptionField {
    std::u16string_view feature;
    std::u16string MacroScan::*option;
};
// "PrintQuality" is also part of "PrintQualityGroup".
constexpr OptionField kOptionFields[] = {
    {u"Resolution", &MacroScan::resolution},
    {u"Quickdot", &MacroScan::quickdot},  // also "JCLQuickdot"
    {u"ZVLpiSelection", &MacroScan::screen},
    {u"PrintQuality", &MacroScan::printQuality},
};
struct StateField {
    std::u16string_view feature;
    ScanState MacroScan::*state;
};
constexpr StateField kStateFields[] = {
    {u"PrintQualityGroup", &MacroScan::qualityGroup},
    {u"ZVTurboMode", &MacroScan::turboMode},
    {u"ZVPhotoPaperPrinting", &MacroScan::photoPaper},
};

/// The place of the group in "PrintQualityGroup.PQGroup_3": 2.
std::optional<std::size_t> groupIn(std::u16string_view text, std::size_t groups) {
    const std::size_t line = text.find(u'_');
    const auto number = line == text.npos ? std::nullopt : leadingNumber(text.substr(line + 1));
    // Numbers count from 1 and places from 0. Anything outside 1 to groups is refused, so the
    // result can index groupHidden without another check.
    if (!number || *number < 1 || static_cast<std::size_t>(*number) > groups) return {};
    return static_cast<std::size_t>(*number) - 1;
}

// Walks macros and writes what they would do into the engine's scan. Depth and remaining commands
// belong to one Scanner, while the findings outlive it: nothing here resets them, so results of an
// earlier scan stay until they are overwritten.
class Scanner {
public:
    explicit Scanner(CZVFeatureXml& engine) : xml(engine), scan(engine.scan) {}

    bool macro(std::u16string_view name) {
        const XmlNode found = depth < kDeepest ? xml.macros.find(name) : XmlNode();
        if (!found) return false;
        ++depth;
        commands(found.children(), true);
        --depth;
        return true;
    }

    void choice(const XmlNode& element) {
        const auto input = inputOf(element.childText(u"name"));
        // A switch on an unknown name is skipped altogether, its default included. An empty text
        // is a known input and may still lead to the default.
        if (!input) return;
        const auto isName = [](const XmlNode& child) { return child.name() == u"name"; };
        for (const XmlNode& candidate : element.children(u"case")) {
            XmlNodes children = candidate.children();
            const auto match = std::find_if(children.begin(), children.end(), [&](const XmlNode& child) {
                return isName(child) && equalNoCase(child.text(), *input);
            });
            if (match == children.end()) continue;
            // Drops everything up to the matching name, so commands that stand before it don't
            // run. The first case that fits ends the search.
            children.erase(children.begin(), match + 1);
            return commands(children, false);
        }
        XmlNodes otherwise = element.child(u"case_default").children();
        // The default runs only up to its first name element, or to its end if it has none.
        otherwise.erase(std::find_if(otherwise.begin(), otherwise.end(), isName), otherwise.end());
        commands(otherwise, false);
    }

private:
    /// Scans follow the switches of a macro itself, not those within a case.
    void commands(const XmlNodes& elements, bool followsSwitches) {
        for (const XmlNode& element : elements) {
            const MacroCommand next(element);
            if (next.text.empty()) continue;
            // Shared by all nested calls: once it is used up, each level returns at its next
            // command and the whole scan ends. Elements without text cost nothing.
            if (commandsLeft-- <= 0) return;
            if (next.verb != MacroVerb::Switch)
                command(next);
            else if (followsSwitches)
                choice(element);
        }
    }

    void command(const MacroCommand& command) {
        switch (command.verb) {
            case MacroVerb::Call:
                macro(command.text);
                break;
            case MacroVerb::Enable:
            case MacroVerb::Disable:
                // The command's text is looked for in the known name, not the other way round, so
                // "PrintQuality" also reaches "PrintQualityGroup". An empty text would match every
                // field, but commands has already skipped it.
                for (const StateField& field : kStateFields)
                    if (contains(field.feature, command.text))
                        scan.*field.state =
                            command.verb == MacroVerb::Enable ? ScanState::Enabled : ScanState::Disabled;
                break;
            case MacroVerb::Hide:
                if (contains(u"PrintQualityGroup", command.text)) scan.qualityGroup = ScanState::Hidden;
                break;
            case MacroVerb::EnableOption:
            case MacroVerb::HideOption:
                if (const auto group = qualityGroup(command.text))
                    scan.groupHidden[*group] = command.verb == MacroVerb::HideOption;
                break;
            case MacroVerb::SelectOption:
                select(command);
                break;
            case MacroVerb::MapOption:
                // Switches on "PrintQualityGroup" and "PrintQualityExport" look at this text, so a
                // mapping affects only the switches that come after it.
                scan.mapText = command.text;
                break;
            case MacroVerb::UnmapOption:
                scan.unmapText = command.text;
                break;
            default:
                break;
        }
    }

    std::optional<std::size_t> qualityGroup(std::u16string_view text) const {
        return contains(text, u"PrintQualityGroup") ? groupIn(text, scan.groupHidden.size()) : std::nullopt;
    }

    // One command can set several fields. "PrintQualityGroup.PQGroup_3" makes 2 the selected group
    // and also stores its option as the print quality, because that feature's name is part of the
    // text. Later commands overwrite earlier ones.
    void select(const MacroCommand& command) {
        const std::u16string_view text = command.text;
        if (const auto group = qualityGroup(text)) scan.selectedGroup = static_cast<int>(*group);
        for (const OptionField& field : kOptionFields)
            if (contains(text, field.feature) && command.option().size() <= kLongestOption)
                scan.*field.option = command.option();
        if (contains(text, u"ZVTurboMode") && contains(text, u".Off")) scan.turboModeOff = true;
        if (contains(text, u"ZVPhotoPaperPrinting")) {
            if (contains(text, u".Glintra"))
                scan.photoPaperChoice = 0;
            else if (contains(text, u".2400x1200dpi"))
                scan.photoPaperChoice = 1;
        }
        if (scan.recordSelection) scan.selection = text;
    }

    /// What a switch of that name looks at; nothing for a name that scans don't know.
    std::optional<std::u16string> inputOf(std::u16string_view name) const {
        if (name == u"MediaType") return scan.mediaType;
        if (name == u"PrintQualityGroup" || name == u"PrintQualityExport") return scan.mapText;
        if (name == u"PrintQualityImport") return scan.unmapText;
        // Cases name the country code as decimal text, so 81 is compared as "81".
        if (name == u"LocaleID") return formatText(u"%d", {countryCode()});
        return {};
    }

    CZVFeatureXml& xml;
    MacroScan& scan;
    int depth = 0;
    int commandsLeft = kMostCommands;
};
}  // namespace

bool CZVFeatureXml::scanFeatureMacros(const NamedNodes& list, std::u16string_view name) {
    const XmlNode found = list.find(name);
    // One scanner for all macros of the element, so they share the limit on commands.
    Scanner scanner(*this);
    for (const XmlNode& macro : found.children(u"macro_name")) scanner.macro(macro.text());
    // Tells whether the element exists, not whether its macros were found or did anything.
    return static_cast<bool>(found);
}

std::u16string CZVFeatureXml::selectionOf(const XmlNode& choice) {
    scan.selection.clear();
    // Recording is on only for this walk. Each selection replaces the one before, so the last
    // remains, or an empty text if there was none. The other fields of the scan are written as in
    // any scan.
    scan.recordSelection = true;
    Scanner(*this).choice(choice);
    scan.recordSelection = false;
    return scan.selection;
}
