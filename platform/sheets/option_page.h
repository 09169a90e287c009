// The page that shows a tree of option items and lets a person change them.
#pragma once

#include <compstui.h>

#include <memory>
#include <vector>

#include "sheets/option_items.h"
#include "sheets/value_editor.h"

namespace platform::sheets {

class OptionPage {
public:
    /// Told when the page applies its items; answers whether the sheet's owner takes the result.
    using Applied = std::function<bool(ULONG_PTR result)>;
    /// `pageIndex`: shows only the items meant for this page of several; -1: all.
    OptionPage(const COMPROPSHEETUI& description, int pageIndex, Applied applied);
    OptionPage(const OptionPage&) = delete;
    OptionPage& operator=(const OptionPage&) = delete;

    HPROPSHEETPAGE create(const std::u16string& title);
    /// What an undo goes back to: the items as the sheet was opened or applied last, shown here or not.
    void remember();
    static bool isOne(HPROPSHEETPAGE page);
    /// The items changed without the page's doing: it shows them anew. Other windows are left alone.
    static void refresh(HWND page);

private:
    static INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    INT_PTR answer(UINT message, WPARAM wParam, LPARAM lParam);
    INT_PTR notified(const NMHDR& header);
    const OPTITEM* itemAt(POINT screen) const;
    bool help(const OPTITEM* item);
    LONG_PTR apply();

    std::span<OPTITEM> items() const { return {description_.pOptItem, description_.cOptItem}; }
    OPTITEM* selected() const;
    bool changeable() const { return (description_.Flags & CPSUIF_UPDATE_PERMISSION) != 0; }

    // the tree
    void rememberOpenEntries();
    void build();
    void sync();
    bool belongsHere(const OPTITEM& item) const;
    std::vector<bool> shownHere() const;
    HTREEITEM insert(std::size_t index, HTREEITEM parent);
    void select(std::size_t index);
    void arrange();
    void showEditor();

    // changes
    LONG call(WORD reason, OPTITEM* item, const ItemValue& before = {}, ULONG_PTR* result = nullptr,
              CPSUICALLBACK other = nullptr);
    void change(const ItemValue& value);
    void pushed();
    void extPushed();
    void undo();
    void rememberRules();
    void followOptions();
    bool isChanged() const;
    void showWhetherChanged();

    const COMPROPSHEETUI description_;
    const int pageIndex_;
    const Applied applied_;
    const ItemTexts texts_;
    HWND window_ = nullptr;
    HWND tree_ = nullptr;
    std::unique_ptr<ValueEditor> editor_;
    std::vector<HTREEITEM> nodes_;  // by item; null for those that aren't shown
    std::vector<std::u16string> lines_;
    std::vector<bool> shown_;
    std::vector<bool> closed_;
    std::vector<ItemValue> remembered_;   // since the sheet opened or was applied
    std::vector<std::u16string> chosen_;  // the options that items had then
    std::vector<ItemRules> rules_;        // that held then
    bool changedByButton_ = false;        // what no item shows
    int selected_ = -1;
    bool building_ = false;
};

}  // namespace platform::sheets
