// The user's own paper types in the printer's configuration, where programs find them.
#pragma once

#include "settings/custom_media.h"

/// Makes the user's media known in the printer's configuration, in place of earlier ones. Not while the
/// driver writes there itself.
bool exportCustomMedia(const CustomMediaList& list, HANDLE printer, const WCHAR* printerName);
