#include "controls/register.h"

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
