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
    {1018, u"Custom"},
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
    {5089, u"Unknown"},
    {5092, u"Unloaded"},
    {5452, u"This setting is limited:"},
    {5800, u"This choice doesn't go with other settings:"},
    {5801, u"Do you want to change them?"},
    {5936, u"Document Size"},
    {6042, u"Margin"},
    {9300, u"Printing preferences"},
    {9301, u"Envelopes can't be taken from this tray. The paper source is now Tray 1."},
    {9302, u"The most dots take much longer to print, and show on photo paper only."},
    {9303, u"Do you want to print like this?"},
    {9304, u"With the smallest margins, ink may smear at the end of the page."},
    {9305, u"The custom paper can't be deleted. Perhaps only an administrator may do so."},
    {9306, u"Stapled sheets go to the stapler bin."},
    {9310, u"Photo paper can't be printed with black ink alone. Grayscale will be switched off."},
    {9311, u"Black ink doesn't dry on photo paper. Choose plain paper for grayscale."},
    {9312, u"More passes improve the print quality \"Best\" only."},
    {9313, u"Boards are held at their edges and need margins."},
    {9314, u"Black and white needs no grayscale."},
    {9320, u"Everyday printing"},
    {9321, u"Printing on both sides"},
    {9322, u"Draft"},
    {9323, u"Best quality"},
    {9324, u"Booklet"},
    {9330, u"Photo without white edges"},
    {9331, u"Photo with white edges"},
    {9333, u"Fast and economical"},
    {9340, u"Paper size"},
    {9341, u"Paper type"},
    {9342, u"Print quality"},
    {9350, u"ISO sheets"},
    {9351, u"JIS sheets"},
    {9352, u"Office sheets"},
    {9353, u"Engineering sheets"},
    {9354, u"Paper types"},
    {9355, u"Plain and coated paper"},
    {9356, u"Photo paper"},
    {9357, u"Canvas and fine art"},
    {9358, u"Technical paper"},
    {9359, u"Boards"},
    {9360, u"24 inches"},
    {9361, u"36 inches"},
    {9362, u"42 inches"},
    {9363, u"44 inches"},
    {9364, u"600 dpi"},
    {9365, u"1200 dpi"},
    {9366, u"2400 dpi"},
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
