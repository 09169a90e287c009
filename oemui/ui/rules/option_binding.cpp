/*
 * Carries choices between the driver's items and the lists and check boxes of a page. A
 * BoundControl finds its item once, when it is made, and its calls do nothing useful to the
 * control without one. Hidden options get no entry, so the numbers of entries and options can
 * differ, and names link the two in both directions. A list has to be filled before its selection
 * can be shown, and store() reads back what the control shows at that moment. BoundControls
 * repeats these steps for the rows of a table and makes a new BoundControl for each row and call.
 */
#include "rules/option_binding.h"

#include "options/feature_tests.h"
#include "text.h"
#include "windows/window_tools.h"

namespace {
constexpr int kCustomPaperText = 1018;

// One of the given flags is enough.
bool hasFlag(const OPTPARAM& option, int flags) {
    return (option.Flags & flags) != 0;
}

void addEntry(HWND combo, const WCHAR* text) {
    SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
}
}  // namespace

// Compares names, not numbers. If option 1 of three is hidden, entry 1 shows the name of option 2,
// and the result is 2. Of options with equal names the first is returned, and an option without
// data ends the search with nothing.
std::optional<int> optionOfEntry(HWND combo, int entry, const OPTITEM& item) {
    const auto text = comboText(combo, entry);
    for (int i = 0; text && i < optionCount(item); ++i) {
        const OPTPARAM* const option = optionAt(item, i);
        if (!option || !option->pData) return {};
        if (nameOf(*option) && nameOf(*option) == *text) return i;
    }
    return {};
}

// The table row is copied but the context is only referred to, so the context must outlive this
// object. A standard id takes precedence over a feature in the same row.
BoundControl::BoundControl(const CZVUiContext& shared, const OptionBinding& row, HWND window)
    : sheet(shared), binding(row), control(window) {
    item = binding.item      ? sheet.options().findById(binding.item)
           : binding.feature ? sheet.options().find(*binding.feature)
                             : nullptr;
    // Without an option type there are no options to read, so such an item counts as missing.
    if (item && !item->pOptType) item = nullptr;
}

void BoundControl::hide() const {
    if (item && binding.item) sheet.options().hideById(binding.item);
    // The feature can be dereferenced here: an item that was found without a standard id was found
    // by its feature.
    if (item && !binding.item) sheet.options().hide(*binding.feature, binding.sheet);
}

// In the simplified interface the user's own paper size is the last entry of the papers.
bool BoundControl::isCustomPaperOffered() const {
    return binding.item == DMPUB_FORMNAME && exists(sheet.options(), Feature::SimplifiedUI) &&
           exists(sheet.options(), Feature::ConsumerCustomPaper);
}

// Fills a list anew, except for the paper sources, which are added after whatever the list holds.
// The page has to empty that list itself before it is filled again.
bool BoundControl::fill(bool availableOnly) const {
    // A check box needs no entries; true lets BoundControls::fill() go on to show its state.
    if (!item || binding.kind != OptionBinding::List) return item != nullptr;
    const auto keyword = keywordOf(*item);
    if (!keyword) return true;

    // A page puts entries of its own before the paper sources.
    if (binding.item != DMPUB_DEFSOURCE) SendMessageW(control, CB_RESETCONTENT, 0, 0);
    const auto keywords = sheet.options().keywords(*keyword, binding.sheet);
    // Some features end with an entry that only leads to a help topic.
    const bool endsWithHelp = !keywords.empty() && keywords.back() == u"HelpIndex";
    // The help entry is taken off the end. Three options with it leave two entries; two options
    // leave one, which is no choice, so the control is hidden below.
    const int count = optionCount(*item) - (endsWithHelp ? 1 : 0);
    if (endsWithHelp && count <= 1) {
        EnableWindow(control, FALSE);
        ShowWindow(control, SW_HIDE);
        return false;
    }
    if (!availableOnly) ShowWindow(control, SW_SHOW);

    // A full list keeps options in conflict, the other one leaves them out along with the hidden
    // ones.
    const int leftOut = availableOnly ? OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON : OPTPF_HIDE;
    for (int i = 0; i < count; ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || hasFlag(*option, leftOut)) continue;
        // Media named by a single space stay out of the full list.
        if (!availableOnly && binding.item == DMPUB_MEDIATYPE && textAt(nameOf(*option)) == u" ") continue;
        addEntry(control, nameOf(*option));
    }
    if (!availableOnly && isCustomPaperOffered()) addEntry(control, sheet.text(kCustomPaperText).c_str());
    return true;
}

