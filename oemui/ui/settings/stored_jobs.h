// Jobs that are kept at the printer: whose they are, and whether the user is told their numbers.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

/// Whether this user still wants the dialog of stored jobs. Nothing without a place for his settings.
std::optional<bool> wantsJobStorageDialog(HANDLE printer);

/// The name under which a job is printed: a Novell network's, else the account's.
std::optional<std::u16string> jobUserName();
