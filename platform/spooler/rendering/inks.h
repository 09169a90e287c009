// What a printer makes of a document's colours.
#pragma once

#include <map>
#include <string>

#include <QRgb>

#include "common/colour_converter.h"

namespace platform::spooler {

struct Inks {
    enum Tones { Colour, Grey, Sepia } tones = Colour;
    bool savesToner = false;
    ColorConverter adjustments;  // by the person who prints; where there are colours

    bool changeColours() const { return tones != Colour || savesToner || adjustments.changesColours(); }
    QRgb printed(QRgb colour) const;
};

/// `options` are the driver's features with the options chosen.
Inks inksFor(const std::map<std::string, std::string>& options, bool colourPrinter);

}  // namespace platform::spooler
