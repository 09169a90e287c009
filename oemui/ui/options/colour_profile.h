// The colour profile that fits what the user chose: the core hands it to applications and to the system.
#pragma once

#include <string>

#include "options/option_items.h"

/// The file's name, empty when the choice needs none; nothing when the printer has no choice of colour
/// spaces.
std::optional<std::u16string> colourProfile(OptionItems items);

/// Option keywords hold no signs: "_0" stands for a blank, "_1" for a full stop and so on.
std::u16string decodedKeyword(std::u16string_view keyword);
