/*
 * Turns the assignment of papers to trays into a binary value in the printer data and back. In the
 * settings each paper source has a number: 0 for a tray that is switched off, otherwise one more
 * than the index of its paper. Writing lists the fitted trays by name. Reading first clears the
 * numbers of all fitted sources and then sets those that the table lists, so a tray left out ends
 * up switched off. The check for fitted trays uses the same numbers, which makes the order of
 * steps in reading matter.
 */
#include "drivercore/tray_table.h"

#include <compstui.h>

#include <algorithm>
#include <cstring>

namespace platform::drivercore {
namespace {

constexpr char16_t kValue[] = u"TrayFormTable";

// Points into the description that the settings refer to, so it must not outlive that. Null when
// no feature has the role.
const std::vector<Option>* optionsOf(const Settings& settings, std::uint8_t role) {
    const Description& description = settings.choices.description();
    const int feature = description.featureWithRole(role);
    return feature < 0 ? nullptr : &description.features[static_cast<std::size_t>(feature)].options;
}

// The closing zero is written too: "A4" takes six bytes, and an empty text the two bytes that end
// the table.
void append(std::vector<unsigned char>& table, const std::u16string& text) {
    const unsigned char* bytes = reinterpret_cast<const unsigned char*>(text.c_str());
    table.insert(table.end(), bytes, bytes + (text.size() + 1) * sizeof(char16_t));
}

}  // namespace

bool isAutomatic(const Option& source) {
    return source.id == DMBIN_AUTO || source.id == DMBIN_FORMSOURCE;
}

// A tray counts when it has a paper and choosing it doesn't conflict with the fitted choices;
// automatic sources count in any case. Without a feature for sources the list is empty.
std::vector<bool> fittedSources(const Settings& settings) {
    const int feature = settings.choices.description().featureWithRole(DMPUB_DEFSOURCE);
    const auto* const sources = optionsOf(settings, DMPUB_DEFSOURCE);
    if (!sources) return {};
    const Choices fitted = settings.choices.fitted();
    std::vector<bool> all;
    for (std::size_t i = 0; i < sources->size(); ++i)
        all.push_back(isAutomatic((*sources)[i]) ||
                      (settings.trayForms[i] != 0 && !fitted.conflicts(feature, static_cast<int>(i))));
    return all;
}

// The loop tests the sources first, so a feature of -1 is never excluded from. There must be no
// more numbers than sources, since one index serves both.
void excludeMissingTrays(Settings& settings) {
    const int feature = settings.choices.description().featureWithRole(DMPUB_DEFSOURCE);
    const auto* const sources = optionsOf(settings, DMPUB_DEFSOURCE);
    for (std::size_t i = 0; sources && i < settings.trayForms.size(); ++i)
        if (settings.trayForms[i] == 0 && !isAutomatic((*sources)[i]))
            settings.choices.exclude(feature, static_cast<int>(i));
}

// Asks with no buffer: "more data" means that the value exists and has content, while a missing
// value gives another error.
bool hasTrayTable(HANDLE printer) {
    DWORD type = 0, needed = 0;
    return GetPrinterDataW(printer, const_cast<LPWSTR>(kValue), &type, nullptr, 0, &needed) ==
           ERROR_MORE_DATA;
}

/// Records of tray name, form name and four spare bytes, ended by an empty name. Each tray that the printer
/// has got one: programs learn from it which there are. The table of a PostScript printer begins with its own
/// length.
std::vector<unsigned char> trayTable(const Settings& settings) {
    std::vector<unsigned char> table;
    const auto* trays = optionsOf(settings, DMPUB_DEFSOURCE);
    const auto* papers = optionsOf(settings, DMPUB_FORMNAME);
    const bool hasLength = settings.choices.description().postScript;
    // Keeps room for the length, which is known only when the rest is written.
    if (hasLength) table.resize(sizeof(WORD));
    const std::vector<bool> fitted = fittedSources(settings);
    for (std::size_t i = 0; trays && papers && i < trays->size(); ++i) {
        // Whatever passes has a number other than 0, so the subtraction of 1 below can't wrap
        // around.
        if (isAutomatic((*trays)[i]) || !fitted[i]) continue;
        const auto form = static_cast<std::size_t>(settings.trayForms[i]);
        append(table, (*trays)[i].name.text);
        // With three papers, number 3 gives the last one, and number 4 an empty name.
        append(table, form <= papers->size() ? (*papers)[form - 1].name.text : std::u16string());
        table.insert(table.end(), 4, 0);
    }
    append(table, u"");
    // The length counts its own two bytes: without any trays it is 4, two for itself and two for
    // the empty name.
    const WORD length = static_cast<WORD>(table.size());
    if (hasLength) std::memcpy(table.data(), &length, sizeof(length));
    return table;
}

// The settings stay as they are when the printer has no trays or papers, or when the value is
// missing, can't be read or isn't binary.
void readTrayTable(HANDLE printer, Settings& settings) {
    const auto* trays = optionsOf(settings, DMPUB_DEFSOURCE);
    const auto* papers = optionsOf(settings, DMPUB_FORMNAME);
    DWORD type = 0, needed = 0;
    const LPWSTR value = const_cast<LPWSTR>(kValue);
    if (!trays || !papers || GetPrinterDataW(printer, value, &type, nullptr, 0, &needed) != ERROR_MORE_DATA)
        return;
    std::vector<unsigned char> table(needed);
    if (GetPrinterDataW(printer, value, &type, table.data(), needed, &needed) != ERROR_SUCCESS ||
        type != REG_BINARY)
        return;

    std::size_t position = settings.choices.description().postScript ? sizeof(WORD) : 0;
    // Reads up to a zero or the end of the table. The break skips the step that appends, so the
    // zero isn't part of the text. With nothing left the text is empty, which also ends the loop
    // over the records.
    const auto nextText = [&] {
        std::u16string text;
        for (char16_t unit = 1; position + sizeof(unit) <= table.size(); text += unit) {
            std::memcpy(&unit, table.data() + position, sizeof(unit));
            position += sizeof(unit);
            if (unit == 0) break;
        }
        return text;
    };
    // Gives the number of options when no name matches; callers compare with the size.
    const auto indexOf = [](const std::vector<Option>& options, const std::u16string& name) {
        return std::find_if(options.begin(), options.end(),
                            [&](const Option& option) { return option.name.text == name; }) -
               options.begin();
    };
    // A tray that the printer lacks has the usual paper when it comes, and one whose paper was deleted has it
    // now. One that is there and isn't listed is switched off.
    const std::vector<LONG> usual = settings.trayForms;
    // Must come before the numbers are cleared, because a tray with number 0 no longer counts as
    // fitted.
    const std::vector<bool> fitted = fittedSources(settings);
    for (std::size_t i = 0; i < fitted.size(); ++i)
        if (fitted[i]) settings.trayForms[i] = 0;
    for (std::u16string tray = nextText(); !tray.empty(); tray = nextText()) {
        const std::size_t trayIndex = static_cast<std::size_t>(indexOf(*trays, tray));
        // The paper's name is read even for an unknown tray; otherwise the next record would be
        // read from the wrong place.
        const std::size_t paper = static_cast<std::size_t>(indexOf(*papers, nextText()));
        // The paper at index 2 is kept as 3, since 0 means switched off.
        if (trayIndex < trays->size())
            settings.trayForms[trayIndex] =
                paper < papers->size() ? static_cast<LONG>(paper) + 1 : usual[trayIndex];
        position += 4;
    }
}

// Replaces the whole value and returns the spooler's error code, ERROR_SUCCESS when it was stored.
DWORD storeTrayTable(HANDLE printer, const Settings& settings) {
    std::vector<unsigned char> table = trayTable(settings);
    return SetPrinterDataW(printer, const_cast<LPWSTR>(kValue), REG_BINARY, table.data(),
                           static_cast<DWORD>(table.size()));
}

}  // namespace platform::drivercore
