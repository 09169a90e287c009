// One setting on a page or in a dialog. A table of these describes all of them; the frame fills, shows,
// hides, disables and stores them, finds their help and tells whether they changed (settings_dialog.h).
#pragma once

#include <compstui.h>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "options/feature.h"
#include "private_devmode.h"

struct CZVUiContext;

enum class RowKind {
    List,      // a drop-down list
    OpenList,  // a list box; its entries may carry marks, and a double click is a button's
    Check,     // a check box
    Radio,     // one of several buttons: it stands for one value
    Slider,    // a track bar
    Number,    // a field to type in, with a spin button or scroll bar beside it
    Words,     // a field to type in, such as a name
    Button,    // does something, see SettingsDialog::onButton
    Text,      // words, or a picture
    Group,     // the frame around others; goes when all of them are gone
};

/// By number, as translated; with English of its own where the table's isn't the one wanted here.
struct RowText {
    constexpr RowText() = default;
    constexpr RowText(int textNumber, const WCHAR* ownEnglish = nullptr)
        : number(textNumber), english(ownEnglish) {}
    /// The driver's own name for the feature.
    static constexpr RowText ofFeature() { return RowText(kNameOfFeature); }
    /// And for the option that a box or radio button stands for.
    static constexpr RowText ofOption() { return RowText(kNameOfOption); }

    static constexpr int kNone = 0, kNameOfFeature = -2, kNameOfOption = -3;
    int number = kNone;  // -1: the English for every language
    const WCHAR* english = nullptr;
};

/// A field of the settings block.
class SettingField {
public:
    constexpr SettingField() = default;
    constexpr SettingField(std::int32_t PrivateDevmode::*field) : wide(field) {}
    constexpr SettingField(std::int16_t PrivateDevmode::*field) : narrow(field) {}
    /// One that lies deeper, as in a watermark or an array.
    constexpr SettingField(std::int32_t& (*access)(PrivateDevmode& settings)) : inner(access) {}

    constexpr explicit operator bool() const { return wide || narrow || inner; }
    int read(const PrivateDevmode& settings) const {
        return wide     ? settings.*wide
               : narrow ? settings.*narrow
                        : inner(const_cast<PrivateDevmode&>(settings));
    }
    void write(PrivateDevmode& settings, int value) const {
        if (wide) settings.*wide = value;
        if (narrow) settings.*narrow = static_cast<std::int16_t>(value);
        if (inner) inner(settings) = value;
    }

private:
    std::int32_t PrivateDevmode::*wide = nullptr;
    std::int16_t PrivateDevmode::*narrow = nullptr;
    std::int32_t& (*inner)(PrivateDevmode& settings) = nullptr;
};

/// An entry of a list that the driver has no options for.
struct ListChoice {
    int value;
    RowText text;
};

/// A topic of the help file. By default that of the driver's item, or none.
struct RowHelp {
    constexpr RowHelp() = default;
    constexpr RowHelp(int always) : topic(always), ofItem(false) {}
    static constexpr RowHelp ofItemElse(int otherwise) {
        RowHelp help(otherwise);
        help.ofItem = true;
        return help;
    }
    /// Of another item than the row shows.
    static constexpr RowHelp of(Feature feature) {
        RowHelp help;
        help.other = feature;
        return help;
    }
    int topic = -1;
    bool ofItem = true;
    std::optional<Feature> other{};
};

using SheetQuestion = bool (*)(const CZVUiContext& sheet);

/// What people type in a field for words. It counts once the field is left.
struct TypedWords {
    std::u16string (*read)(const CZVUiContext& sheet) = nullptr;
    void (*write)(CZVUiContext& sheet, const std::u16string& words) = nullptr;
    bool (*takes)(WCHAR letter) = nullptr;  // others don't get into the field; by default all do
    int longest = 0;                        // in letters
    bool isNumber = false;                  // also where the dialog itself reads it
};

