/*
 * Registers the window classes of all the kinds of control in one call, and answers programs that
 * ask for the common ones.
 */
#include "controls/register.h"

#include <commctrl.h>

#include "controls/classes.h"

namespace platform::controls {

void registerClasses() {
    registerButtons();
    registerStatics();
    registerEdits();
    registerListBoxes();
    registerComboBoxes();
    registerScrollBars();
    registerTrackbars();
    registerUpDowns();
    registerProgressBars();
    registerTreeViews();
    registerTabControls();
    registerToolTips();
}

}  // namespace platform::controls

// The classes are there from the start.
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* controls) {
    // Only the structure's size is checked; null or another size gives FALSE, and the requested
    // classes play no part.
    return controls && controls->dwSize == sizeof *controls;
}
