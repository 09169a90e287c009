/*
 * Turns an XML element into a command: the element's name picks a verb from a table, its text is
 * copied, and the element itself is kept for what else it holds. The text is split at its first
 * full stop on demand, and both halves are views into the command's own string, so they end with
 * the command.
 */
#include "rules/description/macros.h"

#include "text.h"

namespace {
struct Verb {
    std::u16string_view name;
    MacroVerb verb;
};
constexpr Verb kVerbs[] = {{u"call", MacroVerb::Call},
                           {u"disable", MacroVerb::Disable},
                           {u"disable_option", MacroVerb::DisableOption},
                           {u"enable", MacroVerb::Enable},
                           {u"enable_option", MacroVerb::EnableOption},
                           {u"hide", MacroVerb::Hide},
                           {u"hide_option", MacroVerb::HideOption},
                           {u"select_option", MacroVerb::SelectOption},
                           {u"switch", MacroVerb::Switch},
                           {u"option_name", MacroVerb::OptionName},
                           {u"resource_id", MacroVerb::ResourceId},
                           {u"map_option", MacroVerb::MapOption},
                           {u"unmap_option", MacroVerb::UnmapOption}};

// The first letter is always a small one; the others may have any case.
MacroVerb verbOf(std::u16string_view name) {
    for (const Verb& candidate : kVerbs)
        if (!name.empty() && name.front() == candidate.name.front() && equalNoCase(name, candidate.name))
            return candidate.verb;
    return MacroVerb::None;
}
}  // namespace

MacroCommand::MacroCommand(const XmlNode& from)
    : verb(verbOf(from.name())), name(from.name()), text(from.text()), element(from) {}

std::u16string_view MacroCommand::feature() const {
    return std::u16string_view(text).substr(0, text.find(u'.'));
}

// "Tray.Upper.2" gives "Upper.2", as the search ends at the first stop. "Tray" and "Tray." both
// give an empty view, so callers can't tell them apart here.
std::u16string_view MacroCommand::option() const {
    const std::size_t stop = text.find(u'.');
    return stop == std::u16string::npos ? std::u16string_view() : std::u16string_view(text).substr(stop + 1);
}