/// All macros that the description lists for the feature.
inline constexpr WCHAR kMacrosOfFeature[] = u"*";

struct SettingRow {
    int control = 0;
    int label = 0;   // comes, goes and is disabled with the control
    RowText text{};  // of the label where there is one, else of the control
    RowText (*textFor)(const CZVUiContext& sheet) = nullptr;  // the same where it depends on the sheet
    RowKind kind = RowKind::List;

    // --- what it shows: the driver's item, by standard id or feature, or a field of the settings, or both,
    // which then say the same
    BYTE item = DMPUB_NONE;
    std::optional<Feature> feature{};
    std::u16string_view keyword{};  // of a feature that only a description names; for tables made at run time
    SettingField field{};
    /// Further items that are the same setting to a person, such as colour and grayscale.
    std::span<const Feature> alsoShows{};
    /// For what no single option or field holds: which value the sheet has now, and what a choice does. Item
    /// and field, if any, then only tell whether it changed, what is locked, and what the tree leaves out; a
    /// printer may lack the item.
    std::optional<int> (*read)(const CZVUiContext& sheet) = nullptr;
    void (*choose)(CZVUiContext& sheet, int value) = nullptr;
    TypedWords words{};
    std::span<const ListChoice> choices{};  // of a list that doesn't show the item's options
    std::span<const Feature> inDialog{};    // what the dialog behind a button shows
    /// That a checked box or radio button stands for: an option's place, or what the field holds.
    int value = 1;
    const WCHAR* option = nullptr;  // the same by the option's keyword
    int minimum = 0, maximum = 0;   // of numbers and sliders over a field
    /// The same where it depends on the printer.
    std::pair<int, int> (*range)(const CZVUiContext& sheet) = nullptr;
    int partner = 0;                // the spin button or scroll bar of a number
    std::optional<int> ifEmpty{};   // what a number means without any digit
    std::optional<int> ifBeyond{};  // and one above the maximum, which else counts
    bool zeroIsEmpty = false;
    int mark = 0;  // the icon of an open list's marked entries; else they have "»"

    /// A list without what can't be had now, such as a tray for other paper, or a box that can't be checked
    /// then. Else it is there with a sign.
    /// What such lists of one page exclude in each other stays, so that each can make the others give way;
    /// one that is locked can't.
    bool onlyPossible = false;
    /// Nor does what gives way to a choice in it rule anything out.
    std::span<const Feature> givingWay{};
    /// Choosing what is chosen already is a choice, too.
    bool takesAgain = false;
    /// A choice of all settings at once. They stay together as they were kept.
    bool choosesAll = false;

    // --- when
    std::optional<Feature> needs{};  // the printer has it
    /// Beside that: the setting has its place on this printer's page. Else the tree shows it.
    SheetQuestion isShown = nullptr;
    /// There is something to choose now. Else nobody sees it, neither here nor in the tree.
    SheetQuestion applies = nullptr;
    SheetQuestion isEnabled = nullptr;   // else it stands there, but can't be changed
    const WCHAR* lock = nullptr;         // the administrator's name for it
    SheetQuestion hasChanged = nullptr;  // where what it shows isn't the setting itself

    // --- what belongs to it
    RowHelp help{};
    RowHelp (*helpFor)(const CZVUiContext& sheet) = nullptr;  // the same where it depends on the printer
    int partnerHelp = 0;                                      // where the partner has a topic of its own
    /// Of the feature description, runs after a choice; kMacrosOfFeature for the feature's own.
    const WCHAR* macro = nullptr;
};

/// Of a dialog of its own.
inline constexpr SettingRow kOkButton{.control = IDOK, .text = 849, .kind = RowKind::Button};
inline constexpr SettingRow kCancelButton{.control = IDCANCEL, .text = 850, .kind = RowKind::Button};

/// The driver's item that the row shows; null when the printer has none, or the row is over a field alone.
const OPTITEM* itemOf(const CZVUiContext& sheet, const SettingRow& row);
