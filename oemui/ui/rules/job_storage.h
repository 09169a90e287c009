// Jobs that the printer keeps, under names that its panel shows and behind a PIN.
#pragma once

#include "rules/ui_context.h"
#include "settings/settings_codes.h"

Retention retention(const CZVUiContext& sheet);
void chooseRetention(CZVUiContext& sheet, Retention mode);

// --- the PIN
/// Some printers have no way to ask for one.
bool knowsPin(const CZVUiContext& sheet);
bool canHavePin(const CZVUiContext& sheet);
/// Else a person says whether there is one.
bool mustHavePin(const CZVUiContext& sheet);
/// Whoever chose the mode, and wherever, it has the PIN that it must have, and none that it can't have.
void settlePin(CZVUiContext& sheet);

// --- names
/// The user's name and the job's: what somebody typed, or the usual one.
struct StoredName {
    WCHAR (PrivateDevmode::*text)[257];
    std::int32_t PrivateDevmode::*isOwn;
    std::u16string (*usual)(const CZVUiContext& sheet);
};
extern const StoredName kStoredUser, kStoredJob;

std::u16string storedName(const CZVUiContext& sheet, const StoredName& name);
/// The usual one is nobody's own.
void typeName(CZVUiContext& sheet, const StoredName& name, std::u16string_view text);
void useUsualName(CZVUiContext& sheet, const StoredName& name);
/// When a name is complete. True when letters that the panel can't show were replaced.
bool cleanName(CZVUiContext& sheet, const StoredName& name);
bool takesAllLetters(const CZVUiContext& sheet);
