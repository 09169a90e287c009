// Colours as a printer shows them that doesn't print what the document asks for: on the sheet and in pictures
// of it.
#pragma once

#include <windows.h>

/// 0 black .. 255 white
constexpr int lightnessOf(COLORREF colour) {
    return static_cast<int>(30 * GetRValue(colour) + 59 * GetGValue(colour) + 11 * GetBValue(colour) + 50) /
           100;
}

/// Red, green and blue from black to white.
inline constexpr BYTE kSepiaTones[32][3] = {
    {0, 0, 0},       {6, 2, 0},       {20, 7, 0},      {36, 15, 0},     {55, 26, 3},     {74, 39, 10},
    {90, 53, 19},    {104, 67, 29},   {115, 79, 40},   {127, 91, 52},   {139, 103, 64},  {149, 111, 72},
    {158, 116, 78},  {167, 125, 87},  {174, 129, 92},  {182, 135, 101}, {191, 144, 111}, {198, 153, 122},
    {201, 158, 130}, {206, 167, 141}, {209, 174, 149}, {214, 183, 160}, {217, 188, 166}, {221, 194, 174},
    {224, 200, 180}, {228, 205, 187}, {230, 210, 193}, {233, 214, 199}, {237, 220, 207}, {242, 231, 221},
    {249, 244, 240}, {255, 255, 255}};

constexpr COLORREF sepiaTone(COLORREF colour) {
    const auto& tone = kSepiaTones[lightnessOf(colour) / 8];
    return RGB(tone[0], tone[1], tone[2]);
}

/// With less toner everything is half as dark.
constexpr COLORREF withLessToner(COLORREF colour) {
    const auto lighter = [](int part) { return static_cast<BYTE>(128 + part / 2); };
    return RGB(lighter(GetRValue(colour)), lighter(GetGValue(colour)), lighter(GetBValue(colour)));
}
