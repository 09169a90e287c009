// Text: measuring and drawing it with a context's font.
#include <winnls.h>
#include <winuser.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include <QPaintEngine>

#include "draw/context.h"
#include "draw/fonts.h"
#include "draw/glyph_numbers.h"

namespace platform::draw {
namespace {

// For directions and distances, which must not move along with the origin.
QTransform withoutPlace(const QTransform& transform) {
    return {transform.m11(), transform.m12(), transform.m21(), transform.m22(), 0, 0};
}

/// How text lies on the device. Glyphs are placed in the font's own pixels, then turned.
struct TextPlace {
    std::shared_ptr<const RealFont> font;
    QTransform turn;       // the font's pixels to device pixels, without the place itself
    double perUnit = 1;    // the font's pixels for one logical unit along the line
    double perUnitUp = 1;  // and for one of the letters' height
    double along = 1;      // how many of the latter make one of the former
    QTransform letters;    // the world that places them alike on a page that counts device pixels
    bool whole = false;    // upright on a screen: whole pixels
    bool steps = false;    // on paper letters are whole pixels apart, unless somebody gives their steps

    // Widths are in pixels of the font before it is stretched, so the stretch comes in first. 30
    // pixels at 2 pixels a unit are 15 units if the font isn't stretched.
    double logical(double pixels) const { return pixels * font->stretch / perUnit; }
};

/// On a document's page the font's pixels are chosen so that a logical unit counts a whole number of them:
/// then all steps that a program gave are whole numbers in the document, short to write and to read.
double wholePixels(const Context& dc, double perUnit) {
    QPaintDevice* const canvas = dc.device->canvas();
    const QPaintEngine* const engine = canvas ? canvas->paintEngine() : nullptr;
    // Rounds up, but lets a tiny excess pass: 2.4 becomes 3, while 3.0005 stays 3 and doesn't
    // become 4. Other devices, and those without a canvas, keep the number as it is.
    return engine && engine->type() == QPaintEngine::Pdf ? std::ceil(perUnit - 1e-3) : perUnit;
}

TextPlace textPlace(const Context& dc) {
    // A copy, because a height of 0 is replaced below and the context's font must keep what the
    // program asked for.
    LOGFONTW font = dc.state.font->font;
    constexpr BYTE kNoGreyEdges = 3;
    // Grey edges are left out if the font asks for it or if the bitmap has only two colours.
    const bool plain = font.lfQuality == kNoGreyEdges || (dc.state.bitmap && dc.state.bitmap->monochrome());
    const State& state = dc.state;
    // Device pixels for one unit of the page. They are negative where the page's axis runs the
    // other way, and the signs are needed below.
    const double sx = static_cast<double>(state.viewportExtent.cx) / state.windowExtent.cx;
    const double sy = static_cast<double>(state.viewportExtent.cy) / state.windowExtent.cy;
    if (font.lfHeight == 0) {
        constexpr double kHighest = 1 << 30;
        const int pixels = usualHeight(dc.device->capability(LOGPIXELSY));
        // Height 0 asks for the usual one. That is known in device pixels, so it is divided by the
        // scale that will be applied later: 16 pixels at a scale of 0.5 need a height of 32. The
        // limits keep it from becoming 0 again or leaving the range of an int.
        font.lfHeight = qRound(std::clamp(pixels / std::abs(sy), 1.0, kHighest));
    }
    // In the plain mode letters keep their shape, whatever the page's units are.
    const bool shaped = state.graphicsMode != GM_ADVANCED || state.plainText;
    // The vertical scale serves both ways and only the sign comes from the horizontal one: with sx
    // = 2 and sy = 1 letters aren't drawn twice as wide. How far the line runs is put right by the
    // along value below.
    const double across = shaped ? std::copysign(sy, sx) : sx;
    const XFORM& w = state.world;
    // The page's scale comes before the world, as the rows show: the first is multiplied by the
    // scale across, the second by the one down. An outer transform, where there is one, follows
    // after both.
    QTransform units(w.eM11 * across, w.eM12 * sy, w.eM21 * across, w.eM22 * sy, 0, 0);
    if (state.outer) units *= withoutPlace(*state.outer);
    // Letters never stand on their heads because the page's units run upwards: only the world may turn them.
    // The angle of a line is one of the page's, though.
    const QTransform upright = QTransform::fromScale(sx < 0 ? -1 : 1, sy < 0 ? -1 : 1);
    // The angle is given in tenths of a degree, counter-clockwise. Qt turns clockwise for positive
    // angles, as y grows downwards, hence the minus below.
    const double angle = font.lfEscapement / 10.0, radians = angle * M_PI / 180;
    // Qt applies the left factor first: the letters are flipped upright, then turned, then brought
    // to the device. In another order the flip would change the angle.
    const QTransform turned = upright * QTransform().rotate(-angle) * units;

    TextPlace place;
    // The length that one unit of height has on the device, however it is turned. It is divided by
    // later, so it must not be 0.
    place.perUnitUp = wholePixels(dc, std::max(std::hypot(units.m21(), units.m22()), 1e-6));
    // The font is sized by the vertical scale, but a program's steps along the line follow the
    // horizontal one. With sx = 2 and sy = 1 a level line gets 2, a line that runs straight up
    // gets 1.
    if (shaped) place.along = std::hypot(std::cos(radians) * sx / sy, std::sin(radians));
    place.perUnit = place.perUnitUp * place.along;
    place.font = realFont(font, place.perUnitUp, plain);
    // The font is made at its final size, so that size is taken out of the transform again;
    // otherwise it would count twice.
    place.turn = turned * QTransform::fromScale(1 / place.perUnitUp, 1 / place.perUnitUp);
    // The line's angle is turned back. Where the page's axes aren't flipped, the two turns cancel
    // out and just the units are left.
    place.letters = QTransform().rotate(angle) * turned;
    // Stands on the left so that it works along the line, before anything is turned.
    if (place.font->stretch != 1) place.turn = QTransform::fromScale(place.font->stretch, 1) * place.turn;
    // Neither scaled nor turned: one pixel of the font is one of the device, which whole pixels
    // depend on.
    const bool isUpright = place.turn.type() <= QTransform::TxTranslate;
    place.whole = !dc.smooth && isUpright;
    // Programs lay a page out in the printer's pixels. Steps that are all alike keep a document small.
    // On screens whole steps would add up to another width than the controls paint with the same font.
    place.steps = isUpright && dc.smooth && !dc.state.outer;
    return place;
}

// Places letters from the left in the font's pixels; alignment comes later. Without given steps
// the font's own ones are used. The same function measures and draws, so both agree on the widths.
PlacedText placed(const Context& dc, const TextPlace& place, std::u16string_view text, UINT options,
                  const INT* advances) {
    std::vector<double> given;
    if (advances) {
        // With this option each letter has two numbers, across and down. Only the first is used,
        // so every second one is skipped.
        const std::size_t step = options & ETO_PDY ? 2 : 1;
        // The reverse of TextPlace::logical: a step of 10 units at 1.5 pixels a unit becomes 15
        // pixels.
        for (std::size_t i = 0; i < text.size(); ++i)
            given.push_back(advances[i * step] * place.perUnit / place.font->stretch);
    }
    // The numbers belong to the font that was asked for and would show other letters in the one
    // that stands for it. They are turned into characters first, and those that have none show an
    // empty box.
    if ((options & ETO_GLYPH_INDEX) && place.font->stands) {
        std::u16string characters = charactersOfGlyphs(dc.state.font->font.lfFaceName, text);
        std::ranges::replace(characters, u'\0', u'\u25A1');
        return placeInOrder(*place.font, characters, place.steps, given);
    }
    if (options & ETO_GLYPH_INDEX) return placeGlyphs(*place.font, text, place.steps, given);
    constexpr UINT kAlignedFromRight = 0x100;
    // Either the call or the context's alignment can ask for text that runs from the right.
    const bool fromRight = (options & ETO_RTLREADING) || (dc.state.textAlign & kAlignedFromRight);
    return placeText(*place.font, text, place.steps, fromRight, given);
}

/// Advances made for a narrower font than the one that stands for it: the letters are pressed together, so
/// that they don't run into each other.
void fitLetters(const Context& dc, TextPlace& place, PlacedText& line, std::u16string_view text, UINT options,
                const INT* advances) {
    // Only for steps given by the program and a font that stands for another. Lines on whole
    // pixels are left out: pressing would scale them and end the match of pixels.
    if (!advances || !place.font->stands || place.whole || line.width <= 0) return;
    // How much of the letters' natural width the given steps leave: 90 for a line that would take
    // 100 is 0.9.
    const double fits = line.width / std::max(placed(dc, place, text, options, nullptr).width, 1e-6);
    // Letters that nearly fit, or have room to spare, stay as they are, and so do those that would
    // have to shrink below 0.6.
    if (fits > 0.96 || fits < 0.6) return;
    place.turn = QTransform::fromScale(fits, 1) * place.turn;
    // The pressed letters have narrower pixels, so a unit counts more of them. At 0.9 a step of 10
    // pixels becomes 11.1, which pressed is 10 again: the steps stay where the program put them.
    place.perUnit /= fits;
    // The steps were counted in the old pixels and have to be placed anew.
    line = placed(dc, place, text, options, advances);
}

/// Where the line's start on the baseline lies from the reference point, in the font's pixels.
QPointF alignment(const Context& dc, const TextPlace& place, double width) {
    UINT mode = dc.state.textAlign;
    QPointF start;
    // Centre contains the bit of right, so all its bits are compared, and before right is looked
    // at. In a mirrored layout right and left change places, which the two unequal signs express.
    if ((mode & TA_CENTER) == TA_CENTER)
        start.setX(-width / 2);
    else if (((mode & TA_RIGHT) != 0) != ((dc.state.layout & LAYOUT_RTL) != 0))
        start.setX(-width);
    // Baseline contains the bit of bottom, so it comes first here too. As y grows downwards, the
    // baseline lies the ascent below a reference at the top, and the descent above one at the
    // bottom.
    if ((mode & TA_BASELINE) == TA_BASELINE)
        start.setY(0);
    else
        start.setY(mode & TA_BOTTOM ? -place.font->descent : place.font->ascent);
    // Centring an odd width gives a half: for 15 pixels the start goes from -7.5 to -8, so that
    // letters stay on whole pixels.
    if (place.whole) start.setX(std::floor(start.x()));
    return start;
}

// Expects the painter to be turned already: the lines are rectangles in the font's pixels and so
// follow the text at any angle. Each is at least one pixel thick.
void drawLineThrough(QPainter& painter, const RealFont& font, const LOGFONTW& wanted, QPointF start,
                     double width, const QColor& colour) {
    const double thick = std::max(std::round(font.raw.lineThickness()), 1.0);
    if (wanted.lfUnderline)
        painter.fillRect(
            QRectF(start.x(), start.y() + std::max(std::round(font.raw.underlinePosition()), 1.0), width,
                   thick),
            colour);
    // Lies about a quarter of the size above the baseline: 5 pixels for a size of 20.
    if (wanted.lfStrikeOut)
        painter.fillRect(QRectF(start.x(), start.y() - std::round(font.size * 0.26), width, thick), colour);
}

// The positions in a run count from the run's own start, so the line's start is added to each. The
// outline stays in the font's pixels, and callers turn it.
QPainterPath outlineOf(const QGlyphRun& run, QPointF start) {
    QPainterPath outline;
    const auto glyphs = run.glyphIndexes();
    const auto positions = run.positions();
    for (qsizetype i = 0; i < glyphs.size(); ++i)
        outline.addPath(run.rawFont().pathForGlyph(glyphs[i]).translated(start + positions[i]));
    return outline;
}

/// Letters stretched far in one direction are drawn as outlines: as pictures they would be too large to keep.
void drawGlyphs(QPainter& painter, QPointF start, const QGlyphRun& run, bool onPixels) {
    constexpr double kLargestPicture = 250;
    const QTransform& turn = painter.transform();
    // The lengths of the two axes after the transform; the larger is the strongest stretch in
    // either direction, whatever the angle.
    const double longest = std::max(std::hypot(turn.m11(), turn.m12()), std::hypot(turn.m21(), turn.m22()));
    // Only pictures need this. A font of 40 pixels stretched 8 times gives 320 and becomes an
    // outline, one stretched 6 times gives 240 and doesn't.
    if (!onPixels || longest * run.rawFont().pixelSize() < kLargestPicture)
        return painter.drawGlyphRun(start, run);
    QPainterPath outline = outlineOf(run, start);
    // Parts of a letter may overlap; the usual odd-even rule would leave holes there.
    outline.setFillRule(Qt::WindingFill);
    // Glyphs take their colour from the pen, but a filled path takes a brush, so the pen's own one
    // is handed over.
    painter.fillPath(outline, painter.pen().brush());
}

/// Between BeginPath and EndPath letters are outlines like any figure.
void gatherOutlines(Context& dc, const TextPlace& place, const PlacedText& text, QPointF reference) {
    const QPointF start = alignment(dc, place, text.width);
    // The alignment is in the font's pixels and is turned with the letters; the reference point is
    // on the device and is added after that.
    const QTransform onDevice = place.turn * QTransform::fromTranslate(reference.x(), reference.y());
    for (const QGlyphRun& run : text.runs) dc.path.addPath(onDevice.map(outlineOf(run, start)));
    // The letters are finished figures. A line that follows must start its own and not go on from
    // the last letter.
    dc.figureClosed = true;
}

void drawPlaced(Context& dc, Drawing& drawing, const TextPlace& place, const PlacedText& text,
                QPointF reference, const RECT* clip) {
    const RealFont& font = *place.font;
    const QPointF start = alignment(dc, place, text.width);
    QPainter& painter = drawing.painter();
    // The clip would stay for whatever is drawn next, so it is saved and restored, but only if
    // there is one.
    if (clip) painter.save();
    // Set before the painter is turned, because the rectangle is in device pixels already.
    if (clip) painter.setClipRect(dc.mapRect(*clip).translated(drawing.origin()), Qt::IntersectClip);
    QPointF at = reference + drawing.origin();
    // The reference point may map to a part of a pixel, which would blur letters that were placed
    // on whole ones.
    if (place.whole) at = QPointF(std::round(at.x()), std::round(at.y()));
    // Mirrored contexts count pixels from the right.
    if (dc.state.layout & LAYOUT_RTL) at.rx() += 1;
    painter.setTransform(place.turn * QTransform::fromTranslate(at.x(), at.y()));
    // Covers the line from ascent to descent and is turned along with it. It comes before the
    // letters, or it would hide them.
    if (dc.state.backMode == OPAQUE && text.width > 0)
        painter.fillRect(QRectF(start.x(), start.y() - font.ascent, text.width, font.ascent + font.descent),
                         dc.paintColour(dc.state.backColour));
    const QColor colour = dc.paintColour(dc.state.textColour);
    painter.setPen(colour);
    for (const QGlyphRun& run : text.runs) drawGlyphs(painter, start, run, drawing.image() != nullptr);
    drawLineThrough(painter, font, dc.state.font->font, start, text.width, colour);
    // The next user of the painter counts in device pixels again. Without a clip there is no
    // restore that would do this.
    painter.setTransform({});
    if (clip) painter.restore();
}

/// Where the line ends: the next text goes on there.
void advancePosition(Context& dc, const TextPlace& place, double width) {
    // Centred text has no side on which the next could go on, so the position stays.
    if ((dc.state.textAlign & TA_CENTER) == TA_CENTER) return;
    // Text that ends at its reference point goes on to the left, so the next piece is set before
    // it.
    const double step = alignment(dc, place, width).x() < 0 ? -width : width;
    // A distance, not a place: from the font's pixels to the device, then back to logical units,
    // both without the shift. A turned line therefore moves x and y.
    const QPointF way = withoutPlace(dc.toDevice()).inverted().map(place.turn.map(QPointF(step, 0)));
    dc.state.position.x += pixelAt(way.x());
    dc.state.position.y += pixelAt(way.y());
}

// Takes the edges as they are, which may be in the wrong order; callers that need them in order
// call normalized.
QRectF boxOf(const RECT& area) {
    return {QPointF(area.left, area.top), QPointF(area.right, area.bottom)};
}

/// What plays into another metafile loses its page's units: letters get a world of their own there, where
/// these run upwards or aren't square. Answers the way from it to the device.
QTransform worldOfLetters(const Context& dc, const TextPlace& place, TextRecord& record, double mirrored) {
    const QTransform& world = dc.toDevice();
    // Without an outer transform, or when the letters already lie in these units, the record stays
    // as it is and the context's own world is answered.
    if (!dc.state.outer || qFuzzyCompare(withoutPlace(world), place.letters)) return world;
    const QPointF reference(record.reference.x, record.reference.y);
    // Chosen so that the reference point falls on the same device pixel in both worlds. The last
    // part moves a line that would otherwise end up on the other side of it.
    const QPointF shift =
        world.map(reference) - place.letters.map(reference) + place.turn.map(QPointF(mirrored, 0));
    const QTransform letters = place.letters * QTransform::fromTranslate(shift.x(), shift.y());
    // The rectangle must stay at its place too: it goes to the device through the old world and
    // back through the new one.
    const QRectF area = (world * letters.inverted()).mapRect(boxOf(record.area));
    record.area = {pixelAt(area.left()), pixelAt(area.top()), pixelAt(area.right()), pixelAt(area.bottom())};
    return letters;
}

// Takes the record by value, because its area may be rewritten and its steps are filled in here.
// Those of the program aren't copied: the steps of the placed line are recorded, so even text
// without given steps gets them.
void recordText(const Context& dc, const TextPlace& place, TextRecord record, const PlacedText& line) {
    const QPointF start = alignment(dc, place, line.width),
                  point = dc.map(record.reference.x, record.reference.y);
    // The rectangle that the line covers on the device, turned text included. A filled area can
    // reach further, so it is joined below.
    QRectF drawn = (place.turn * QTransform::fromTranslate(point.x(), point.y()))
                       .mapRect(QRectF(start.x(), start.y() - place.font->ascent, line.width,
                                       place.font->ascent + place.font->descent));
    if (record.options & ETO_OPAQUE) drawn |= dc.toDevice().mapRect(boxOf(record.area).normalized());
    // A mirrored layout is lost as well: it lets lines end at their reference point.
    const double mirrored = dc.state.layout & LAYOUT_RTL ? 2 * start.x() + line.width : 0;
    const QTransform world = worldOfLetters(dc, place, record, mirrored);
    // In a world of their own the letters' units are as long as those of their height, so steps
    // along the line need the factor between the two.
    const double unit = world == dc.toDevice() ? 1 : place.along;
    double end = 0;
    for (const double advance : line.advances) {  // rounded so that they add up
        // Each step is the difference between two rounded ends, so errors don't pile up: three
        // steps of 2.4 make 7 together, where single ones would make 6. The exchange hands back
        // the old end while it stores the new one.
        const double from = std::exchange(end, end + place.logical(advance) * unit);
        record.advances.push_back(pixelAt(end) - pixelAt(from));
    }
    // The record needs one step for each character, so the list is brought to the length of the
    // text.
    record.advances.resize(record.text.size());
    dc.recorder->text(record, drawn, world);
}

std::u16string fromCodePage(LPCSTR text, int bytes) {
    // No character needs more places than it has bytes, so this is enough room. Then the text is
    // cut to what was converted; a failure gives an empty one.
    std::u16string wide(static_cast<std::size_t>(bytes), u'\0');
    wide.resize(static_cast<std::size_t>(
        std::max(MultiByteToWideChar(CP_ACP, 0, text, bytes, wide.data(), bytes), 0)));
    return wide;
}

// The last two numbers are logical units for one pixel of the font. They differ where the page's
// units aren't square; 1 gives the measures in pixels.
TEXTMETRICW metricsOf(const RealFont& font, const LOGFONTW& wanted, double unitsX, double unitsY) {
    const auto across = [&](double pixels) {
        return static_cast<LONG>(std::lround(pixels * font.stretch * unitsX));
    };
    const auto upright = [&](double pixels) { return static_cast<LONG>(std::lround(pixels * unitsY)); };
    TEXTMETRICW metrics = {};
    metrics.tmAscent = upright(font.ascent);
    metrics.tmHeight = upright(font.ascent + font.descent);
    // Taken as the difference, so that ascent and descent add up to the height. 10.4 and 3.4 give
    // 10 and 14 in all, hence 4, where rounding it alone would give 3.
    metrics.tmDescent = metrics.tmHeight - metrics.tmAscent;
    metrics.tmInternalLeading = std::max(metrics.tmHeight - upright(font.size), LONG{0});
    metrics.tmExternalLeading = upright(font.externalLeading);
    // At least 1 even for tiny fonts, since programs divide by it.
    metrics.tmAveCharWidth = std::max(across(font.averageWidth), LONG{1});
    metrics.tmMaxCharWidth = across(font.widestCharacter);
    metrics.tmWeight = font.font.weight() >= QFont::Bold ? FW_BOLD : FW_NORMAL;
    metrics.tmDigitizedAspectX = metrics.tmDigitizedAspectY = 96;
    metrics.tmFirstChar = 0x1E;
    metrics.tmLastChar = 0xFFFC;
    metrics.tmDefaultChar = 0x1F;
    metrics.tmBreakChar = u' ';
    metrics.tmItalic = wanted.lfItalic;
    metrics.tmUnderlined = wanted.lfUnderline;
    metrics.tmStruckOut = wanted.lfStrikeOut;
    // The lowest bit tells the opposite of its name: widths differ. Scalable fonts have the next two set.
    const bool fixed = font.font.family().contains(QLatin1String("Mono"));
    metrics.tmPitchAndFamily = static_cast<BYTE>(
        0x06 | (fixed ? FF_MODERN
                      : 0x01 | (font.font.family().contains(QLatin1String("Serif")) ? FF_ROMAN : FF_SWISS)));
    // A font with signs of its own tells so whatever was asked for. The default isn't a character
    // set that can be answered, so it becomes ANSI.
    metrics.tmCharSet = !font.signs.empty()                   ? SYMBOL_CHARSET
                        : wanted.lfCharSet == DEFAULT_CHARSET ? ANSI_CHARSET
                                                              : wanted.lfCharSet;
    return metrics;
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;

// Only keeps the wishes. The real font is looked for when text is measured or drawn, as its size
// depends on the context; an unknown face therefore doesn't fail here.
HFONT CreateFontIndirectW(const LOGFONTW* record) {
    if (!record) return nullptr;
    auto font = std::make_shared<Font>();
    font->font = *record;
    return openObject<HFONT>(std::move(font));
}

HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, LPCWSTR face) {
    // The three flags are compared with 0 first, because a value such as 256 would become 0 when
    // cut to a byte.
    const auto byte = [](DWORD value) { return static_cast<BYTE>(value); };
    LOGFONTW font = {height,
                     width,
                     escapement,
                     orientation,
                     weight,
                     byte(italic != 0),
                     byte(underline != 0),
                     byte(strikeOut != 0),
                     byte(charSet),
                     byte(outPrecision),
                     byte(clipPrecision),
                     byte(quality),
                     byte(pitchAndFamily),
                     {}};
    // At most 31 characters; the zeroed record supplies the ending zero. Without a face the name
    // stays empty.
    for (int i = 0; face && face[i] && i < LF_FACESIZE - 1; ++i) font.lfFaceName[i] = face[i];
    return CreateFontIndirectW(&font);
}

// Calls the visitor once for each face that fits and stops when it answers 0. The last answer is
// handed back, or 1 if no face fits.
int EnumFontFamiliesExW(HDC context, LOGFONTW* wanted, FONTENUMPROCW visit, LPARAM parameter, DWORD) {
    const auto dc = contextOf(context);
    if (!dc || !visit) return 0;
    // No record or an empty name means all faces.
    const std::u16string_view name = wanted ? std::u16string_view(wanted->lfFaceName) : std::u16string_view();
    int result = 1;
    for (const Face& face : faces()) {
        if (!name.empty() && name != face.name) continue;
        LOGFONTW font = {};
        // Each face is shown at one fixed height, measured with one pixel for a unit, so the
        // context's mapping has no part in it.
        font.lfHeight = 32;
        font.lfWeight = FW_NORMAL;
        font.lfCharSet = face.charSet;
        font.lfPitchAndFamily = face.pitchAndFamily;
        std::copy(face.name.begin(), face.name.end(), font.lfFaceName);
        const auto real = realFont(font, 1, false);
        // The width is known only after the real font has been found.
        font.lfWidth = real->averageWidth;
        const TEXTMETRICW metrics = metricsOf(*real, font, 1, 1);
        result = visit(&font, &metrics, TRUETYPE_FONTTYPE, parameter);
        if (result == 0) break;
    }
    return result;
}

// A missing or empty face visits all of them, as in the function above.
int EnumFontsW(HDC context, LPCWSTR face, FONTENUMPROCW visit, LPARAM parameter) {
    LOGFONTW wanted = {};
    wanted.lfCharSet = DEFAULT_CHARSET;
    for (int i = 0; face && face[i] && i < LF_FACESIZE - 1; ++i) wanted.lfFaceName[i] = face[i];
    return EnumFontFamiliesExW(context, &wanted, visit, parameter, 0);
}

BOOL TranslateCharsetInfo(DWORD* source, CHARSETINFO* information, DWORD flags) {
    struct Pair {
        UINT charSet, codePage;
        DWORD bit;
    };
    // Each row joins a character set with its code page and its bit in a font's signature: 204
    // goes with 1251 and 0x4.
    static constexpr Pair kPairs[] = {{ANSI_CHARSET, 1252, 0x1},
                                      {238, 1250, 0x2},
                                      {204, 1251, 0x4},
                                      {161, 1253, 0x8},
                                      {162, 1254, 0x10},
                                      {177, 1255, 0x20},
                                      {178, 1256, 0x40},
                                      {186, 1257, 0x80},
                                      {163, 1258, 0x100},
                                      {222, 874, 0x10000},
                                      {SHIFTJIS_CHARSET, 932, 0x20000},
                                      {GB2312_CHARSET, 936, 0x40000},
                                      {HANGUL_CHARSET, 949, 0x80000},
                                      {CHINESEBIG5_CHARSET, 950, 0x100000},
                                      {SYMBOL_CHARSET, 42, 0x80000000}};
    if (!information || (flags != TCI_SRCCHARSET && flags != TCI_SRCCODEPAGE)) return FALSE;
    // The number itself comes in the place of the pointer.
    const auto number = static_cast<UINT>(reinterpret_cast<std::uintptr_t>(source));
    for (const Pair& pair : kPairs) {
        // The flag decides which column is searched; the whole row is answered either way. Of the
        // signature only the first word for code pages is filled.
        if ((flags == TCI_SRCCHARSET ? pair.charSet : pair.codePage) != number) continue;
        *information = {pair.charSet, pair.codePage, {0, 0, 0, 0, pair.bit, 0}};
        return TRUE;
    }
    return FALSE;
}

BOOL GetTextMetricsW(HDC context, TEXTMETRICW* metrics) {
    const auto dc = contextOf(context);
    if (!dc || !metrics) return FALSE;
    // The scales are turned round here, from the font's pixels for a unit to units for a pixel.
    // Width and height each have their own.
    const TextPlace place = textPlace(*dc);
    *metrics = metricsOf(*place.font, dc->state.font->font, 1 / place.perUnit, 1 / place.perUnitUp);
    return TRUE;
}

BOOL GetTextExtentPoint32W(HDC context, LPCWSTR text, int characters, LPSIZE size) {
    const auto dc = contextOf(context);
    if (!dc || !size || characters < 0 || (!text && characters > 0)) return FALSE;
    const TextPlace place = textPlace(*dc);
    // Measured with the function that also places the letters for drawing, without given steps. No
    // characters are allowed, even with a null text. The width is rounded up below, but a trace
    // over a whole number doesn't count: 12.3 gives 13, 12.0004 stays 12.
    const double width = placed(*dc, place, {text, static_cast<std::size_t>(characters)}, 0, nullptr).width;
    const double height = (place.font->ascent + place.font->descent) / place.perUnitUp;
    // A part of a pixel needs the whole.
    *size = {static_cast<LONG>(std::ceil(place.logical(width) - 1e-3)),
             static_cast<LONG>(std::lround(height))};
    return TRUE;
}

// Answers the left and right edge of one letter in logical units, from the start of the line. The
// whole line is placed, because neighbours and direction have a say in where a letter stands. A
// letter beyond the end answers an empty place.
LetterPlace platform::draw::placeOfLetter(HDC context, std::u16string_view line, std::size_t letter,
                                          bool rightToLeft) {
    const auto dc = contextOf(context);
    if (!dc || letter >= line.size()) return {};
    const TextPlace place = textPlace(*dc);
    const PlacedText text = placed(*dc, place, line, rightToLeft ? ETO_RTLREADING : 0, nullptr);
    const double left = text.leftOf(letter), right = left + text.advances[letter];
    return {pixelAt(place.logical(left)), pixelAt(place.logical(right))};
}

BOOL ExtTextOutW(HDC context, int x, int y, UINT options, const RECT* area, LPCWSTR text, UINT characters,
                 const INT* advances) {
    const auto dc = contextOf(context);
    constexpr UINT kMost = 8192;
    if (!dc || (!text && characters > 0) || characters > kMost) return FALSE;
    // With this alignment x and y are ignored: text goes on at the current position.
    const bool onwards = dc->state.textAlign & TA_UPDATECP;
    const POINT reference = onwards ? dc->state.position : POINT{x, y};
    // A device may take the text over as it is. Then all the rest is left out: nothing is recorded
    // or drawn, and the position doesn't move.
    if (dc->device->takesText({text, characters}, reference, dc->state.font->font)) return TRUE;
    const RECT* const opaque = options & ETO_OPAQUE ? area : nullptr;
    // Placing and pressing are done before the ways part, so that record, path and screen get the
    // same line. Pressing may change both the place and the line.
    TextPlace place = textPlace(*dc);
    PlacedText line = placed(*dc, place, {text, characters}, options, advances);
    fitLetters(*dc, place, line, {text, characters}, options, advances);
    if (dc->recorder) {
        // The recorded steps are one for each letter, so the option that announces pairs has to
        // go.
        TextRecord record = {reference, options & ~ETO_PDY, area ? *area : RECT{}, {text, characters}, {}};
        record.graphicsMode = dc->state.plainText ? GM_COMPATIBLE : dc->state.graphicsMode;
        recordText(*dc, place, std::move(record), line);
    }
    // Comes before the test for a recorder: a path is gathered even in a context that records.
    if (dc->gathering) {
        gatherOutlines(*dc, place, line, dc->map(reference.x, reference.y));
    } else if (dc->recorder) {
        // Nothing is seen until it plays.
    } else if (Drawing drawing(*dc); drawing) {
        // Filled before the text and even without any, which lets programs paint plain rectangles
        // by this call.
        if (opaque)
            drawing.painter().fillRect(dc->mapRect(*opaque).translated(drawing.origin()),
                                       dc->paintColour(dc->state.backColour));
        if (characters > 0)
            drawPlaced(*dc, drawing, place, line, dc->map(reference.x, reference.y),
                       options & ETO_CLIPPED ? area : nullptr);
    }
    // The position moves whether the text was recorded, gathered or drawn.
    if (onwards) {
        advancePosition(*dc, place, line.width);
        // With an outer transform the letters may have been recorded in a world of their own, so
        // the new position is written down too.
        if (dc->state.outer) dc->record(Emr::MoveTo, {dc->state.position.x, dc->state.position.y});
    }
    return TRUE;
}

// A negative count is refused before the cast, which would make a huge number of it.
BOOL TextOutW(HDC context, int x, int y, LPCWSTR text, int characters) {
    return characters >= 0 &&
           ExtTextOutW(context, x, y, 0, nullptr, text, static_cast<UINT>(characters), nullptr);
}

// The count is in bytes, and the text may have fewer characters than that; so the length after the
// conversion is handed on.
BOOL TextOutA(HDC context, int x, int y, LPCSTR text, int bytes) {
    if (!text || bytes < 0) return FALSE;
    const std::u16string wide = fromCodePage(text, bytes);
    return TextOutW(context, x, y, wide.data(), static_cast<int>(wide.size()));
}

// Failure answers -1, since 0 is a real mode: left and top. The mode isn't checked, and its bits
// are read when text is placed.
UINT SetTextAlign(HDC context, UINT mode) {
    const auto dc = contextOf(context);
    if (!dc) return static_cast<UINT>(-1);
    dc->record(Emr::SetTextAlign, {mode});
    return std::exchange(dc->state.textAlign, mode);
}

// Failure needs a value that is no colour, because 0 is black.
COLORREF SetTextColor(HDC context, COLORREF colour) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    dc->record(Emr::SetTextColor, {colour});
    return std::exchange(dc->state.textColour, colour);
}

COLORREF GetTextColor(HDC context) {
    const auto dc = contextOf(context);
    return dc ? dc->state.textColour : CLR_INVALID;
}

// Used behind text in the opaque mode, and for the rectangle of ExtTextOutW whatever the mode is.
COLORREF SetBkColor(HDC context, COLORREF colour) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    dc->record(Emr::SetBkColor, {colour});
    return std::exchange(dc->state.backColour, colour);
}

// Decides only whether drawPlaced fills the ground behind the letters. 0 tells failure, as both
// modes are other numbers.
int SetBkMode(HDC context, int mode) {
    const auto dc = contextOf(context);
    if (!dc || (mode != TRANSPARENT && mode != OPAQUE)) return 0;
    dc->record(Emr::SetBkMode, {mode});
    return std::exchange(dc->state.backMode, mode);
}

int GetBkMode(HDC context) {
    const auto dc = contextOf(context);
    return dc ? dc->state.backMode : 0;
}
