// One call for each kind of control: register.cpp runs them all.
#pragma once

namespace platform::controls {

void registerButtons();
void registerStatics();
void registerEdits();
void registerListBoxes();
void registerComboBoxes();
void registerScrollBars();
void registerTrackbars();
void registerUpDowns();
void registerProgressBars();
void registerTreeViews();
void registerTabControls();
void registerToolTips();

}  // namespace platform::controls
