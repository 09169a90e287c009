/*
 * Shows paper sizes or media types in a modal tree and gives back the place of the option chosen
 * there. Opening the dialog fills the tree and marks the driver's present selection; OK notes the
 * entry in `chosen`, which choosePaperFromTree() hands on only if open() succeeded. In the tree,
 * values are places plus one, so that 0 is left for headings.
 */
#include "dialogs/paper_trees.h"

#include "dialogs/option_dialog.h"
#include "dialogs/tree_contents.h"
#include "resources/option_dialogs.h"
#include "rules/feature_questions.h"
#include "windows/tree_view.h"

namespace {
constexpr SettingRow kTypeRows[] = {
    {.control = IDC_TREE_MEDIATYPE_POPUP, .kind = RowKind::Text, .item = DMPUB_MEDIATYPE},
    kOkButton,
    kCancelButton,
};

// Both units set the same feature, each to its own option keyword.
constexpr SettingRow unit(int button, int text, const WCHAR* option) {
    return {.control = button,
            .text = text,
            .kind = RowKind::Radio,
            .feature = Feature::PaperSizeTreeviewPopup,
            .option = option,
            .help = 15566};
}
constexpr SettingRow kSizeRows[] = {
    {.control = IDC_TREE_PAPERSIZE_POPUP, .kind = RowKind::Text, .item = DMPUB_FORMNAME},
    {.control = IDC_SB_DISPLAYIS, .text = 5078, .kind = RowKind::Text, .help = 15566},
    unit(IDC_RB_METRIC, 5048, u"Metric"),
    unit(IDC_RB_ENGLISH, 5049, u"English"),
    kOkButton,
    kCancelButton,
};

class PaperTree : public OptionDialog {
public:
    using OptionDialog::OptionDialog;
    std::optional<int> chosen;  // place of the option; nothing for a heading

protected:
    virtual HWND tree() const = 0;
    virtual BYTE item() const = 0;
    virtual void fillTree() const = 0;

    void showTree() const {
        // showTree() runs again when the unit changes; without this, each run would add a second
        // set of items.
        SendMessageW(tree(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
        fillTree();
        // Expanding branches can scroll the view, so it goes back to the top before the current
        // paper is chosen.
        SendMessageW(tree(), WM_VSCROLL, SB_TOP, 0);
        // Sel counts from 0 and tree values from 1: the option at Sel 4 is the item with value 5.
        if (const OPTITEM* const papers = sheet.options().findById(item()))
            chooseTreeValue(tree(), papers->Sel + 1);
    }
    void onOpen() override {
        OptionDialog::onOpen();
        showTree();
    }
    bool onAccept() override {
        // A value of 0, as headings have, leaves `chosen` empty, though OK is still accepted.
        // Value 5 gives place 4.
        if (const LPARAM value = chosenTreeValue(tree())) chosen = static_cast<int>(value) - 1;
        return true;
    }
};

class MediaTypeTree : public PaperTree {
public:
    using PaperTree::PaperTree;

protected:
    DialogTemplate dialogTemplate() const override {
        return {IDD_DLG_MEDIATYPE_TREEVIEW_POPUP, IDD_DLG_MEDIATYPE_TREEVIEW_POPUP_RTL};
    }
    int title() const override { return 3152; }
    std::span<const SettingRow> rows() const override { return kTypeRows; }
    HWND tree() const override { return control(IDC_TREE_MEDIATYPE_POPUP); }
    BYTE item() const override { return DMPUB_MEDIATYPE; }
    void fillTree() const override { fillMediaTypeTree(tree(), sheet); }
};

/// Wide printers have few sizes and show them all; others those of a country.
class PaperSizeTree : public PaperTree {
public:
    // Settled once, since the template, the title and the caption must agree on it.
    explicit PaperSizeTree(CZVUiContext& shared)
        : PaperTree(shared), hasUnits(!BIsNklPaperSizeTreeview(shared)) {}

protected:
    DialogTemplate dialogTemplate() const override {
        return hasUnits
                   ? DialogTemplate{IDD_DLG_PAPERSIZE_TREEVIEW_POPUP, IDD_DLG_PAPERSIZE_TREEVIEW_POPUP_RTL}
                   : DialogTemplate{IDD_DLG_NKL_PAPERSIZE_TREEVIEW_POPUP,
                                    IDD_DLG_NKL_PAPERSIZE_TREEVIEW_POPUP_RTL};
    }
    int title() const override { return hasUnits ? 5059 : 5936; }
    std::span<const SettingRow> rows() const override { return kSizeRows; }
    HWND tree() const override { return control(IDC_TREE_PAPERSIZE_POPUP); }
    BYTE item() const override { return DMPUB_FORMNAME; }
    void fillTree() const override { fillPaperSizeTree(tree(), sheet); }
    void onOpen() override {
        PaperTree::onOpen();
        // Without a choice of units, this line repeats the dialog's title, followed by a colon.
        if (!hasUnits) SetWindowTextW(control(IDC_SB_DISPLAYIS), (sheet.text(title()) + u':').c_str());
    }
    // The unit decides which papers fillPaperSizeTree() lists, so the tree is built anew.
    void onChosen(const SettingRow&) override { showTree(); }

private:
    const bool hasUnits;
};
}  // namespace

std::optional<int> choosePaperFromTree(CZVUiContext& sheet, const SettingRow& row, HWND owner) {
    // The temporary dialog lives until the whole expression ends, so `chosen` can still be read
    // after open(). Cancel and a chosen heading both come out as nothing.
    const auto choose = [&](PaperTree&& tree) { return tree.open(owner) ? tree.chosen : std::nullopt; };
    return row.item == DMPUB_FORMNAME ? choose(PaperSizeTree(sheet)) : choose(MediaTypeTree(sheet));
}
