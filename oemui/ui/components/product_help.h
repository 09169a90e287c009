// The maker's own help program, which a driver's description may offer on some pages.
#pragma once

#include <prcomoem.h>
#include <optional>
#include <string>

/// Pages that can offer it, by the numbers their callers give.
enum HelpPage : int { kPaperQualityHelp = 7, kDocumentHelp = 9 };

/// The command that starts it; nothing when the driver doesn't offer it on that page or it isn't installed.
std::optional<std::u16string> productHelpCommand(const OEMCUIPPARAM* core, int page);
/// Where that command is registered, below the machine's settings.
std::optional<std::u16string> productHelpKey(const OEMCUIPPARAM* core);
bool startProductHelp(const OEMCUIPPARAM* core, int page);
