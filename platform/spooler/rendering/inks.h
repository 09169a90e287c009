// What a printer makes of a document's colours.
#pragma once

#include <map>
#include <string>

#include <QRgb>

#include "common/colour_converter.h"
#include "spooler/rendering/photo_correction.h"

namespace platform::spooler {

struct Inks {
    enum Tones { Colour, Grey, Sepia } tones = Colour;
    bool savesToner = false;
    bool blackText = false;  // the document's
    PhotoCorrection photos;
    ColorConverter adjustments;  // by the person who prints; where there are colours

    bool changeColours() const { return tones != Colour || savesToner || adjustments.changesColours(); }
    QRgb printed(QRgb colour) const;
};

/// `options` are the driver's features with the options chosen.
Inks inksFor(const std::map<std::string, std::string>& options, bool colourPrinter);

}  // namespace platform::spooler
