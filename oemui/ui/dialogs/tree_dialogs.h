// The dialogs behind the buttons of the option tree, as its rules open them.
#pragma once

#include "dialogs/tiling_selection_dialog.h"
#include "dialogs/tree_view_slider_dialog.h"

class TreeDialogs final : public OptionDialogs {
public:
    explicit TreeDialogs(CZVUiContext& shared) : sheet(shared) {}

    bool chooseTiles(HWND owner) override { return CZVTilingSelectionDlg(sheet).open(owner); }
    bool adjust(HWND owner, Feature feature) override {
        return CZVTreeViewSliderDlg(sheet, feature).open(owner);
    }

private:
    CZVUiContext& sheet;
};
