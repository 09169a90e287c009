// The published calls that open, close and set up contexts.
#include <winuser.h>

#include "draw/context.h"
#include "draw/screen.h"

namespace platform::draw {
namespace {

/// The screen as a whole: it can be asked, not drawn on.
class Screen : public Device {
public:
    // Without a canvas every Drawing on it is false, so painting calls have no effect.
    QPaintDevice* canvas() override { return nullptr; }
    int capability(int index) const override { return screenCapability(index); }
};

struct Printers {
    std::mutex lock;
    PrinterDeviceFactory make;
};

// Made at the first call, so the factory may be set while other static objects are still being
// built.
Printers& printers() {
    static Printers all;
    return all;
}

std::shared_ptr<Bitmap> freshBitmap() {
    auto bitmap = std::make_shared<Bitmap>(1, 1, 1);
    bitmap->stock = true;  // the system's: it comes and goes with its context
    return bitmap;
}

}  // namespace

void setPrinterDeviceFactory(PrinterDeviceFactory factory) {
    std::lock_guard guard(printers().lock);
    printers().make = std::move(factory);
}

// A null device gives a null handle; CreateDCW relies on this when there is no such printer.
HDC createContext(std::shared_ptr<Device> device) {
    ensureGraphics();
    return device ? open(std::make_shared<Context>(std::move(device))) : nullptr;
}

void paintWith(HDC context, const std::function<void(QPainter&)>& paint) {
    const auto dc = contextOf(context);
    if (!dc) return;
    Drawing drawing(*dc);
    if (!drawing) return;
    QPainter& painter = drawing.painter();
    // Other contexts may share this painter, so the shift and whatever paint changes are undone
    // afterwards.
    painter.save();
    painter.translate(drawing.origin());
    painter.setBrushOrigin(0, 0);  // the shift above moves colour gradients already
    paint(painter);
    painter.restore();
}

}  // namespace platform::draw

using namespace platform::draw;

HDC CreateDCW(LPCWSTR driver, LPCWSTR device, LPCWSTR, const DEVMODEW* devmode) {
    // The screen goes by its driver's name, a printer by its own.
    const std::u16string_view name = device ? device : u"";
    if (name.empty() || name == u"DISPLAY" || (driver && std::u16string_view(driver) == u"DISPLAY"))
        return driver || device ? createContext(std::make_shared<Screen>()) : nullptr;
    PrinterDeviceFactory make;
    {
        std::lock_guard guard(printers().lock);
        // Copied under the lock and called outside it, so a factory may itself call
        // setPrinterDeviceFactory without blocking.
        make = printers().make;
    }
    ensureGraphics();
    const auto printer = make ? make(name, devmode) : nullptr;
    const HDC context = createContext(printer);
    // A context exists only if there was a printer, so this test covers the pointer too.
    if (context) printer->opened(context);
    return context;
}

HDC CreateCompatibleDC(HDC context) {
    ensureGraphics();
    const auto reference = contextOf(context);
    // Null asks for a context like the screen; a handle that is unknown or cancelled is an error.
    if (context && !reference) return nullptr;
    auto made = std::make_shared<Context>(reference ? reference->device : std::make_shared<Screen>());
    // The constructor turns smoothing on for a printer, but bitmaps keep exact pixels.
    made->smooth = false;
    auto bitmap = freshBitmap();
    made->firstBitmap = openObject<HBITMAP>(bitmap);
    made->selectBitmap(std::move(bitmap));
    // No transformChanged() is needed: selectBitmap has just called it and nothing has asked for
    // the transform since.
    if (reference) made->state.layout = reference->state.layout;
    return open(std::move(made));
}

BOOL DeleteDC(HDC context) {
    // Holding the context here delays its destructor, which removes its first bitmap's handle,
    // until removeObject has returned.
    const auto dc = platform::objectOf<Context>(context);
    if (!dc) return FALSE;
    platform::removeObject(reinterpret_cast<std::uintptr_t>(context));
    return TRUE;
}

BOOL CancelDC(HDC context) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->cancelled = true;
    dc->device->cancel();
    return TRUE;
}

int SaveDC(HDC context) {
    const auto dc = contextOf(context);
    if (!dc) return 0;
    dc->record(Emr::SaveContext, {});
    dc->saved.push_back(dc->state);
    // The new depth is also the number by which RestoreDC finds this state, counted from 1.
    return static_cast<int>(dc->saved.size());
}

BOOL RestoreDC(HDC context, int saved) {
    const auto dc = contextOf(context);
    const int depth = dc ? static_cast<int>(dc->saved.size()) : 0;
    // With three saved states, -1 means 3 and -3 means 1; 0 and -4 fall outside and are refused.
    const int wanted = saved < 0 ? depth + 1 + saved : saved;  // negative: counted back from the last one
    if (wanted < 1 || wanted > depth) return FALSE;
    // Recorded as counted from the last one: going back to 2 of 3 writes -2.
    dc->record(Emr::RestoreContext, {wanted - depth - 1});
    State state = std::move(dc->saved[static_cast<std::size_t>(wanted - 1)]);
    // The restored state and all saved after it are gone.
    dc->saved.resize(static_cast<std::size_t>(wanted - 1));
    // This must come before the state is replaced, because selectBitmap finds the outgoing bitmap
    // in it and clears its selectedIn.
    if (state.bitmap && state.bitmap != dc->state.bitmap) dc->selectBitmap(state.bitmap);
    dc->state = std::move(state);
    dc->transformChanged();
    return TRUE;
}

int GetDeviceCaps(HDC context, int index) {
    const auto dc = contextOf(context);
    return dc ? dc->device->capability(index) : 0;
}

int ExtEscape(HDC context, int code, int inBytes, LPCSTR in, int outBytes, LPSTR out) {
    const auto dc = contextOf(context);
    if (!dc) return 0;
    const auto* given = reinterpret_cast<const std::byte*>(in);
    auto* answer = reinterpret_cast<std::byte*>(out);
    // A null pointer or a size that isn't positive reaches the device as an empty span.
    return dc->device->escape(code, {given, given && inBytes > 0 ? static_cast<std::size_t>(inBytes) : 0},
                              {answer, answer && outBytes > 0 ? static_cast<std::size_t>(outBytes) : 0});
}

DWORD GetLayout(HDC context) {
    const auto dc = contextOf(context);
    // 0 is the ordinary left-to-right layout, so failure needs another value.
    return dc ? dc->state.layout : static_cast<DWORD>(-1);
}
