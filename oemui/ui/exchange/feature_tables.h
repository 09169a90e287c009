// How administrators and tickets name features and their options, and what these are for the driver: another
// keyword, a number in the settings, an item of another name.
#pragma once

#include <prcomoem.h>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct OptionRow {
    const WCHAR* ticket;
    const WCHAR* driver;  // the driver's keyword; null for an option that only the settings know
    int value = 0;        // in the settings
};

/// Empty for a feature whose options have the same names everywhere.
std::span<const OptionRow> optionRows(std::u16string_view feature);
/// The driver's keyword for a ticket's option: the first that fits. Nothing when it has no other name.
std::optional<std::u16string> toDriver(std::u16string_view feature, std::u16string_view option);
/// Whether its options are paper types.
bool isMediaFeature(std::u16string_view feature);
/// The ticket's name for a driver's option, from that row on. Several of a ticket's may stand for one of the
/// driver's, and whoever reads the ticket may know only some of them.
std::optional<std::size_t> ticketRow(std::u16string_view feature, std::u16string_view option,
                                     std::size_t firstRow = 0);
std::optional<std::u16string> toTicket(std::u16string_view feature, std::u16string_view option);
/// The option as the settings keep it, and back. Where several options have one value, the last is named.
std::optional<int> valueOf(std::u16string_view feature, std::u16string_view option);
std::optional<std::u16string> optionOf(std::u16string_view feature, int value);
/// Beside the orientation, in the value of one that is turned by 180 degrees.
inline constexpr int kUpsideDown = 0x100;

/// Stored settings lie in three trees, by what they are applied to.
enum class SettingsTree {
    Physical,      // how the printer is fitted
    DevmodeItems,  // what only the settings of a document hold
    OptionItems,   // the driver's options
};
/// Its key below the one of all stored settings: "Printing\DevModeItems".
const WCHAR* keyOf(SettingsTree tree);

/// The two sections of a ticket or configuration.
inline constexpr WCHAR kPrintingSection[] = u"Printing";
inline constexpr WCHAR kPhysicalSection[] = u"Physical";
/// The tree that a section's feature is stored in; nothing for another section.
std::optional<SettingsTree> treeOf(std::u16string_view section, std::u16string_view feature);

/// The driver's item behind an administrator's feature.
struct DriverItemName {
    std::u16string feature;
    BYTE id = DMPUB_NONE;  // its standard id, when it has one
};
DriverItemName driverItemOf(const OEMCUIPPARAM& block, std::u16string_view feature);

/// Administrators and drivers have several words for whether pages are printed in colour.
bool tellsOfGrayscale(std::u16string_view feature);
/// Whether both tell of that, or both of how large pages come out; or they are the same name.
bool areOneChoice(std::u16string_view feature, std::u16string_view other);
