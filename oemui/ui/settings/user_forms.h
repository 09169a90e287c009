// Paper sizes that people name. The spooler keeps them for all printers of the computer, so every application
// can offer them.
#pragma once

#include <optional>

#include "printer/printer_facts.h"

/// In any case of letters.
std::optional<SpoolerForm> findForm(HANDLE printer, std::u16string_view name);

/// Whether a form was kept as one that prints to the edges.
bool isBorderlessForm(const WCHAR* name);

/// Adds the form, or changes the one that has the name. The system's own forms stay as they are. Thousandths
/// of a millimetre.
bool saveUserForm(HANDLE printer, const std::u16string& name, SIZEL size, bool borderless);
bool deleteUserForm(HANDLE printer, const std::u16string& name);
