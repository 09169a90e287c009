// The sheet's picture on a page or in a dialog. Two buttons hold its place: the one that lies as the sheet
// does shows it, and a click on it turns the sheet.
#pragma once

#include "preview/preview_settings.h"
#include "rules/ui_context.h"

class PictureButtons {
public:
    explicit PictureButtons(CZVUiContext& sheet) : sheet(sheet) {}

    static bool isOne(int control);
    void show(HWND dialog, const PreviewSettings& picture);
    /// False for a control that is none of the two.
    bool draw(const DRAWITEMSTRUCT& item) const;

private:
    CZVUiContext& sheet;
    PreviewSettings shown;
};
