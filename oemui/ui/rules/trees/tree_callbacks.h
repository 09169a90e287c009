// What happens while a person changes the core's trees of options: the printing preferences' and the
// device's. The plug-in object hands them to the core with its context as the user data.
#pragma once

#include <prcomoem.h>

LONG APIENTRY DocTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* core);
LONG APIENTRY DeviceTreeCallback(CPSUICBPARAM* event, OEMCUIPPARAM* core);
