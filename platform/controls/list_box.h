// List boxes, and the lists that drop down from combo boxes. Each subject has a file of its own: the entries,
// the selection, the rows that show them.
#pragma once

#include <optional>

#include "controls/combo_list.h"
#include "controls/list_entries.h"
#include "controls/scrolled_control.h"

namespace platform::controls {

inline constexpr DWORD kOwnerDrawn = LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE;

class ListBox final : public ScrolledControl {
public:
    explicit ListBox(HWND window) : ScrolledControl(window) {}
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // Each answers what programs ask and tell about its subject; null: the message is about something else.
    std::optional<LRESULT> answerEntries(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerSelection(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerRows(UINT message, WPARAM wParam, LPARAM lParam);

    // entries
    int count() const { return static_cast<int>(entries_.size()); }
    bool valid(WPARAM index) const { return index < entries_.size(); }
    bool hasTexts() const { return !has(kOwnerDrawn) || has(LBS_HASSTRINGS); }
    LRESULT insert(int index, LPARAM text);
    LRESULT add(LPARAM text);
    bool belongsBefore(const ListEntry& first, const ListEntry& second) const;
    LRESULT remove(WPARAM index);
    void clear();
    void forget(int index);
    LRESULT copyText(WPARAM index, LPARAM buffer) const;
    LRESULT find(WPARAM after, LPARAM text, Match match) const;

    // selection
    bool several() const { return has(LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    LRESULT selectOnly(int index);
    LRESULT selectRange(int first, int last, bool on);
    LRESULT selectedEntries(WPARAM room, int* result) const;
    void pick(int index, bool extending, bool adding);
    bool keyDown(WPARAM key);
    void typed(char16_t character);

    // rows
    int ownRowHeight() const;
    int askHeight(int index) const;
    int rowHeight(int index) const;
    bool framed() const override { return combo_ || ScrolledControl::framed(); }
    bool barShown() const override {
        return (combo_ || (frame_ & WS_VSCROLL)) && (bar_.needed() || has(LBS_DISABLENOSCROLL));
    }
    bool takesMouse() const override { return !combo_; }
    QRect rowRect(int index) const;
    int rowAt(QPoint place, bool* outside = nullptr) const;
    int pageRows() const;
    void contentChanged();
    void showWholeRows();
    void show(int index);
    LRESULT fitRows(int pixels);
    void paint(HDC context) override;
    void paintRow(HDC context, int index, const QColor& colour);
    void askOwner(HDC context, int index);
    int pixelsOf(int units) const;
    void fontChanged() override {
        contentChanged();
        showWholeRows();
    }

    // the outside
    HWND owner() const { return combo_ ? combo_ : GetParent(window); }
    UINT ownerId() const { return static_cast<UINT>(GetDlgCtrlID(combo_ ? combo_ : window)); }
    UINT kindForOwner() const { return combo_ ? ODT_COMBOBOX : ODT_LISTBOX; }
    void tell(WORD code) const;
    void create(const CREATESTRUCTW& creation);
    void press(QPoint at, WPARAM keys);
    void move(QPoint at, WPARAM keys);
    void release(QPoint at);

    HWND combo_ = nullptr;
    std::vector<ListEntry> entries_;
    int current_ = -1;  // the selected entry, or the one with the caret where several may be selected
    int anchor_ = -1;
    int height_ = 0;       // of a row; 0: as the font has it
    int givenHeight_ = 0;  // before it was cut down to whole rows
    TypedSearch search_;
    std::vector<int> tabStops_;  // dialog units
};

}  // namespace platform::controls
