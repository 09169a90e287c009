/*
 * Works out the size, resolution, edges and colours of a printed side from a DEVMODE.
 * sheetSettings copies the given one, or the printer's where that copy is empty, takes the public
 * part and the private block out of it and asks the driver core for the job. The answer becomes a
 * SheetFormat that the driver's options then correct; without one plainFormat reads the public
 * fields alone. Lengths stay in micrometres until physical and printable turn them into pixels.
 */
#include "spooler/rendering/sheet_settings.h"

#include <algorithm>
#include <cstring>

#include "common/devmode_view.h"
#include "common/output_paper.h"
#include "drivercore/job_settings.h"
#include "spooler/forms.h"
#include "spooler/opened_printer.h"
#include "spooler/rendering/roll.h"

namespace platform::spooler {
namespace {

constexpr double kMicrometresPerInch = 25400;

// Rounds to the nearest pixel by adding a half before the fraction is cut off: 4230 micrometres at
// 600 dpi are 99.9 pixels and give 100. The clamp keeps the number within an int and makes
// negative lengths 0.
int pixels(LONG micrometres, int dpi) {
    return static_cast<int>(
        std::clamp(micrometres * static_cast<double>(dpi) / kMicrometresPerInch + 0.5, 0.0, 10'000'000.0));
}

/// Which edge of the paper each edge of a turned page lies at.
RECT turned(const RECT& strips, bool clockwise) {
    // Strips of 1, 2, 3 and 4 at the left, top, right and bottom become 2, 3, 4 and 1 here, and 4,
    // 1, 2 and 3 the other way.
    if (clockwise) return {strips.top, strips.right, strips.bottom, strips.left};
    return {strips.bottom, strips.left, strips.top, strips.right};
}

/// `clockwise`: which way landscape pages are turned to lie on the paper.
SheetFormat formatOf(const drivercore::JobSettings& job, bool clockwise) {
    SheetFormat format;
    format.dpiX = std::max(job.dpiX, 1);
    format.dpiY = std::max(job.dpiY, 1);
    format.paper = job.landscape ? SIZE{job.paper.cy, job.paper.cx} : job.paper;
    format.strips = job.landscape ? turned(job.unprintable, clockwise) : job.unprintable;
    format.landscape = job.landscape;
    // A page laid on the paper clockwise needs three more quarters to be read upright, one laid
    // the other way a single one.
    if (job.landscape) format.turns = clockwise ? 3 : 1;
    format.colour = job.colour;
    return format;
}

/// Drawings may be as large as their paper: then margins come round them, cover their edges, or there are
/// none.
void applyMargins(SheetFormat& format, const std::map<std::string, std::string>& options) {
    const auto margins = options.find("ZVPrintWithMargins");
    if (margins == options.end()) return;
    // Without strips the whole paper is printable. The two choices below keep the strips, but
    // printable then gives the whole paper as well.
    if (margins->second == "NoMargins") format.strips = {};
    format.drawnWhole = margins->second == "OversizePaper" || margins->second == "Clip";
}

/// A printer without a driver has the machine's forms and the same margin everywhere.
SheetFormat plainFormat(const DEVMODEW& devmode) {
    constexpr LONG kMargin = 4230, kA4[] = {210000, 297000};
    constexpr int kMostDpi = 2400;
    drivercore::JobSettings job;
    job.paper = {kA4[0], kA4[1]};
    const auto forms = allForms();
    const auto number = static_cast<std::size_t>(std::max<SHORT>(devmode.dmPaperSize, 0));
    // Form numbers count from 1. Without a form of that number the width and length count, in
    // tenths of a millimetre, so that 2100 becomes 210000 micrometres; where these aren't both
    // positive, A4 stays.
    if (number > 0 && number <= forms.size())
        job.paper = forms[number - 1].size;
    else if (devmode.dmPaperWidth > 0 && devmode.dmPaperLength > 0)
        job.paper = {devmode.dmPaperWidth * 100, devmode.dmPaperLength * 100};
    job.unprintable = {kMargin, kMargin, kMargin, kMargin};
    job.landscape = devmode.dmOrientation == DMORIENT_LANDSCAPE;
    // Negative qualities are names such as DMRES_HIGH and no resolutions, so they leave the
    // default. A vertical resolution, taken second, replaces only dpiY.
    if (devmode.dmPrintQuality > 0) job.dpiX = job.dpiY = std::min<int>(devmode.dmPrintQuality, kMostDpi);
    if (devmode.dmYResolution > 0) job.dpiY = std::min<int>(devmode.dmYResolution, kMostDpi);
    return formatOf(job, false);
}

// The private block is the end of the buffer and mustn't reach into the public part. It is copied
// out before its check, because its place among the bytes may not be aligned.
std::optional<PrivateDevmode> blockOf(const std::vector<BYTE>& devmode, std::size_t publicBytes) {
    if (devmode.size() < publicBytes + sizeof(PrivateDevmode)) return std::nullopt;
    PrivateDevmode block;
    std::memcpy(&block, devmode.data() + devmode.size() - sizeof block, sizeof block);
    return isCurrentBlock(&block) ? std::optional(block) : std::nullopt;
}

}  // namespace

QSize SheetFormat::physical() const {
    return {std::max(pixels(paper.cx, dpiX), 1), std::max(pixels(paper.cy, dpiY), 1)};
}

// A4 at 600 dpi is 4961 pixels wide, and strips of 100 pixels leave 4761 from x = 100. Strips that
// meet or overlap would leave nothing, so the whole paper counts then.
QRect SheetFormat::printable() const {
    const QRect whole({}, physical());
    if (drawnWhole) return whole;
    const QRect inner = whole.adjusted(pixels(strips.left, dpiX), pixels(strips.top, dpiY),
                                       -pixels(strips.right, dpiX), -pixels(strips.bottom, dpiY));
    return inner.isEmpty() ? whole : inner;
}

bool SheetFormat::samePaper(const SheetFormat& other) const {
    return std::minmax(paper.cx, paper.cy) == std::minmax(other.paper.cx, other.paper.cy);
}

int SheetFormat::capability(int index) const {
    const QRect inner = printable();
    const auto millimetres = [](int count, int dpi) { return qRound(count * 25.4 / dpi); };
    switch (index) {
        case DRIVERVERSION:
            return 0x0600;
        case TECHNOLOGY:
            return DT_RASPRINTER;
        // These and the sizes in millimetres describe the printable part, the PHYSICAL values
        // below the paper and where that part begins on it.
        case HORZRES:
        case DESKTOPHORZRES:
            return inner.width();
        case VERTRES:
        case DESKTOPVERTRES:
            return inner.height();
        case HORZSIZE:
            return millimetres(inner.width(), dpiX);
        case VERTSIZE:
            return millimetres(inner.height(), dpiY);
        case LOGPIXELSX:
            return dpiX;
        case LOGPIXELSY:
            return dpiY;
        case PHYSICALWIDTH:
            return physical().width();
        case PHYSICALHEIGHT:
            return physical().height();
        case PHYSICALOFFSETX:
            return inner.x();
        case PHYSICALOFFSETY:
            return inner.y();
        case BITSPIXEL:
            return colour ? 24 : 1;
        case PLANES:
            return 1;
        case NUMCOLORS:
            return colour ? -1 : 2;
        case RASTERCAPS:
            return 0x2E99;  // transfers, large bitmaps, stretching; no flood fills: nothing can be read back
        default:
            return 0;
    }
}

bool SheetSettings::twoSided() const {
    return isTwoSided(&publicPart);
}

int SheetSettings::copies() const {
    // A count without its flag in dmFields is ignored; 0 and negative ones become 1.
    return publicPart.dmFields & DM_COPIES ? std::max<int>(publicPart.dmCopies, 1) : 1;
}

bool SheetSettings::chosen(const char* feature, const char* option) const {
    const auto found = options.find(feature);
    return found != options.end() && found->second == option;
}

/// A program may print with settings that it kept while people deleted and added sizes.
static void followForms(PrivateDevmode& block, std::int32_t documentPaper) {
    if (!block.namedFitPaper.name) return;
    std::vector<std::u16string> names;
    // Forms other than the user's leave an empty name in the list, so that each name stays at its
    // form's index.
    for (Form& form : allForms())
        names.push_back(form.flags == FORM_USER ? std::move(form.name) : std::u16string());
    followOutputPaper(block, names, documentPaper);
}

SheetSettings sheetSettings(std::u16string_view printer, const DEVMODEW* devmode) {
    SheetSettings settings;
    settings.devmode = copyDevmode(devmode);
    if (settings.devmode.empty())
        if (const auto found = findPrinter(printer)) settings.devmode = found->devmode;
    // A buffer that ends before dmOrientation may lack dmSize, which is read next, and counts as
    // no DEVMODE at all.
    const auto* const known = settings.devmode.size() >= offsetof(DEVMODEW, dmOrientation)
                                  ? reinterpret_cast<const DEVMODEW*>(settings.devmode.data())
                                  : nullptr;
    if (known) {
        // The least of our structure, the size that the DEVMODE claims and the bytes that are
        // there; an older, shorter one leaves the last fields 0.
        std::memcpy(&settings.publicPart, known,
                    std::min({sizeof(DEVMODEW), std::size_t{known->dmSize}, settings.devmode.size()}));
        settings.block = blockOf(settings.devmode, known->dmSize);
        if (settings.block) followForms(*settings.block, settings.publicPart.dmPaperSize);
    }
    if (auto job = drivercore::jobSettings(printer, known)) {
        const auto orientation = job->options.find("Orientation");
        settings.format = formatOf(
            *job, orientation != job->options.end() && orientation->second.find("270") != std::string::npos);
        settings.scalePercent = job->scalePercent;
        // Moved only now, because the orientation above is looked up in the job's own map.
        settings.options = std::move(job->options);
        applyMargins(settings.format, settings.options);
        // The driver's own grayscale ends where a program asks for colour.
        if (settings.format.colour && settings.block && settings.block->grayscale)
            for (const char* const feature : {"ZVPrintInGrayScale", "JCLZVPrintInGrayScale"})
                settings.options.erase(feature);
        // Has to follow the erasing above, since the inks are worked out from the options that are
        // left.
        settings.format.inks = inksFor(settings.options, job->colour);
        if (settings.block) {
            const auto& [brightness, saturation, tone, cyan, magenta, yellow, black] =
                settings.block->colourAdjustments;
            // The order differs from the block's: saturation goes before brightness, and black
            // before cyan.
            settings.format.inks.adjustments.BSetAdjustments(saturation, brightness, tone, black, cyan,
                                                             magenta, yellow);
        }
        // A printer may have a feature of its own for this beside the core's: both mean the same mirror.
        settings.format.mirrored =
            settings.chosen("MirrorPrint", "Yes") || settings.chosen("ZVMirrorPrint", "TRUE");
        settings.format.negative = settings.chosen("NegativePrint", "Yes");
        settings.rollWidth = widthOfRoll(printer, settings);
    } else {
        // The options stay empty here, so chosen is false for each feature, and the scale stays at
        // 100 percent.
        settings.format = plainFormat(settings.publicPart);
    }
    return settings;
}

}  // namespace platform::spooler
