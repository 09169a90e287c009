// A combo box: its field, and the list that drops down from it and holds the entries.
#pragma once

#include <optional>

#include "controls/combo_list.h"
#include "controls/control.h"
#include "controls/list_entries.h"

namespace platform::controls {

class ComboBox final : public Control {
public:
    explicit ComboBox(HWND window);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool ownerDrawn() const { return has(CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    bool editable() const { return (style() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST; }
    LRESULT list(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    int current() const { return static_cast<int>(list(LB_GETCURSEL)); }
    std::u16string entryText(int index) const;

    // Each answers the messages of its subject; null: the message is about something else.
    std::optional<LRESULT> answerList(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerField(UINT message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> answerPerson(UINT message, WPARAM wParam, LPARAM lParam);

    void create(const CREATESTRUCTW& creation);
    void createParts(HINSTANCE module);
    void measureItems();
    int closedHeight() const { return fieldHeight_ + draw::scaled(6); }
    void fitHeight();
    void placeEdit();
    QRect fieldRect() const;
    RECT droppedRect() const;
    void fontChanged() override;

    LRESULT select(int index);
    void showSelection() { showText(entryText(current())); }
    void showText(const std::u16string& text);
    std::u16string editText() const;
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
    int droppedHeight_ = 0;
    int droppedWidth_ = 0;
    bool dropped_ = false;
    int beforeDrop_ = -1;
    std::u16string ownText_;  // of the edit box, before keys went through the open list
    bool silent_ = false;     // the edit box changes by program
    bool hasFocus_ = false;
    TypedSearch search_;
};

}  // namespace platform::controls
