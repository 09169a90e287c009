// Small services for windows and their controls.
#pragma once

#include <commctrl.h>
#include <optional>
#include <string>

/// A measure in pixels of a screen with 96 an inch; this is what it is here.
struct ScreenPixels {
    int usual;
    operator int() const;
};

std::u16string windowText(HWND window);
/// Whether its lines begin at the right.
bool beginsAtRight(HWND control);
/// For a number: its sign stands in front in every language.
void readFromLeft(HWND control);
/// Nothing for an entry that has no text or doesn't exist.
std::optional<std::u16string> comboText(HWND combo, int entry);
/// Makes the list wide enough for its widest entry.
void fitComboDropWidth(HWND combo);

/// A text control reports a click to its page as a button does.
void reportClicks(HWND text);
