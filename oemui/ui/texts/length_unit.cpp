#include "texts/length_unit.h"

#include <cmath>
#include <cstdio>

#include "text.h"
#include "texts/typed_texts.h"

std::u16string LengthUnit::textOf(double length) const {
    char number[32];
    const double hundredths = std::round(length / millimetres * 100);
    std::snprintf(number, sizeof number, "%.2f", hundredths / 100 + 0.0);  // not "-0.00"
    return widen(number).value_or(u"");
}

std::optional<double> LengthUnit::lengthIn(std::u16string text) const {
    const auto number = leadingDecimal(withFullStop(std::move(text)));
    return number ? std::optional(*number * millimetres) : std::nullopt;
}
