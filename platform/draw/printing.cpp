// Documents and pages of a printer's context.
#include "draw/context.h"

namespace platform::draw {
namespace {

/// Calls the device behind a context that can still be used.
template <class Call>
int withDevice(HDC context, Call call) {
    // A handle that leads to no usable context gives -1, so the callers below need no check of
    // their own.
    const auto dc = contextOf(context);
    return dc ? call(*dc, *dc->device) : -1;
}

void beginRecording(Context& dc) {
    // The recorder's frame is in hundredths of a millimetre while the device tells millimetres: a
    // width of 210 becomes 21000.
    const RECT frame = {0, 0, dc.device->capability(HORZSIZE) * 100, dc.device->capability(VERTSIZE) * 100};
    dc.recorder = std::make_unique<Recorder>(dc, &frame, u"", u"");
    dc.recorder->writeState();  // a context keeps its objects and modes from page to page
}

}  // namespace

// False as well when no page is being recorded.
bool hasDrawn(HDC context) {
    const auto dc = contextOf(context);
    return dc && dc->recorder && dc->recorder->hasDrawn();
}

}  // namespace platform::draw

using namespace platform::draw;

HDC ResetDCW(HDC context, const DEVMODEW* devmode) {
    const auto dc = contextOf(context);
    if (!dc || !devmode || !dc->device->reset(*devmode)) return nullptr;
    // Built only after the device has taken the new settings, so its state holds the defaults for
    // them. Saved states belong to the old settings and are dropped, and the transform is worked
    // out anew.
    const Context fresh(dc->device);
    dc->state = fresh.state;
    dc->saved.clear();
    dc->transformChanged();
    return context;
}

int StartDocW(HDC context, const DOCINFOW* document) {
    return withDevice(
        context, [&](Context&, Device& device) { return document ? device.startDocument(*document) : -1; });
}

int EndDoc(HDC context) {
    return withDevice(context, [](Context&, Device& device) { return device.endDocument(); });
}

int AbortDoc(HDC context) {
    return withDevice(context, [](Context& dc, Device& device) {
        // The page begun so far is thrown away without being finished or handed to the device.
        dc.recorder.reset();
        return device.abortDocument();
    });
}

int StartPage(HDC context) {
    return withDevice(context, [](Context& dc, Device& device) {
        const int answer = device.startPage();
        // Recording begins only when the device has accepted the page and wants it as records;
        // other devices are drawn on directly.
        if (answer > 0 && device.recordsPages()) beginRecording(dc);
        return answer;
    });
}

int EndPage(HDC context) {
    return withDevice(context, [](Context& dc, Device& device) {
        // Taken out of the context first, so that nothing drawn from here on reaches the finished
        // page. A page without a recorder ends with an empty list of bytes.
        const auto recorder = std::exchange(dc.recorder, nullptr);
        return device.endPage(recorder ? recorder->finish() : std::vector<BYTE>());
    });
}
