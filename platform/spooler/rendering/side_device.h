// Painting on one side of a sheet in the device's pixels: (0, 0) is the corner of what can be printed.
#pragma once

#include "draw/device.h"
#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

class SideDevice : public draw::Device {
public:
    SideDevice() = default;
    SideDevice(const SheetFormat& format, QPaintDevice* canvas) { open(format, canvas); }

    QPaintDevice* canvas() override { return canvas_; }
    QPoint origin() const override { return printable_.topLeft(); }
    QRegion visible() const override { return printable_; }
    int capability(int index) const override { return format_.capability(index); }
    const draw::ColourChange* colours() const override { return colours_ ? &colours_ : nullptr; }
    QImage photo(const QImage& picture) const override { return format_.inks.photos.corrected(picture); }

protected:
    void open(const SheetFormat& format, QPaintDevice* canvas) {
        format_ = format;
        printable_ = format.printable();
        canvas_ = canvas;
        isOpen_ = true;
        // Pictures are changed when they are complete, since colours may still be combined there.
        colours_ = nullptr;
        if (canvas && format.inks.changeColours() && canvas->devType() != QInternal::Image)
            colours_ = [inks = format.inks](QRgb colour) { return inks.printed(colour); };
    }
    void close() {
        canvas_ = nullptr;
        isOpen_ = false;
    }
    bool isOpen() const { return isOpen_; }
    const SheetFormat& sideFormat() const { return format_; }

private:
    SheetFormat format_;
    QRect printable_;
    QPaintDevice* canvas_ = nullptr;  // none while the paper's size depends on what is drawn
    bool isOpen_ = false;
    draw::ColourChange colours_;
};

}  // namespace platform::spooler