// Shows the item's selection without changing the item. If a substitute has to be shown, the item
// keeps its old selection until store() is called.
bool BoundControl::showSelection() const {
    if (!item) return true;
    if (binding.kind == OptionBinding::Check) {
        SendMessageW(control, BM_SETCHECK, item->Sel != 0 ? BST_CHECKED : BST_UNCHECKED, 0);
        return true;
    }
    const OPTPARAM* const current = optionAt(*item, item->Sel);
    // Without a current option that has a name, entry 0 is shown and counts as listed.
    int entry = current && nameOf(*current) ? findComboText(control, nameOf(*current)) : 0;
    // Fixed before the search for a substitute. If option 3 is current but hidden, and option 1 is
    // the first free one with an entry, that entry is shown and the result is still false.
    const bool isListed = entry >= 0;
    // Entries aren't numbered like options: hidden ones have none.
    for (int i = 0; entry < 0 && i < optionCount(*item); ++i) {
        const OPTPARAM* const option = optionAt(*item, i);
        if (!option || !nameOf(*option) || hasFlag(*option, OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON))
            continue;
        // CB_FINDSTRING, used below, accepts an entry that merely begins with the name; -1 makes
        // it search from the top.
        entry = findComboText(control, nameOf(*option));
        // Pages lengthen the names of this feature's options.
        if (entry < 0 && binding.feature == Feature::PrintInGrayScale)
            entry = static_cast<int>(SendMessageW(control, CB_FINDSTRING, static_cast<WPARAM>(-1),
                                                  reinterpret_cast<LPARAM>(nameOf(*option))));
    }
    // If no entry was found, the -1 clears the selection of the list.
    SendMessageW(control, CB_SETCURSEL, static_cast<WPARAM>(entry), 0);
    return isListed;
}

// An entry that the page added itself and that bears no option's name gives nothing, and store()
// then leaves the item alone.
std::optional<int> BoundControl::shown() const {
    if (!item) return {};
    if (binding.kind == OptionBinding::Check)
        return SendMessageW(control, BM_GETCHECK, 0, 0) == BST_CHECKED ? 1 : 0;
    return optionOfEntry(control, static_cast<int>(SendMessageW(control, CB_GETCURSEL, 0, 0)), *item);
}

void BoundControl::store() const {
    const auto option = shown();
    if (option && binding.item) sheet.options().selectById(binding.item, 0, *option);
    if (option && !binding.item) sheet.options().select(*binding.feature, *option, binding.sheet);
}

// --- a page's table

void BoundControls::hideItems() const {
    for (const OptionBinding& row : rows) bound(row).hide();
}

// The selection isn't set for rows where fill() returns false, since these have no item or a
// hidden control.
void BoundControls::fill() const {
    for (const OptionBinding& row : rows)
        if (const BoundControl control = bound(row); control.fill()) control.showSelection();
}

void BoundControls::showSelections() const {
    for (const OptionBinding& row : rows) bound(row).showSelection();
}

void BoundControls::store() const {
    for (const OptionBinding& row : rows) bound(row).store();
}

// Rows without an item keep an empty place, so that changed() compares the same rows with each
// other.
std::vector<std::optional<int>> BoundControls::selections() const {
    std::vector<std::optional<int>> result;
    for (const OptionBinding& row : rows) result.push_back(bound(row).shown());
    return result;
}

int BoundControls::helpIndex(int control) const {
    for (const OptionBinding& row : rows)
        if (row.control == control) return bound(row).helpIndex();
    return -1;
}
