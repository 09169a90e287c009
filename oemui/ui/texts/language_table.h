// What differs by language without being translated: the languages that the texts come in, the sizes of the
// built-in watermarks, and the old texts for "no watermark" that stored settings may hold.
#pragma once

#include <windows.h>
#include <string>

#include "private_devmode.h"

/// For the user's language; 80 for one that isn't listed.
int watermarkFontSize(int watermark);
/// The face in which the built-in watermarks print in the user's language.
std::u16string watermarkFontName(HMODULE texts);

/// Whether the text means "no watermark" in any language.
bool isNoneText(HMODULE library, std::u16string_view text);
/// Gives a watermark that means none the text of the user's language. False for any other.
bool localizeNoneWatermark(HMODULE library, PrivateDevmode& settings);
