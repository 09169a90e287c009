// Lengths as people read and type them, in millimetres or inches.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

class LengthUnit {
public:
    explicit constexpr LengthUnit(bool inches) : millimetres(inches ? 25.4 : 1) {}

    /// Two decimals, as the user writes them.
    std::u16string textOf(double millimetres) const;
    /// What the text begins with, in millimetres, with a comma or a full stop; nothing without a number.
    std::optional<double> lengthIn(std::u16string text) const;

private:
    double millimetres;
};
