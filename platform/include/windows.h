// The platform's main header: everything but the property sheets, the spooler and the driver core.
#pragma once

#include <windef.h>
#include <winerror.h>
#include <winnt.h>
#include <winbase.h>
#include <winnls.h>
#include <winreg.h>
#include <winver.h>
#include <wingdi.h>
#include <winuser.h>
