#include "english_texts.h"

#include <algorithm>

// In the order of their numbers, one a line.
// clang-format off
static constexpr EnglishText kTexts[] = {
    {874, u" [none]"},
    {878, u"Draft"},
    {879, u"Confidential"},
    {880, u"SAMPLE"},
    {881, u"Arial"},
    {3333, u"inches"},
    {3334, u"mm"},
    {4977, u"Printed on:"},
    {5936, u"Document Size"},
    {6042, u"Margin"},
};
// clang-format on

static constexpr bool before(const EnglishText& first, const EnglishText& second) {
    return first.number < second.number;
}
static_assert(std::is_sorted(std::begin(kTexts), std::end(kTexts), before));

std::span<const EnglishText> englishTexts() {
    return kTexts;
}

std::u16string_view englishText(int number) {
    const auto* const found =
        std::lower_bound(std::begin(kTexts), std::end(kTexts), EnglishText{number, nullptr}, before);
    return found != std::end(kTexts) && found->number == number ? found->text : std::u16string_view();
}
