// A combo box: its field, and the list that drops down from it and holds the entries.
#pragma once

#include <optional>

#include "controls/control.h"
#include "controls/list_entries.h"

namespace platform::controls {

class ComboBox : public Control {
public:
    explicit ComboBox(HWND window);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    bool ownerDrawn() const { return has(CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    bool editable() const { return (style() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST; }
    LRESULT list(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    int current() const { return static_cast<int>(list(LB_GETCURSEL)); }
    std::u16string entryText(int index) const;
    HWND editWindow() const { return edit_; }

    /// Draws an entry that the list or the field shows. The parent does it, unless the control knows how.
    virtual void drawItem(const DRAWITEMSTRUCT& item);
    virtual bool drawsItems() const { return ownerDrawn(); }

private:
    /// What programs ask and tell (CB_...); null: the message is another one.
    std::optional<LRESULT> answerProgram(UINT message, WPARAM wParam, LPARAM lParam);
    void create(const CREATESTRUCTW& creation);
    void createParts(HINSTANCE module);
    void measureItems();
    int closedHeight() const { return fieldHeight_ + 6; }
    void fitHeight();
    void placeEdit();
    QRect fieldRect() const;
    RECT droppedRect() const;
    void fontChanged() override;

    LRESULT select(int index);
    void showSelection();
    void selectByPerson(int index);
    HWND dialogWindow() const;
    void open();
    void close(bool decided);
    bool keyDown(WPARAM key);
    LRESULT fromPart(WORD id, WORD code);
    void editChanged();
    void focusChanged(bool gained);
    LRESULT information(COMBOBOXINFO& answer) const;
    LRESULT text(UINT message, WPARAM wParam, LPARAM lParam);

    void paint(HDC context) override;

    HWND list_ = nullptr;
    HWND edit_ = nullptr;
    int fieldHeight_ = 0;
    bool fixedField_ = false;
    int droppedHeight_ = 0;
    int droppedWidth_ = 0;
    bool dropped_ = false;
    int beforeDrop_ = -1;
    bool silent_ = false;  // the edit box changes by program
    bool hasFocus_ = false;
    TypedSearch search_;
};

}  // namespace platform::controls
