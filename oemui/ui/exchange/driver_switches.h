// Switches that an installation sets for a driver in the machine's registry.
#pragma once

#include <windows.h>

/// Whether the value of that name under the driver's key is 1.
bool isDriverSwitchOn(HANDLE printer, const WCHAR* name);
inline constexpr WCHAR kHideNativeSettings[] = u"HideNativeUI";
inline constexpr WCHAR kPostScriptEvents[] = u"EnablePSDocumentEvent";
