// Takes the printer's setup from what it answers about its parts.
#pragma once

#include <span>

#include "rules/ui_context.h"

bool BRunAutoConfiguration(CZVUiContext& sheet);
/// Whether something was set. Takes two seconds on the oldest system, where the printer answers through a
/// job.
bool DeviceIdAutoConfigure(CZVUiContext& sheet);
int BConfigureCartridge(CZVUiContext& sheet);  // answers the state of the cartridges

/// What the status text tells of the parts; nothing for a text that is too short.
struct StatusDigits {
    int duplexUnit;  // below 8 without one
    int secondTray;  // 0 without one
};
std::optional<StatusDigits> readStatus(std::string_view statusText);
