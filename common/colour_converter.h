// What the adjustments of colours do, one colour at a time: on the screen and on the sheet.
#pragma once

#include <windows.h>
#include <algorithm>
#include <array>
#include <cmath>

class ColorConverter {
public:
    /// Each from -50 to 50, where 0 changes nothing. False for others: no colour is changed then.
    bool BSetAdjustments(int saturation, int brightness, int tone, int black, int cyan, int magenta,
                         int yellow);
    void VAdjustColor(BYTE& red, BYTE& green, BYTE& blue) const;
    bool changesColours() const {
        return ready && (brightness.value || saturation.value || tone || changesInks());
    }

private:
    static constexpr int kMost = 50;

    /// Without the fraction.
    static int level(double value) { return static_cast<int>(std::clamp(value, 0.0, 255.0)); }

    // The white that a screen means, and where the tones of white lie: from the warmest to the coolest, 12.5
    // steps of the slider apart.
    struct White {
        double x, z;
    };
    static constexpr White kScreenWhite = {0.9502, 1.0875};
    static constexpr White kWhites[] = {{0.9763, 0.7199}, {0.9638, 0.8241}, {0.9656, 0.9203},
                                        {0.9523, 1.008},  kScreenWhite,     {0.9496, 1.1598},
                                        {0.9495, 1.2251}, {0.9502, 1.284},  {0.951, 1.3374}};
    static constexpr White kCoolest = {0.9523, 1.3855};

    static White whiteOf(int tone) {
        const double place = 4 - tone / 12.5;
        const auto below = static_cast<std::size_t>(place);
        if (below + 1 == std::size(kWhites)) return kCoolest;
        const double part = place - static_cast<double>(below);
        const auto between = [&](double White::*axis) {
            return kWhites[below].*axis * (1 - part) + kWhites[below + 1].*axis * part;
        };
        return {between(&White::x), between(&White::z)};
    }

    // Lightness as people see it, and back: a cube root, straight near black.
    static constexpr double kOffset = 16.0 / 116;
    static double seen(double light) { return light > 0.008856 ? std::cbrt(light) : 7.787 * light + kOffset; }
    static double lightOf(double seen) {
        return seen > 6.0 / 29 ? seen * seen * seen : (seen - kOffset) * 0.1284191601386927;
    }

    /// Makes levels higher or lower, but for the lowest and the highest.
    struct Curve {
        int value = 0;
        std::array<BYTE, 256> levels{};
        void bend(int by);
    };
    struct Colour;

    bool changesInks() const { return black.value || cyan.value || magenta.value || yellow.value; }
    void adjustInks(Colour& colour) const;
    void adjustTone(Colour& colour) const;
    void adjustSaturation(Colour& colour) const;

    bool ready = false;
    Curve saturation, brightness, black, cyan, magenta, yellow;
    int tone = 0;
    double whiteX = 0, whiteZ = 0;
};

struct ColorConverter::Colour {
    int red, green, blue;
};

inline void ColorConverter::Curve::bend(int by) {
    if (value == by) return;
    value = by;
    const double part = std::abs(by) / double{kMost};
    for (int i = 0; i < 256; ++i) {
        const double distance = (by > 0 ? 255 - i : i) / 255.0, square = distance * distance;
        const double most = std::floor(65536 * (by > 0 ? 1 - square : square) + 0.5) / 256;
        levels[static_cast<std::size_t>(i)] = static_cast<BYTE>(level((1 - part) * i + part * most));
    }
}

inline bool ColorConverter::BSetAdjustments(int newSaturation, int newBrightness, int newTone, int newBlack,
                                            int newCyan, int newMagenta, int newYellow) {
    const auto [least, most] =
        std::minmax({newSaturation, newBrightness, newTone, newBlack, newCyan, newMagenta, newYellow});
    ready = least >= -kMost && most <= kMost;
    if (!ready) return false;
    saturation.bend(newSaturation);
    brightness.bend(newBrightness);
    black.bend(newBlack);
    cyan.bend(newCyan);
    magenta.bend(newMagenta);
    yellow.bend(newYellow);
    tone = newTone;
    const White white = whiteOf(tone);
    whiteX = white.x;
    whiteZ = white.z;
    return true;
}

