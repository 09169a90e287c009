// What the user's account and country decide.
#pragma once

#include <windows.h>
#include <string>

/// The telephone prefix of the user's country; 1 when it can't be read.
int countryCode();
/// Whether papers are measured in millimetres there.
bool isMetricLocale();
/// The user's language and country, "de-DE".
std::u16string localeTag();
/// The account's name with upper-case ASCII letters; empty when it can't be had.
std::u16string currentUserName();
