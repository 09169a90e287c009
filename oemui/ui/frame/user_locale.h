// What the user's account and country decide.
#pragma once

#include <windows.h>
#include <string>

/// Whether papers are measured in millimetres there.
bool isMetricLocale();
/// The account's name with upper-case ASCII letters; empty when it can't be had.
std::u16string currentUserName();
