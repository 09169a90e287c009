// The language of the feature description's macros: what a command says, and what running or scanning macros
// leaves behind for the pages.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "rules/description/xml_node.h"

enum class MacroVerb {
    None,  // also for elements that aren't commands
    Call,
    Disable,
    DisableOption,
    Enable,
    EnableOption,
    Hide,
    HideOption,
    SelectOption,
    Switch,
    OptionName,  // a limit of custom sizes
    ResourceId,  // a message for the page
    MapOption,   // for scans only, as the next
    UnmapOption,
};

struct MacroCommand {
    explicit MacroCommand(const XmlNode& element);
    /// The part before the first full stop, else the whole text.
    std::u16string_view feature() const;
    /// The part behind it.
    std::u16string_view option() const;

    MacroVerb verb;
    std::u16string name;  // the element's
    std::u16string text;
    XmlNode element;
};

/// Thousandths of a millimetre.
struct SizeLimits {
    int minWidth = 0, maxWidth = 0, minLength = 0, maxLength = 0;
};

struct MacroResults {
    std::array<int, 3> messages{};  // numbers of the texts of a message in three parts
    SizeLimits inputBin;
    SizeLimits customSize;
    SizeLimits* customSizeTarget = nullptr;  // of the page that runs the "CustomSize" macros
    std::optional<int> replacedSource;       // by the last macro that chose another one
    int impravaOption = 0;                   // the last one selected by a macro
};

enum class ScanState { Enabled = 0, Hidden = 1, Disabled = 2 };

/// What a scan found. It adds up: clear what you want to read before each scan.
struct MacroScan {
    // What the switches of the scanned macros look at.
    std::u16string mediaType;
    std::u16string mapText;  // also found: "map_option"
    std::u16string unmapText;

    ScanState qualityGroup = ScanState::Enabled;
    std::array<bool, 6> groupHidden{};
    int selectedGroup = 0;
    std::u16string resolution, quickdot, printQuality, screen;
    ScanState turboMode = ScanState::Enabled;
    bool turboModeOff = true;
    ScanState photoPaper = ScanState::Disabled;
    int photoPaperChoice = 0;

    bool recordSelection = false;
    std::u16string selection;  // the last "select_option" while recording
};
