// Numbers and dates as people type and read them.
#pragma once

#include <windows.h>
#include <string>
#include <string_view>

// All hold for an empty text.
bool isAllDigits(std::u16string_view text);
bool isAlphaNumeric(std::u16string_view text);
/// Digits with at most one full stop.
bool isDecimalNumber(std::u16string_view text);
/// What was typed, with a full stop also where people write a comma.
std::u16string withFullStop(std::u16string text);
/// 0 for what is no digit.
int hexDigitValue(WCHAR digit);

/// Two decimals in the user's number format, without zeros at the end.
std::u16string formatDecimal(double value);
/// The day in the user's short format.
std::u16string formatDate(const SYSTEMTIME& date);
