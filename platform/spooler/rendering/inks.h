// What a printer makes of a document's colours.
#pragma once

#include <map>
#include <string>

#include <QRgb>

namespace platform::spooler {

struct Inks {
    enum Tones { Colour, Grey, Sepia } tones = Colour;
    bool savesToner = false;

    bool changeColours() const { return tones != Colour || savesToner; }
    QRgb printed(QRgb colour) const;
};

/// `options` are the driver's features with the options chosen.
Inks inksFor(const std::map<std::string, std::string>& options, bool colourPrinter);

}  // namespace platform::spooler
