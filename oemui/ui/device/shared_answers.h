// What the printer told that everybody needs: names that were given there, and the paper on its rolls. It
// lies in the printer's data. Who may not write there keeps what he was told for himself, until all are told
// anew.
#pragma once

#include <optional>
#include <string>

#include "printer_data.h"

/// The newest that this user can know; nothing when there is none.
std::optional<StoredValue> sharedAnswer(HANDLE printer, const std::u16string& name);
/// Nothing: there is none any more.
void shareAnswer(HANDLE printer, const std::u16string& name, const std::optional<StoredValue>& value);
