// What a device context paints on: a window's picture, a bitmap, a printer's page.
#pragma once

#include <wingdi.h>

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include <QImage>
#include <QPaintDevice>
#include <QPoint>
#include <QRegion>
#include <QRgb>

class QPainter;

namespace platform::draw {

using ColourChange = std::function<QRgb(QRgb)>;

class Device {
public:
    virtual ~Device() = default;

    /// Where drawing goes; null while there is nothing to draw on (a printer between pages).
    virtual QPaintDevice* canvas() = 0;
    /// Where the context's (0, 0) lies on the canvas, in canvas pixels.
    virtual QPoint origin() const { return {}; }
    /// What may be painted at all, in canvas pixels; empty: everything.
    virtual QRegion visible() const { return {}; }
    /// The width that a right-to-left layout mirrors in; 0: up to the canvas's right edge.
    virtual int width() const { return 0; }
    virtual int capability(int index) const = 0;  // GetDeviceCaps
    /// What the device makes of colours; null: it shows them as they are.
    virtual const ColourChange* colours() const { return nullptr; }
    /// What it makes of photos, before their colours.
    virtual QImage photo(const QImage& picture) const { return picture; }

    /// The context that paints on the device, once it is open.
    virtual void opened(HDC) {}

    // Printing. The answers are those of the calls named alike.
    virtual int startDocument(const DOCINFOW&) { return -1; }
    virtual int endDocument() { return -1; }
    virtual int abortDocument() { return -1; }
    virtual int startPage() { return -1; }
    /// Whether what is drawn on a page is recorded instead of painted. endPage gets it as a metafile whose
    /// frame is the printable area; it gets nothing otherwise.
    virtual bool recordsPages() const { return false; }
    virtual int endPage(std::vector<BYTE>) { return -1; }
    virtual bool reset(const DEVMODEW&) { return false; }
    /// True: the device keeps the text for itself, and it isn't drawn. The place is in logical units.
    virtual bool takesText(std::u16string_view, POINT, const LOGFONTW&) { return false; }
    virtual int escape(int, std::span<const std::byte>, std::span<std::byte>) { return 0; }
    virtual void cancel() {}
};

/// A context that paints on the device until DeleteDC or ReleaseDC ends it.
HDC createContext(std::shared_ptr<Device> device);
/// Several contexts may be open on one canvas; this ends their pending work so that its pixels can be read.
void finishDrawing(QPaintDevice* canvas);

/// Lets the graphics library paint for a context: (0, 0) is the context's own, its clipping is in force, and
/// its objects and transforms are not.
void paintWith(HDC context, const std::function<void(QPainter&)>& paint);

/// Whether anything can be seen of what was drawn on the page in work, which is being recorded.
bool hasDrawn(HDC context);

/// The spooler's side makes the device behind CreateDCW for a printer; null when there is no such printer.
using PrinterDeviceFactory =
    std::function<std::shared_ptr<Device>(std::u16string_view printer, const DEVMODEW* devmode)>;
void setPrinterDeviceFactory(PrinterDeviceFactory factory);

/// Pictures and fonts need the graphics library started once: whoever draws first does it.
void ensureGraphics();

}  // namespace platform::draw
