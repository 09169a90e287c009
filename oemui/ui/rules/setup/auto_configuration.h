// Takes the printer's setup from what it answers about its parts.
#pragma once

#include <span>

#include "rules/ui_context.h"

/// Hides the choice to ask the printer each time where nobody can ask it. Whether the driver has that choice.
bool BRunAutoConfiguration(CZVUiContext& sheet);
/// Whether something was set. Takes two seconds on the oldest system, where the printer answers through a
/// job.
bool DeviceIdAutoConfigure(CZVUiContext& sheet);
/// The device's options follow the cartridges in the printer. Answers their state, 0 for an unknown one.
int BConfigureCartridge(CZVUiContext& sheet);

/// What the status text tells of the parts; nothing for a text that is too short.
struct StatusDigits {
    int duplexUnit;  // below 8 without one
    int secondTray;  // 0 without one
};
std::optional<StatusDigits> readStatus(std::string_view statusText);
