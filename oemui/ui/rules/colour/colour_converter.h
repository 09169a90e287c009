// Shows what the adjustments of colours do, one colour at a time. Only for pictures on the screen: the device
// has its own ways.
#pragma once

#include <windows.h>
#include <array>

class ColorConverter {
public:
    /// Each from -50 to 50, where 0 changes nothing. False for others: no colour is changed then.
    bool BSetAdjustments(int saturation, int brightness, int tone, int black, int cyan, int magenta,
                         int yellow);
    void VAdjustColor(BYTE& red, BYTE& green, BYTE& blue) const;

private:
    /// Makes levels higher or lower, but for the lowest and the highest.
    struct Curve {
        int value = 0;
        std::array<BYTE, 256> levels{};
        void bend(int by);
    };
    struct Colour;

    void adjustInks(Colour& colour) const;
    void adjustTone(Colour& colour) const;
    void adjustSaturation(Colour& colour) const;

    bool ready = false;
    Curve saturation, brightness, black, cyan, magenta, yellow;
    int tone = 0;
    double whiteX = 0, whiteZ = 0;
};
