// Messages between a combo box and the list that drops down from it.
#pragma once

#include <winuser.h>

namespace platform::controls {

inline constexpr LPCWSTR kComboListClass = u"ComboLBox";  // its creation parameter is the combo box's window
inline constexpr int kComboListId = 1000;
inline constexpr int kComboEditId = 1001;

// Codes of WM_COMMAND that the list sends to its combo box.
inline constexpr WORD kListPicked = 0x2000;     // the person decided for the selected entry
inline constexpr WORD kListDismissed = 0x2001;  // clicked elsewhere

/// How many entries may be seen at once: LB_ messages of our own to the list.
inline constexpr UINT kListFitRows =
    WM_USER + 1;  // wParam: at most so many pixels; answer: height of the window

}  // namespace platform::controls
