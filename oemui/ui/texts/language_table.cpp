/*
 * Supplies what depends on language for watermarks: font size, font name and the text for having
 * none. Sizes and fonts follow the primary language of the user, so all variants of a language are
 * treated alike. The none texts work the other way: a stored text from any row is recognised,
 * whoever the user is, and replaced by the one from the given library.
 */
#include "texts/language_table.h"

#include <algorithm>

#include "english_texts.h"
#include "string_table.h"
#include "text.h"

namespace {
constexpr int kNoneText = 874;
constexpr int kFaceText = 881;

struct LanguageRow {
    LANGID language;
    std::uint8_t watermarkSizes[3];  // points: "Confidential", "Draft", "SAMPLE"
    const WCHAR* noneText;
};

// The none texts of some languages were stored by an old fault in the wrong character set; they must be known
// again as they are.
constexpr LanguageRow kLanguages[] = {
    {languageOf(9, 1), {90, 220, 140}, kNoWatermark},    {languageOf(1, 1), {80, 100, 80}, u"[ÈáÇ]"},
    {languageOf(5, 1), {120, 130, 140}, u" [žádný]"},    {languageOf(4, 2), {72, 72, 72}, u" [ÎÞ]"},
    {languageOf(4, 1), {72, 72, 72}, u" [µL]"},          {languageOf(6, 1), {100, 150, 150}, u" [ingen]"},
    {languageOf(7, 7), {90, 140, 110}, u" [kein]"},      {languageOf(10, 3), {90, 120, 110}, u" [ninguna]"},
    {languageOf(12, 1), {90, 120, 110}, u" [aucun]"},    {languageOf(13, 1), {80, 100, 80}, u" [ììà]"},
    {languageOf(16, 1), {100, 170, 110}, u" [nessuno]"}, {languageOf(17, 1), {72, 72, 72}, u" [‚È‚µ]"},
    {languageOf(18, 1), {72, 72, 72}, u" [¾øÀ½]"},       {languageOf(14, 1), {110, 120, 150}, u" [nincs]"},
    {languageOf(19, 1), {80, 230, 80}, u" [geen]"},      {languageOf(20, 1), {80, 180, 100}, u" [ingen]"},
    {languageOf(21, 1), {140, 180, 120}, u" [brak]"},    {languageOf(22, 1), {90, 100, 100}, u" [nenhum]"},
    {languageOf(25, 1), {50, 50, 100}, u" [íåò]"},       {languageOf(11, 1), {50, 180, 150}, u" [ei mitään]"},
    {languageOf(29, 1), {80, 100, 110}, u" [ingen]"},    {languageOf(30, 1), {110, 220, 130}, u" [äÁèÁÕ]"},
    {languageOf(31, 1), {210, 150, 140}, u" [yok]"},     {languageOf(8, 1), {90, 140, 140}, u" [êáìßá]"},
    {languageOf(27, 1), {120, 130, 130}, u" [žiadny]"},
};
}  // namespace

int watermarkFontSize(int watermark) {
    constexpr int kUsualSize = 80;
    if (watermark < 0 || watermark > 2) return kUsualSize;
    const WORD primary = primaryLanguage(GetUserDefaultLangID());
    // The first row of the primary language wins. A German user gets 140 for watermark 1; a
    // language without a row gets 80.
    for (const LanguageRow& row : kLanguages)
        if (primaryLanguage(row.language) == primary) return row.watermarkSizes[watermark];
    return kUsualSize;
}

std::u16string watermarkFontName(HMODULE texts) {
    const WORD primary = primaryLanguage(GetUserDefaultLangID());
    if (primary == 17) return u"MS UI Gothic";             // Japanese
    if (primary == 4 || primary == 18 || primary == 30) {  // Chinese, Korean, Thai
        // Windows Vista added a four-byte field at the end, making 504 bytes. Older systems refuse
        // that size, while newer ones still take 500, and the message font lies before the field.
        constexpr UINT kSizeWithoutLastField = 500;
        NONCLIENTMETRICSW metrics{};
        metrics.cbSize = kSizeWithoutLastField;
        if (SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, kSizeWithoutLastField, &metrics, 0))
            return std::u16string(textIn(metrics.lfMessageFont.lfFaceName));
    }
    // Also reached when the system doesn't give its metrics.
    return uiText(texts, kFaceText);
}

bool isNoneText(HMODULE library, std::u16string_view text) {
    return isTextInAnyLanguage(library, kNoneText, text);
}

bool localizeNoneWatermark(HMODULE library, PrivateDevmode& settings) {
    const auto stored = textIn(settings.watermark.text);
    // The whole text must match, with brackets and any leading space, so a watermark that people
    // typed themselves is left alone.
    if (std::none_of(std::begin(kLanguages), std::end(kLanguages),
                     [&](const LanguageRow& row) { return stored == row.noneText; }))
        return false;
    const std::u16string ours = uiText(library, kNoneText);
    copyText(settings.watermark.text, ours);
    copyText(settings.watermark.name, ours);
    // True says that the text was recognised, even if it already was in this language.
    return true;
}
