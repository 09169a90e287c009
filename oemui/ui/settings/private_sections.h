// The sections of the settings block: each knows its defaults and what is taken over from another block.
// Defaults, conversion, merging and the pages' copies all run from one table.
#pragma once

#include "private_devmode.h"

enum class SettingsSection {
    General,  // what the driver is, the start page, the calling application
    Layout,
    Colour,
    Watermark,  // with resizing
    ResolutionLimit,
    PagesOnSheet,  // with posters and two-sided printing
    JobStorage,
    PaperAndMedia,
    TurningSteps,
    Shortcuts,
    Accounting,
    SessionTag,
    Marker,
    ImageShift,
    PageExceptions,
    Folds,
    Count
};

void setSectionDefaults(SettingsSection section, PrivateDevmode& block, const DEVMODEW* publicPart);

/// The section of another block when that is one of this version, else the defaults; nothing without one.
/// Some fields of the layout always come from the public part, whose scale a PostScript driver sets here.
void copySection(SettingsSection section, PrivateDevmode& block, DEVMODEW* publicPart,
                 const PrivateDevmode* from);

/// What a printer is and offers, which no choice changes: for settings that come from another one.
void copyPrinterFacts(PrivateDevmode& block, const PrivateDevmode& from);
/// Sources, paper types and covers, and which of them were used lately. Their numbers mean something to one
/// driver alone, as does which way up the chosen bin takes its sheets.
void copyPaperNumbers(PrivateDevmode& block, const PrivateDevmode& from);

/// A complete block of defaults. What the driver is stays as it stands.
void setAllDefaults(PrivateDevmode& block, const DEVMODEW* publicPart);

/// PrivateDevmode::sessionTag while no exchange of settings owns the block.
inline constexpr ConvertSessionTag kFreeSessionTag = {
    {0x43415049, 0x44575244, 0x54414753, 0x49504143},
    {0x46ab3b1b, 0x3487, 0x45e8, {0x81, 0xd4, 0xdf, 0x38, 0x13, 0x51, 0x3b, 0x4b}},
    {},
    {0xdd9a6900, 0x2685, 0x45f8, {0x89, 0x25, 0xea, 0x39, 0xaa, 0x10, 0x78, 0xc8}}};
