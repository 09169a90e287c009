// What an ink printer's photo settings make of the pictures on a page.
#pragma once

#include <map>
#include <string>

#include <QImage>

namespace platform::spooler {

/// From 0, as the picture is, to 3.
struct PhotoCorrection {
    int contrast = 0;
    int light = 0;  // in dark places
    int sharpness = 0;
    int smoothing = 0;

    bool isNone() const { return !contrast && !light && !sharpness && !smoothing; }
    QImage corrected(const QImage& picture) const;
};

/// `options` are the driver's features with the options chosen.
PhotoCorrection photoCorrectionFor(const std::map<std::string, std::string>& options);

}  // namespace platform::spooler
