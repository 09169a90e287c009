// How constraints explain themselves: a question before options are changed, and a small sign beside a
// control whose options are limited, which tells the reasons when it is clicked.
#pragma once

#include <memory>
#include <vector>

#include "texts/text_library.h"

enum class TipSide { Before, Behind };

/// The sign beside a control. It shows itself while it has something to tell.
class TipIconWindow {
public:
    explicit TipIconWindow(const TextLibrary& texts) : texts(texts) {}
    ~TipIconWindow() { destroy(); }
    TipIconWindow(const TipIconWindow&) = delete;
    TipIconWindow& operator=(const TipIconWindow&) = delete;

    bool create(HWND besides, TipSide side);
    void destroy();
    bool isCreated() const { return window != nullptr; }
    void add(int tip);
    void remove(int tip);

private:
    static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam);
    void press(bool down);
    void paint() const;
    void tell() const;
    void showOrHide() const;

    const TextLibrary& texts;
    HWND window = nullptr;
    HWND dialog = nullptr;
    WNDPROC original = nullptr;
    std::vector<int> tips;  // text numbers
    bool pressed = false;
    enum { None, Mouse, Key } pressedBy = None;
};

class FeatureTip {
public:
    /// The object that the texts are looked up in lives longer.
    explicit FeatureTip(const TextLibrary& source) : texts(source), icon(source) {}

    /// Puts the sign beside a control.
    BOOL attach(HWND control, TipSide side = TipSide::Before) { return icon.create(control, side); }
    void detach() { icon.destroy(); }
    BOOL addTipId(int tip);
    BOOL removeTipId(int tip);

    /// Lines of the next question.
    void addMessageId(int message);
    /// Asks whether to go on, and forgets the lines. IDOK without asking when there is nothing to say.
    int showConstraintBox(HWND owner);

private:
    const TextLibrary& texts;
    TipIconWindow icon;
    std::vector<int> messages;
};
