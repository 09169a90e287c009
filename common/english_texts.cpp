#include "english_texts.h"

#include <algorithm>

// In the order of their numbers, one a line.
// clang-format off
static constexpr EnglishText kTexts[] = {
    {849, u"&OK"},
    {850, u"&Cancel"},
    {874, u" [none]"},
    {878, u"Draft"},
    {879, u"Confidential"},
    {880, u"SAMPLE"},
    {881, u"Arial"},
    {3063, u"In the future, do not show this information."},
    {3084, u"1."},
    {3085, u"2."},
    {3086, u"3."},
    {3140, u"Insert the stack into the IN tray with the top of the pages toward the device, as shown."},
    {3144, u"Print on Both Sides Instructions"},
    {3314, u"The odd-numbered pages of your document are printing.  Remove the printed pages from the OUT tray when printing is complete.  Follow the instructions below to print the second side of your pages."},
    {3333, u"inches"},
    {3334, u"mm"},
    {4977, u"Printed on:"},
    {5022, u"After the even-numbered pages have printed, a message will appear on the printer's display instructing you where to load the paper.  Follow the instructions below to print the odd-numbered pages (second sides)."},
    {5936, u"Document Size"},
    {6042, u"Margin"},
    {30001, u"Job Storage Identification"},
    {30002, u"This print Job will be stored at:"},
    {30003, u"User Name:"},
    {30004, u"Job Name:"},
    {30005, u"&Help"},
    {30006, u"C&ontinue"},
    {30007, u"Without changing the orientation, remove the  paper stack from the Output Bin.  Do not discard blank sheets."},
    {30008, u"Maintaining the same orientation, insert the paper stack into Tray 1"},
    {30009, u"If printing does not automatically continue, press the Go or Check button."},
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
