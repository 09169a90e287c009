// The lines on a page that tell which paper a wide printer holds. The media that lie there say so in their
// list as well.
#pragma once

#include "device/loaded_paper.h"
#include "owned.h"
#include "sheets/settings_group.h"

class LoadedPaperArea final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    /// Each time: meanwhile somebody may have changed the rolls.
    void onActivate() override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    /// Without anything to tell the area is gone.
    void onShow() override;

private:
    std::u16string heading, lines, behindMedium;
    LoadedMedia loaded;
    Owned<HFONT, DeleteObject> bold;
};