inline void ColorConverter::VAdjustColor(BYTE& red, BYTE& green, BYTE& blue) const {
    if (!ready) return;
    if (brightness.value)
        for (BYTE* const part : {&red, &green, &blue}) *part = brightness.levels[*part];
    Colour colour{red, green, blue};
    if (changesInks()) adjustInks(colour);
    if (tone) adjustTone(colour);
    if (saturation.value) adjustSaturation(colour);
    red = static_cast<BYTE>(colour.red);
    green = static_cast<BYTE>(colour.green);
    blue = static_cast<BYTE>(colour.blue);
}

/// What all three inks have in common is black.
inline void ColorConverter::adjustInks(Colour& colour) const {
    const auto bent = [](const Curve& curve, int ink) {
        return curve.value ? int{curve.levels[static_cast<std::size_t>(ink)]} : ink;
    };
    const int c = bent(cyan, 255 - colour.red), m = bent(magenta, 255 - colour.green),
              y = bent(yellow, 255 - colour.blue);
    const int common = std::min({c, m, y});
    const int more = bent(black, common) - common;
    colour = {level(255 - c - more), level(255 - m - more), level(255 - y - more)};
}

/// As if seen under another light. What is nearly white stays so.
inline void ColorConverter::adjustTone(Colour& colour) const {
    const double r = colour.red / 255.0, g = colour.green / 255.0, b = colour.blue / 255.0;
    const double x = 0.4306 * r + 0.3415 * g + 0.1784 * b, y = 0.222 * r + 0.7067 * g + 0.0713 * b,
                 z = 0.0202 * r + 0.1295 * g + 0.9394 * b;
    const double root = std::cbrt(y), height = seen(y);
    const double newX = whiteX * lightOf(height + std::cbrt(x / kScreenWhite.x) - root);
    const double newZ = whiteZ * lightOf(height + std::cbrt(z / kScreenWhite.z) - root);
    const double keep = std::max(0.0, (r + g + b - 2.73) / 0.27);
    const auto mixed = [&](double before, double after) {
        return level((before * keep + std::clamp(after, 0.0, 1.0) * (1 - keep)) * 255);
    };
    colour = {mixed(r, 3.0627 * newX - 1.3928 * y - 0.4759 * newZ),
              mixed(g, -0.9689 * newX + 1.8756 * y + 0.0417 * newZ),
              mixed(b, 0.0585 * newX - 0.2286 * y + 1.069 * newZ)};
}

/// Hue and the sum of all three stay.
inline void ColorConverter::adjustSaturation(Colour& colour) const {
    constexpr double kDegrees = 57.3;  // in a radian
    const auto [r, g, b] = colour;
    const int sum = r + g + b;
    const double saturated = sum ? 1 - std::min({r, g, b}) / (sum / 3.0) : 0;
    const int before = static_cast<int>(saturated * 255 + 0.5);
    if (before == 0) return;
    const double after = saturation.levels[static_cast<std::size_t>(before)] / 255.0;

    const double distance = std::sqrt((r - g) * (r - g) + (r - b) * (g - b));
    double hue = std::acos((2 * r - g - b) * 0.5 / distance) * kDegrees;
    if (b > g) hue = 360 - hue;
    // Each third of the circle lies between two of the colours; the third one is the weakest there.
    const int third = hue <= 120 ? 0 : hue <= 240 ? 1 : 2;
    hue -= third * 120;
    const double weakest = (1 - after) / 3;
    const double first = (1 + after * std::cos(hue / kDegrees) / std::cos((60 - hue) / kDegrees)) / 3;
    const double second = 1 - weakest - first;
    const auto part = [&](double share) { return level(share * sum + 0.5); };
    colour = third == 0   ? Colour{part(first), part(second), part(weakest)}
             : third == 1 ? Colour{part(weakest), part(first), part(second)}
                          : Colour{part(second), part(weakest), part(first)};
}
