// The controls with which a person changes the selected option item, below the tree.
#pragma once

#include <functional>
#include <vector>

#include "sheets/option_items.h"

namespace platform::sheets {

class ValueEditor {
public:
    /// What the person did; the page changes the item.
    struct Actions {
        std::function<void(const ItemValue& value)> changed;
        std::function<void()> typed;      // a number that isn't finished yet
        std::function<void()> pushed;     // an item that is a push button
        std::function<void()> extPushed;  // the push button beside the value
    };
    ValueEditor(HWND page, Actions actions) : page_(page), actions_(std::move(actions)) {}

    /// Shows the controls for an item (or none) within an area of the page, in client coordinates. Those that
    /// still fit stay, with the keyboard and what is being typed.
    void show(OPTITEM* item, const ItemTexts& texts, const RECT& area, bool changeable);
    /// The item changed otherwise: shows its value and marks anew.
    void refresh();
    /// A number counts once it is finished: when the keyboard leaves its box, or the page is about to be
    /// left.
    bool isTyping() const { return typing_; }
    /// Takes what was typed. False when it can't be had, after telling so.
    bool finishTyping();
    /// Messages of the page that concern these controls. True: answered.
    bool command(WORD id, WORD code);
    bool scrolled(HWND control, WORD code, int thumb);
    bool draw(const DRAWITEMSTRUCT& item) const;
    static bool measure(MEASUREITEMSTRUCT& item);
    /// The control that the keyboard should reach first.
    HWND first() const { return value_; }

private:
    std::u16string fingerprint(const RECT& area) const;
    HWND add(LPCWSTR windowClass, const std::u16string& text, DWORD style, int id, const RECT& place);
    void clear();
    void showValue(const RECT& area);
    void showChoice(const RECT& area);
    void showStates(const RECT& area);
    void showNumber(const RECT& area);
    void showText(const RECT& area);
    void showExtension(const RECT& area);
    void drawMark(const DRAWITEMSTRUCT& item) const;
    void choose(int entry);
    void change(const ItemValue& value);
    bool takeNumber();
    bool takeTyped();
    void hearBox(HWND box, WORD code);
    std::u16string textOfControl() const;
    int units(int horizontal) const;
    int lines(int vertical) const;

    const HWND page_;
    const Actions actions_;
    OPTITEM* item_ = nullptr;
    ItemTexts texts_;
    bool changeable_ = true;
    bool filling_ = false;  // what the controls tell now is our own doing
    bool typing_ = false;
    std::vector<HWND> controls_;
    std::vector<int> entries_;  // the options that are shown, by place
    HWND value_ = nullptr;
    std::u16string shown_;  // what the present controls were made for
};

}  // namespace platform::sheets
