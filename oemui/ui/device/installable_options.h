// Takes what the printer answered about its parts over into the installable options of its device sheet.
#pragma once

struct CZVUiContext;

/// Once for each exchange: only while answers wait.
void ApplyBidiResults(const CZVUiContext& sheet);

/// These features only say which of the device's words mean which option; nobody chooses them.
void VHideInstallableTrayItems(const CZVUiContext& sheet);
