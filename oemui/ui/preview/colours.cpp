#include "preview/colours.h"

namespace preview {

COLORREF inked(const PreviewSettings& settings, COLORREF colour) {
    if (settings.tonerSaving != TonerSaving::On) return colour;
    const auto lighter = [](int part) { return static_cast<BYTE>(128 + part / 2); };
    return RGB(lighter(GetRValue(colour)), lighter(GetGValue(colour)), lighter(GetBValue(colour)));
}

COLORREF sepiaTone(COLORREF colour) {
    static constexpr BYTE kTones[32][3] = {
        {0, 0, 0},       {6, 2, 0},       {20, 7, 0},      {36, 15, 0},     {55, 26, 3},     {74, 39, 10},
        {90, 53, 19},    {104, 67, 29},   {115, 79, 40},   {127, 91, 52},   {139, 103, 64},  {149, 111, 72},
        {158, 116, 78},  {167, 125, 87},  {174, 129, 92},  {182, 135, 101}, {191, 144, 111}, {198, 153, 122},
        {201, 158, 130}, {206, 167, 141}, {209, 174, 149}, {214, 183, 160}, {217, 188, 166}, {221, 194, 174},
        {224, 200, 180}, {228, 205, 187}, {230, 210, 193}, {233, 214, 199}, {237, 220, 207}, {242, 231, 221},
        {249, 244, 240}, {255, 255, 255}};
    const int light = (30 * GetRValue(colour) + 59 * GetGValue(colour) + 11 * GetBValue(colour) + 50) / 100;
    const auto& tone = kTones[light / 8];
    return RGB(tone[0], tone[1], tone[2]);
}

Scheme schemeOf(const PreviewSettings& settings) {
    if (settings.grayscale || !settings.colourOutput) return Scheme::Grey;
    return settings.sepia ? Scheme::Sepia : Scheme::Colour;
}

}  // namespace preview
