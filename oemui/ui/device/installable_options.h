// Takes what the printer answered about its parts over into the installable options of its device sheet.
#pragma once

#include <string_view>

struct CZVUiContext;
class OptionItems;

/// Once for each exchange: only while answers wait.
void ApplyBidiResults(CZVUiContext& sheet);

/// Whether a printer that answers tells which option of the feature it has. People decide about all others.
bool isToldByPrinter(const OptionItems& options, std::u16string_view feature);

/// These features only say which of the device's words mean which option; nobody chooses them.
void VHideInstallableTrayItems(CZVUiContext& sheet);
