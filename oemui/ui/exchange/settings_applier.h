// Applies stored settings to an open tree of options and its DEVMODE. The administrator's and a ticket's go
// the same way.
#pragma once

#include <functional>

#include "exchange/settings_source.h"
#include "frame/option_items.h"
#include "private_devmode.h"

/// Hears of each setting, and whether it could be applied.
using Annotation = std::function<void(const WCHAR* feature, const WCHAR* option, bool applied)>;

class SettingsApplier {
public:
    /// Without a printer, core or settings in the block nothing is applied.
    SettingsApplier(OEMCUIPPARAM& block, int pdl, SettingsSource& source, Annotation annotate = {});

    // For a document's settings: first what only the settings hold, then the driver's options.
    void applyDevmodeItems();
    void applyOptionItems();
    /// For the printer's own.
    void applyPhysical();

private:
    PrivateDevmode* settings() const { return static_cast<PrivateDevmode*>(block.pOEMDM); }
    OptionItems options() const { return OptionItems(&block); }

    OEMCUIPPARAM& block;
    const int pdl;
    SettingsSource& source;
    Annotation annotate;
};

/// Disables the items that the administrator locked; LockedItemHelpIndex says so to the pages.
void lockItems(OEMCUIPPARAM& block);
inline constexpr DWORD LockedItemHelpIndex = 15147;
