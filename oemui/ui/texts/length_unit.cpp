/*
 * Converts between millimetres and text in the chosen unit: in inches, 210 mm reads "8.27", and
 * "1,5" is taken as 38.1 mm.
 */
#include "texts/length_unit.h"

#include <cmath>
#include <cstdio>

#include "string_table.h"
#include "text.h"
#include "texts/typed_texts.h"

std::u16string LengthUnit::textOf(double length) const {
    char number[32];
    const double hundredths = std::round(length / millimetres * 100);
    std::snprintf(number, sizeof number, "%.2f", hundredths / 100 + 0.0);  // not "-0.00"
    std::u16string text = widen(number).value_or(u"");
    WCHAR point[4];  // groups of digits would be in the way of whoever changes the number
    const std::size_t place = text.find(u'.');
    // If the locale's decimal sign can't be had, the full stop stays, which lengthIn reads as
    // well.
    if (place != text.npos && GetLocaleInfoW(uiLanguage(), LOCALE_SDECIMAL, point, std::size(point)) > 0)
        text.replace(place, 1, point);
    return text;
}

std::optional<double> LengthUnit::lengthIn(std::u16string text) const {
    const auto number = leadingDecimal(withFullStop(std::move(text)));
    return number ? std::optional(*number * millimetres) : std::nullopt;
}
