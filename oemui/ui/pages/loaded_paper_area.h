// The lines on a page that tell which paper a wide printer holds.
#pragma once

#include "owned.h"
#include "sheets/setting_rows.h"

class LoadedPaperArea {
public:
    /// Each time the page comes to the front: meanwhile somebody may have changed the rolls.
    void read(const CZVUiContext& sheet);
    /// Without anything to tell the area is gone.
    void show(HWND page);
    /// The media that lie in the printer say so in their list.
    void mark(ListEntries& media) const;

private:
    std::u16string heading, lines, behindMedium;
    std::vector<std::u16string> loaded;
    Owned<HFONT, DeleteObject> bold;
};
