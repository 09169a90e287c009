// Switches that an installation sets for a driver in the machine's registry.
#pragma once

#include "options/option_items.h"

/// Whether the value of that name under the driver's key is 1.
bool isDriverSwitchOn(HANDLE printer, const WCHAR* name);
inline constexpr WCHAR kHideNativeSettings[] = u"HideNativeUI";
inline constexpr WCHAR kPostScriptEvents[] = u"EnablePSDocumentEvent";

/// Takes the core's own settings out of the sheet, so that only our pages show them.
void hideNativeItems(ChangeableItems items);
