// Where printed sides go: pages of a PDF, or pictures.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>

#include <QImage>

#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

class Job;

class Sheets {
public:
    /// Takes back what isn't finished.
    virtual ~Sheets() = default;
    /// What the next side is painted on: the device's pixels, counted from the paper's corner.
    virtual QPaintDevice* begin(const SheetFormat& format) = 0;
    /// The side is complete; false when it can't be kept.
    virtual bool end(const Finishing& finishing) = 0;
    /// The side in work, as `repeat` takes it once it is complete; 0 where copies must be painted anew.
    virtual int repeatable() const { return 0; }
    /// Prints a side once more; false when it can't be kept.
    virtual bool repeat(int /*side*/) { return false; }
    virtual bool finish() = 0;
};

/// The job's output: a PDF, or a picture for each side when its name ends in ".png".
std::unique_ptr<Sheets> printedSheets(Job& job);
/// Pictures for the preview in the user's temporary folder; they go with the object.
std::unique_ptr<Sheets> previewSheets(DWORD job);

/// What a side looks like that `paint` draws in the device's pixels.
QImage finishedSide(const SheetFormat& format, int mostDpi, const std::function<void(QPaintDevice*)>& paint);

/// Stands in each picture, so that it can be told from any other file of such a name.
inline constexpr char kPictureMark[] = "printdesk";
/// The first side's picture has the job's own name, the second one gets "-2" behind it, and so on.
std::filesystem::path fileOfSide(const std::filesystem::path& first, int side);

}  // namespace platform::spooler
