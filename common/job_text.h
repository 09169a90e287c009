// Names of stored jobs, as far as the printer can carry them.
#pragma once

#include <windows.h>
#include <string>

/// How a printer takes names, as its description says it: "UTF8", "8bitEncoding", anything else means 7 bits.
enum class JobTextEncoding { SevenBit, EightBit, Utf8 };
JobTextEncoding jobTextEncoding(std::u16string_view name);

/// Puts '~' in the place of every character that the printer can't carry; a text of nothing else becomes
/// empty. Answers whether it replaced any.
bool sanitizeJobText(std::u16string& text, JobTextEncoding encoding);
