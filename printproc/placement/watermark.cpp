// The rendering side draws the watermark. It is told where the pages lie, and gets the text where its printer
// needs one.
#include <algorithm>
#include <string>

#include "placement/page_placer.h"
#include "text.h"

namespace {

// The values are compared whole and not tested as bits, so bold and italic together needs its own
// case in both checks of watermarkFont.
enum Style { kBold = 1, kItalic = 2, kBoldItalic = 3 };
enum AngleMode { kDiagonal = 0, kHorizontal = 1, kGivenAngle = 2 };

constexpr BYTE kRomanVariable = 23;  // pitch and family
constexpr BYTE kOutlinePrecision = 4;
constexpr int kTextAt = 100;

using Font = Owned<HFONT, DeleteObject>;

// Fields not set here stay 0, which means no slant, no rotation and a width chosen by the system.
// A negative height asks for that character height without the internal leading.
LOGFONTW plainFont(int height, std::u16string_view face) {
    LOGFONTW font{};
    font.lfHeight = height;
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfOutPrecision = kOutlinePrecision;
    font.lfPitchAndFamily = kRomanVariable;
    copyText(font.lfFaceName, face);
    return font;
}

/// 75 points at 600 dots per inch, whatever the page's resolution is.
int watermarkHeight(int quality) {
    constexpr int kFinest = 600, kPoints = 75, kPointsPerInch = 72;
    // Qualities of 300 and 600 both give -625, and 1200 gives -1250. The division is between
    // integers, so 400 gets a factor of 1 and -416. quality must be above 0.
    const int factor = quality <= kFinest ? kFinest / quality : 1;
    return -(factor * kPoints * quality / kPointsPerInch);
}

LOGFONTW watermarkFont(const DriverJobSettings& settings, int quality) {
    const WatermarkRecord& watermark = settings.watermark;
    LOGFONTW font = plainFont(watermarkHeight(quality), textIn(watermark.face));
    if (watermark.style == kBold || watermark.style == kBoldItalic) font.lfWeight = FW_BOLD;
    font.lfItalic = watermark.style == kItalic || watermark.style == kBoldItalic;
    constexpr int kCoarse = 300, kCoarseHeight = -156;
    // At 300 dots per inch the computed height of -625 stays only for a given angle; the other
    // modes take the fixed one. In a booklet, italics survive there only on the diagonal.
    if (quality != kCoarse) return font;
    if (settings.bookletRequested && watermark.angleMode != kDiagonal) font.lfItalic = 0;
    if (watermark.angleMode != kGivenAngle) font.lfHeight = kCoarseHeight;
    return font;
}

}  // namespace

void CPagePlacer::RecordCell(const PlacedPage& page) {
    const DriverJobSettings& s = job.settings;
    if (!s.watermarkOn && s.deviceMode != kPostScript && job.pagesPerSheet == 1) return;
    // A PostScript booklet uses cell 0 for each page, whatever its position on the side.
    const bool isSingle = s.deviceMode == kPostScript && s.bookletRequested;
    CellRecord& cell = job.layout.cells[isSingle ? 0 : page.position];
    cell.page = static_cast<std::int32_t>(page.number);
    cell.area = document;
    cell.orientation = page.devmode->dmOrientation;
    // Without a watermark nobody waits for the whole document.
    job.layout.pageCount = static_cast<std::int32_t>(s.watermarkOn ? job.PageCount() : job.KnownPageCount());
    // The cell and the page count must be filled in by now, as they describe the page to the
    // driver before any watermark text.
    job.SendEscape(escape::kSheetLayout);
    if (s.deviceMode == kPostScript && s.watermarkOn && isWatermarkDue(page.number)) {
        job.SendEscape(escape::kWatermarkText);
        // The text has been announced by now, so a failure to draw it must be reported too.
        if (!drawWatermarkText(page.devmode)) job.SendEscape(escape::kNoWatermark);
    }
    if (s.deviceMode != kPcl5 || !s.watermarkOn) return;
    const auto text = textIn(s.watermark.text);
    // A single character above 0xFF is enough to need the other font; text within Latin-1 does
    // without unless the driver asks for the marker.
    const bool needsWideFont = std::any_of(text.begin(), text.end(), [](WCHAR c) { return c > 0xFF; });
    if (needsWideFont || job.printableArea.markerText) drawMarkerText();
}

bool CPagePlacer::isWatermarkDue(DWORD page) {
    if (job.settings.watermarkFirstPageOnly) return page == 1;
    if (!job.settings.bookletRequested) return true;
    // With two pages per sheet the odd pages are due. Page 2 is due as well, except when the count
    // leaves 3 on division by 4: in a document of 8 pages it is, in one of 7 it isn't.
    return page % job.pagesPerSheet == 1 || (page == 2 && job.PageCount() % 4 != 3);
}

bool CPagePlacer::drawWatermarkText(const DEVMODEW* page) {
    const WatermarkRecord& watermark = job.settings.watermark;
    // LF_FACESIZE includes the closing null, so a name of 31 characters is the longest that fits.
    if (textIn(watermark.face).size() >= LF_FACESIZE) return false;
    // The lower limit of 1 keeps watermarkHeight from dividing by zero.
    const int quality = page->dmPrintQuality > 0 ? page->dmPrintQuality : std::max(caps(LOGPIXELSX), 1);
    const LOGFONTW description = watermarkFont(job.settings, quality);
    const Font font(CreateFontIndirectW(&description));
    XFORM world{};
    if (!font || !GetWorldTransform(context, &world)) return false;
    const SelectedObject selected(context, font.get());
    // The page's turn or scale is already set at this point. It is lifted so that the text starts
    // at 100, 100 in device pixels.
    setTransform({1, 0, 0, 1, 0, 0});
    const auto text = textIn(watermark.text);
    const bool drawn =
        TextOutW(context, kTextAt, kTextAt, text.data(), static_cast<int>(text.size())) != FALSE;
    // Puts the page's own transform back, because the page itself is played later. The result of
    // TextOutW is kept until then, so that a failed drawing restores it too.
    setTransform(world);
    return drawn;
}

/// A blank, for which the device loads the font that the watermark needs.
void CPagePlacer::drawMarkerText() {
    constexpr int kHeight = -10, kUpwards = 2700;
    LOGFONTW description = plainFont(kHeight, u"Comic Sans MS");
    // Angles are in tenths of a degree, so this is 270 degrees. Escapement and orientation are set
    // alike, as GDI's compatible graphics mode requires.
    if (pagesUsuallyLie(job.pagesPerSheet)) description.lfEscapement = description.lfOrientation = kUpwards;
    const Font font(CreateFontIndirectW(&description));
    // Without the font the marker is left out silently and the page is still printed.
    if (!font) return;
    const SelectedObject selected(context, font.get());
    TextOutW(context, kTextAt, kTextAt, u" ", 1);
}
