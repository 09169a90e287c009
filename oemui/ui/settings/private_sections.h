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
    Rows,
    Shortcuts,
    Accounting,
    SessionTag,
    Marker,
    PostScript,
    PageExceptions,
    Tail,
    Count
};

void setSectionDefaults(SettingsSection section, PrivateDevmode& block, const DEVMODEW* publicPart);

/// The section of another block when that is one of this version, else the defaults; nothing without one.
/// Some fields of the layout always come from the public part, whose scale a PostScript driver sets here.
void copySection(SettingsSection section, PrivateDevmode& block, DEVMODEW* publicPart,
                 const PrivateDevmode* from);

/// A complete block of defaults. What the driver is stays as it stands.
void setAllDefaults(PrivateDevmode& block, const DEVMODEW* publicPart);
