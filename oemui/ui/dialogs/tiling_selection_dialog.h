// Which tiles of a poster are printed.
#pragma once

#include <memory>
#include <vector>

#include "dialogs/option_dialog.h"
#include "windows/subclassed_control.h"

// The selection itself lives in posterTiles of the sheet's working settings; the dialog holds only
// the side of the grid and the objects that handle its buttons' keys.
class CZVTilingSelectionDlg : public OptionDialog {
public:
    using OptionDialog::OptionDialog;

protected:
    DialogTemplate dialogTemplate() const override;
    int title() const override { return 3325; }
    std::span<const SettingRow> rows() const override;
    std::vector<int> fixedControls() const override;
    void onOpen() override;
    void onButton(int control) override;
    void onShow() override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    int count() const { return perSide * perSide; }
    bool isTile(int control) const;

    // 0 until onOpen() has run, and count() with it.
    int perSide = 0;
    // In the order of the tiles.
    std::vector<std::unique_ptr<SubclassedControl>> tiles;
};
