// A list box some of whose entries can't be chosen: they are grey, and keyboard and mouse pass over them. The
// dialog hands on what is to be drawn.
#pragma once

#include <string>

#include "owned.h"
#include "windows/subclassed_control.h"
#include "windows/window_tools.h"

class OwnerDrawListBox final : public SubclassedControl {
public:
    /// Drawn on entries that can't be chosen.
    void setIcon(HMODULE module, int number) { icon = Icon(LoadIconW(module, MAKEINTRESOURCEW(number))); }

    /// Drawn on marked entries, where they have "»" without it. Its picture is the upper half.
    void setMark(HMODULE module, int number);

    /// Both are kept in the entry's data, whose other bits are free. A new entry has none and can't be
    /// chosen. False without that entry.
    bool setEnabled(int entry, bool enabled) { return setFlag(entry, kEnabled, enabled); }
    bool setMarker(int entry, bool marked) { return setFlag(entry, kMarked, marked); }
    bool isEnabled(int entry) const { return dataOf(entry) & kEnabled; }

    void draw(const DRAWITEMSTRUCT& entry) const;

private:
    static constexpr LRESULT kEnabled = 1, kMarked = 2;
    static constexpr ScreenPixels kMarkHeight{16};

    std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    /// Whether the key is done with.
    bool step(int direction);
    bool search(WCHAR typed);
    void choose(int entry);
    bool isOverDisabled(LPARAM place) const;

    int count() const { return static_cast<int>(send(LB_GETCOUNT)); }
    LRESULT dataOf(int entry) const;
    bool setFlag(int entry, LRESULT flag, bool set);
    std::u16string textOf(int entry) const;

    Icon icon, mark;
};
