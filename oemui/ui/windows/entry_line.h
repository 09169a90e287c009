// A line of a list that its page draws: in a mirrored dialog it begins at the right.
#pragma once

#include <windows.h>
#include <string>

struct EntryLine {
    std::u16string text;
    int room = 0;           // pixels that are left for a sign, where the line begins
    std::u16string sign{};  // that goes there, unless an icon does
    bool isPossible = true;
};
void drawEntryLine(const DRAWITEMSTRUCT& entry, const EntryLine& line);
void drawEntryIcon(const DRAWITEMSTRUCT& entry, HICON icon, int size);
/// A picture in the height of the line, where it begins.
void drawEntryBitmap(const DRAWITEMSTRUCT& entry, HMODULE module, int bitmap, int width);
/// By which such lists measure: a quarter of the dialogs' mean character.
int entryUnit();
/// What the lines of an open list leave for the sign of a conflict, where they begin.
int roomForSign();
