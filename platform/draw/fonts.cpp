/*
 * Finds an installed font for a LOGFONTW, measures it, and turns text into glyph runs placed from
 * the baseline. realFont looks in a cache kept per thread and calls realise on a miss. placeText
 * swaps the letters of sign fonts for Unicode signs, then sets glyph after glyph where script and
 * font allow it, and otherwise leaves the line to QTextLayout. Widths are in the font's own
 * pixels: stretch is worked out here but not applied.
 */
#include "draw/fonts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include <QFontDatabase>
#include <QTextLayout>

#include "draw/device.h"
#include "draw/screen.h"
#include "kernel/text.h"

namespace platform::draw {
namespace {

// What the letters of sign fonts stand for, from the blank to the last one.
constexpr std::u16string_view kSymbol =
    u" !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ "
    u"                                "
    u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪"
    u" 〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭ ";
constexpr std::u16string_view kDingbats =
    u" ✏✂✁□□□□☎✆✉□□□□□□□□□□□⌛⌨□□□□□□✇✍□✌□□□☜☞☝☟□☺□☹□☠⚐⚑✈☼□❄✝✞✝✠✡☪☯□☸♈♉♊♋♌♍♎♏♐♑♒♓&&●❍■□□❑❒◆◆◆❖◆⌧□⌘❀✿“”□"
    u"⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿□□□□□□□□·•▪○○○◉◎○▪□▲✦★✶✴✹✵□⌖◇⌑◇✪✰□□□□□□□□□□□□□□□□□□□□□□□□□□□□□⌫⌦□➢□□□➲□□←→↑↓↖↗↙↘□"
    u"➔"
    u"□□□□□□⇦⇨⇧⇩⇔⇕⬀⬁⬃⬂□□✗✓☒☑□";
constexpr std::u16string_view kMoreDingbats =
    u" ✒✒□✏✄✂☎✆□□□□□□□□□□□□□□□□□□□□□☜☞"
    u"☚☛☜☞□□☝☟□□☝☟□□□✗✓☒☑☒☒⊗⊗⊘⊘&&&&‽‽‽"
    u"‽❧❧❧❧❧❧❧❧⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿□"
    u"☉○☽☾¶✝✝□□□□□□□□□□□□❧❧⋅••●○○○○⊙◉◎"
    u"◎▪■□□□□□▣▣▣▣◆◆◆◇◇◈◈◇◇◇◆◆◊◊◖◗□□■■"
    u"⬟⬠⬣⬢⬢⬡+++++++×××××××************"
    u"****✦✦✦★★★✶✶✶✵✵✵✴✴✴✹✹✹✺✺✺✺※⁂□□□□";
// An entry's place is its code less 0x20, so 224 entries reach from 0x20 to 0xFF. A character too
// many or too few shifts all that follow it.
static_assert(kSymbol.size() == 224 && kDingbats.size() <= 224 + 8 && kMoreDingbats.size() == 224);

struct Substitute {
    std::u16string_view face;
    std::initializer_list<const char*>
        installed;                   // the first that is there; with the same widths if possible
    std::u16string_view signs = {};  // of a sign font
};

const Substitute kSans{u"Arial", {"Liberation Sans", "DejaVu Sans"}};
const Substitute kSerif{u"Times New Roman", {"Liberation Serif", "DejaVu Serif"}};
const Substitute kMono{u"Courier New", {"Liberation Mono", "DejaVu Sans Mono"}};

const Substitute kSubstitutes[] = {
    kSans,
    kSerif,
    kMono,
    {u"Helvetica", {"Liberation Sans", "DejaVu Sans"}},
    {u"Arial Narrow", {"Liberation Sans Narrow", "DejaVu Sans Condensed", "Liberation Sans"}},
    {u"Times", {"Liberation Serif", "DejaVu Serif"}},
    {u"Courier", {"Liberation Mono", "DejaVu Sans Mono"}},
    {u"Consolas", {"Liberation Mono", "DejaVu Sans Mono"}},
    {u"Lucida Console", {"DejaVu Sans Mono", "Liberation Mono"}},
    {u"Fixedsys", {"Liberation Mono", "DejaVu Sans Mono"}},
    {u"Terminal", {"Liberation Mono", "DejaVu Sans Mono"}},
    {u"Verdana", {"DejaVu Sans", "Liberation Sans"}},
    {u"Calibri", {"Carlito", "Liberation Sans"}},
    {u"Cambria", {"Caladea", "Liberation Serif"}},
    {u"Georgia", {"Gelasio", "DejaVu Serif", "Liberation Serif"}},
    {u"Garamond", {"Liberation Serif", "DejaVu Serif"}},
    {u"Palatino Linotype", {"Liberation Serif", "DejaVu Serif"}},
    {u"Book Antiqua", {"Liberation Serif", "DejaVu Serif"}},
    {u"Symbol", {"DejaVu Sans"}, kSymbol},
    {u"Wingdings", {"DejaVu Sans"}, kDingbats},
    {u"Wingdings 2", {"DejaVu Sans"}, kMoreDingbats},
};

// Tries the table by name, then goes by pitch and family. For unknown names pitch comes first:
// FIXED_PITCH with FF_ROMAN gives kMono, not kSerif. The result refers to static data, so its
// address may be kept.
const Substitute& substituteFor(std::u16string_view face, BYTE pitchAndFamily) {
    for (const Substitute& one : kSubstitutes)
        if (equalNoCase(one.face, face)) return one;
    constexpr BYTE kFamily = 0xF0;
    if (face.empty() || face == u"System") return (pitchAndFamily & 3) == FIXED_PITCH ? kMono : kSans;
    if ((pitchAndFamily & 3) == FIXED_PITCH || (pitchAndFamily & kFamily) == FF_MODERN) return kMono;
    return (pitchAndFamily & kFamily) == FF_ROMAN ? kSerif : kSans;
}

bool installed(const QString& family) {
    // Asked for once, at the first call; families that come later are not found.
    static const QStringList all = QFontDatabase::families();
    return all.contains(family, Qt::CaseInsensitive);
}

// Leaves substitute untouched when the face itself is installed; realise takes the null it passed
// as the sign that nothing stands in. If no name in the row is installed, the first is returned
// all the same.
QString installedFamily(const LOGFONTW& font, const Substitute*& substitute) {
    const std::u16string face(font.lfFaceName,
                              std::find(std::begin(font.lfFaceName), std::end(font.lfFaceName), u'\0'));
    const QString own = QString::fromStdU16String(face);
    if (!own.isEmpty() && installed(own)) return own;
    substitute = &substituteFor(face, font.lfPitchAndFamily);
    for (const char* const family : substitute->installed)
        if (installed(QString::fromLatin1(family))) return QString::fromLatin1(family);
    return QString::fromLatin1(*substitute->installed.begin());
}

/// The mean over running text: a blank and the small letters by how often they come.
double averageWidth(const RealFont& font) {
    // Shares in thousandths, from a to z: they add up to 834, and with the blank's 166 to 1000.
    constexpr int kShares[] = {64, 14, 27, 35, 100, 20, 14, 42, 63, 3,  6, 35, 20,
                               56, 56, 17, 4,  49,  56, 71, 31, 10, 18, 3, 18, 2};
    double sum = font.glyphOf(u' ').advance * 166;
    for (int i = 0; i < 26; ++i) sum += font.glyphOf(static_cast<char16_t>(u'a' + i)).advance * kShares[i];
    return sum / 1000;
}

std::shared_ptr<const RealFont> realise(const LOGFONTW& wanted, double scale, bool plain) {
    auto real = std::make_shared<RealFont>();
    const Substitute* substitute = nullptr;
    QFont font(installedFamily(wanted, substitute));
    if (substitute) real->signs = substitute->signs;
    real->stands = substitute != nullptr;
    font.setWeight(wanted.lfWeight > 550 ? QFont::Bold : QFont::Normal);
    font.setItalic(wanted.lfItalic != 0);
    font.setKerning(false);
    font.setHintingPreference(scale == 1 ? QFont::PreferVerticalHinting : QFont::PreferNoHinting);
    if (plain) font.setStyleStrategy(QFont::NoAntialias);

    // Heights below zero are those of the em, others of the whole cell.
    const LONG height = wanted.lfHeight ? wanted.lfHeight : usualHeight(screenCapability(LOGPIXELSY));
    double size = std::abs(static_cast<double>(height)) * scale;
    if (wanted.lfHeight >= 0) {
        // The em for a cell height follows from the font measured at 1000 pixels: if ascent and
        // descent make 1150 there, a wanted 20 gives 20 * 1000 / 1150 = 17.39. Height 0 comes this
        // way too.
        font.setPixelSize(1000);
        const QRawFont large = QRawFont::fromFont(font);
        size = size * 1000 / std::max(large.ascent() + large.descent(), 1.0);
    }
    size = std::clamp(size, 1.0, 5000.0);
    font.setPixelSize(std::max(qRound(size), 1));
    real->raw = QRawFont::fromFont(font);
    // On screen a size got from a cell is rounded for good, 17.39 to 17. At other scales the
    // fraction stays: QFont takes whole pixels only, so 33.5 makes a font of 34 whose raw is set
    // back to 33.5.
    if (scale == 1 && wanted.lfHeight >= 0) size = std::max(qRound(size), 1);
    if (std::abs(size - font.pixelSize()) > 0.01) real->raw.setPixelSize(size);
    real->font = font;
    real->size = size;
    const QRawFont& raw = real->raw;
    // The 0.05 keeps a tiny excess from costing a pixel: 15.03 gives 15, but 15.2 gives 16.
    real->ascent = static_cast<int>(std::ceil(raw.ascent() - 0.05));
    real->descent = static_cast<int>(std::ceil(raw.descent() - 0.05));
    if (wanted.lfHeight > 0) {  // the cell is as high as wanted
        const int cell = qRound(std::clamp(wanted.lfHeight * scale, 1.0, 10'000.0));
        // Ascent takes what the rounded descent leaves, so both make the cell exactly: 20 with a
        // descent of 3.6 gives 4 and 16. The min keeps ascent from falling below zero.
        real->descent = std::min(qRound(raw.descent()), cell);
        real->ascent = cell - real->descent;
    }
    real->externalLeading = qRound(std::max(raw.leading(), 0.0));
    // Calls glyphOf, which remembers advances, so raw must have its final size by now.
    const double average = averageWidth(*real);
    real->averageWidth = std::max(qRound(average), 1);
    real->widestCharacter = std::max(static_cast<int>(std::ceil(raw.maxCharWidth())), real->averageWidth);
    // Measured against the unrounded average: a width of 10 at scale 1 and an average of 8 give
    // 1.25. The sign of lfWidth does not count.
    if (wanted.lfWidth != 0 && average > 0)
        real->stretch =
            std::clamp(std::abs(static_cast<double>(wanted.lfWidth)) * scale / average, 0.01, 100.0);
    return real;
}

/// Scripts whose letters join, stack or run from right to left need more than one glyph after the other.
bool simple(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t c) {
        // Left out are, among others, control characters, combining marks from 0x0300, everything
        // from 0x0590 to 0x1DFF, the direction marks around 0x200E and 0x202A, and surrogates,
        // each only half a character.
        return c >= 0x20 && (c < 0x0300 || (c >= 0x0370 && c < 0x0590) || (c >= 0x1E00 && c < 0x200B) ||
                             (c >= 0x2010 && c < 0x2028) || (c >= 0x2030 && c < 0x2060) ||
                             (c >= 0x2070 && c < 0xA000) || (c >= 0xAC00 && c < 0xD7A4));
    });
}

// Letters of sign fonts come as plain codes or moved up to 0xF000: 0xF061 becomes 0x61, and entry
// 0x41 of kSymbol is α. Codes outside the table stay. The length stays too, so advances given by
// index still fit.
std::u16string meaning(const RealFont& font, std::u16string_view text) {
    std::u16string result(text);
    if (font.signs.empty()) return result;
    for (char16_t& c : result) {
        const unsigned code = (c & 0xFF00) == 0xF000 ? c & 0xFF : c;
        if (code >= 0x20 && code - 0x20 < font.signs.size()) c = font.signs[code - 0x20];
    }
    return result;
}

QGlyphRun runOf(const QRawFont& raw, const QList<quint32>& glyphs, const QList<QPointF>& positions) {
    QGlyphRun run;
    run.setRawFont(raw);
    run.setGlyphIndexes(glyphs);
    run.setPositions(positions);
    return run;
}

// Sets the glyphs side by side from x = 0 and leaves lefts empty, which tells leftOf to add up
// advances. given may be shorter than the glyphs; those beyond it keep their own advance.
PlacedText placeOneByOne(const RealFont& font, std::span<const RealFont::Glyph> glyphs, bool whole,
                         std::span<const double> given) {
    PlacedText placed;
    QList<quint32> indexes(static_cast<qsizetype>(glyphs.size()));
    QList<QPointF> positions(indexes.size());
    quint32* index = indexes.data();
    QPointF* position = positions.data();
    placed.advances.reserve(glyphs.size());
    // A blank only takes room. On a document's page it would cost as much as any letter.
    const quint32 blank = font.glyphOf(u' ').index;
    for (const RealFont::Glyph& glyph : glyphs) {
        // Index and position move on only for glyphs that are drawn, advances for each one: "a b"
        // gives two positions and three advances, with b placed after the blank's room.
        if (glyph.index != blank) {
            *index++ = glyph.index;
            *position++ = {placed.width, 0};
        }
        const std::size_t at = placed.advances.size();
        const double own = whole ? std::round(glyph.advance) : glyph.advance;
        placed.advances.push_back(at < given.size() ? given[at] : own);
        placed.width += placed.advances.back();
    }
    indexes.resize(index - indexes.data());
    positions.resize(indexes.size());
    placed.runs.push_back(runOf(font.raw, indexes, positions));
    return placed;
}

/// Empty when the font lacks one.
std::vector<RealFont::Glyph> glyphsOf(const RealFont& font, std::u16string_view characters) {
    std::vector<RealFont::Glyph> glyphs;
    glyphs.reserve(characters.size());
    for (const char16_t character : characters) {
        glyphs.push_back(font.glyphOf(character));
        // One gap voids all, and callers notice by comparing sizes. Empty text gives an empty
        // result too, but there the sizes agree.
        if (glyphs.back().index == 0) return {};
    }
    return glyphs;
}

struct Extent {
    double left, width;
};

/// Where a character is seen. Its neighbour's edge won't do: where the direction changes, that lies
/// elsewhere. What joins the letter before it, as accents and vowel points do, takes no room of its own.
Extent extentOf(const QTextLayout& layout, int character) {
    // Steps over a whole cluster, so the box covers a letter with its accents. For e followed by a
    // combining accent, character 0 gets the full width and character 1 gets 0, so the sum counts
    // the cluster once.
    const int next = layout.nextCursorPosition(character);
    QRectF box;
    for (const QGlyphRun& run : layout.glyphRuns(character, next - character)) box |= run.boundingRect();
    return {box.left(), layout.isValidCursorPosition(character) ? box.width() : 0};
}

/// Lets the graphics library choose, join and order glyphs, from other fonts where this one has none.
PlacedText placeLayout(const RealFont& font, const QString& text, bool whole, bool rightToLeft,
                       std::span<const double> given) {
    PlacedText placed;
    QTextLayout layout(text, font.font);
    QTextOption option;
    option.setTextDirection(rightToLeft ? Qt::RightToLeft : Qt::LayoutDirectionAuto);
    layout.setTextOption(option);
    // Without the cache the layout drops most of its data at endLayout, though the glyph runs are
    // asked for again and again below.
    layout.setCacheEnabled(true);
    layout.beginLayout();
    QTextLine line = layout.createLine();
    line.setNumColumns(static_cast<int>(text.size()));
    layout.endLayout();
    for (int i = 0; i < text.size(); ++i) {
        const Extent own = extentOf(layout, i);
        const auto at = static_cast<std::size_t>(i);
        placed.lefts.push_back(own.left);
        placed.advances.push_back(at < given.size() ? given[at] : own.width);
        placed.width += placed.advances.back();
    }
    if (given.empty() && whole) placed.width = std::ceil(line.naturalTextWidth());
    // Given advances stretch or squeeze the line as a whole: joined letters stay joined.
    const double natural = line.naturalTextWidth();
    // Given advances of 60 in all against a natural 50 make 1.2, so a glyph at 10 moves to 12.
    // Glyphs are moved, not widened.
    const double stretch = given.empty() || natural <= 0 ? 1 : placed.width / natural;
    for (double& left : placed.lefts) left *= stretch;
    for (QGlyphRun run : layout.glyphRuns()) {
        QList<QPointF> positions = run.positions();
        // The layout counts y from the top of the line; taking off the ascent puts the baseline at
        // 0, as in placeOneByOne.
        for (QPointF& position : positions) position = {position.x() * stretch, position.y() - line.ascent()};
        run.setPositions(positions);
        placed.runs.push_back(run);
    }
    return placed;
}

}  // namespace

// A failed look-up is stored too, as a Glyph with index 0, so the font is asked once for each
// character. The stores change in a const method without a lock, so a RealFont must stay on one
// thread.
RealFont::Glyph RealFont::glyphOf(char16_t character) const {
    auto& known = character < usual_.size() ? usual_[character] : others_[character];
    if (!known) {
        const auto index = raw.glyphIndexesForString(QString(QChar(character)));
        const auto advance = raw.advancesForGlyphIndexes(index);
        known =
            index.size() == 1 && advance.size() == 1 ? Glyph{index.first(), advance.first().x()} : Glyph{};
    }
    return *known;
}

// The key is the raw bytes of the LOGFONTW with scale and plain. Angles, underline and strikeout,
// which realise does not read, are cleared, and so is whatever follows the name's end; otherwise
// like fonts would be made twice. A field that realise comes to read must stay in the key.
std::shared_ptr<const RealFont> realFont(const LOGFONTW& font, double scale, bool plain) {
    ensureGraphics();
    LOGFONTW key = font;
    key.lfEscapement = key.lfOrientation = 0;
    key.lfUnderline = key.lfStrikeOut = 0;
    const auto end = std::find(std::begin(key.lfFaceName), std::end(key.lfFaceName), u'\0');
    std::fill(end, std::end(key.lfFaceName), u'\0');
    std::string bytes(reinterpret_cast<const char*>(&key), sizeof key);
    bytes.append(reinterpret_cast<const char*>(&scale), sizeof scale).push_back(plain ? 1 : 0);
    thread_local std::unordered_map<std::string, std::shared_ptr<const RealFont>> known;
    constexpr std::size_t kMost = 256;
    if (const auto found = known.find(bytes); found != known.end()) return found->second;
    // A full cache is emptied as a whole; fonts still in use live on through their shared_ptr.
    if (known.size() >= kMost) known.clear();
    return known[bytes] = realise(font, scale, plain);
}

PlacedText placeText(const RealFont& font, std::u16string_view text, bool whole, bool rightToLeft,
                     std::span<const double> advances) {
    std::u16string characters = meaning(font, text);
    std::ranges::replace(characters, u'\t', u' ');  // who wants columns places them himself
    if (!rightToLeft && simple(characters))
        if (const auto glyphs = glyphsOf(font, characters); glyphs.size() == characters.size())
            return placeOneByOne(font, glyphs, whole, advances);
    return placeLayout(font, QString::fromStdU16String(characters), whole, rightToLeft, advances);
}

PlacedText placeInOrder(const RealFont& font, std::u16string_view characters, bool whole,
                        std::span<const double> advances) {
    // Does not ask simple, so letters already in the order seen are not turned round again. Only
    // when the font lacks a glyph does placeText take over.
    const auto glyphs = glyphsOf(font, characters);
    return glyphs.size() == characters.size() ? placeOneByOne(font, glyphs, whole, advances)
                                              : placeText(font, characters, whole, false, advances);
}

PlacedText placeGlyphs(const RealFont& font, std::u16string_view glyphs, bool whole,
                       std::span<const double> advances) {
    const QList<quint32> indexes(glyphs.begin(), glyphs.end());
    const auto advance = font.raw.advancesForGlyphIndexes(indexes);
    std::vector<RealFont::Glyph> all;
    for (qsizetype i = 0; i < indexes.size(); ++i) all.push_back({indexes[i], advance[i].x()});
    return placeOneByOne(font, all, whole, advances);
}

const std::vector<Face>& faces() {
    static const std::vector<Face> all = {
        {u"Arial", VARIABLE_PITCH | FF_SWISS, ANSI_CHARSET},
        {u"Courier New", FIXED_PITCH | FF_MODERN, ANSI_CHARSET},
        {u"Symbol", VARIABLE_PITCH | FF_ROMAN, SYMBOL_CHARSET},
        {u"Tahoma", VARIABLE_PITCH | FF_SWISS, ANSI_CHARSET},
        {u"Times New Roman", VARIABLE_PITCH | FF_ROMAN, ANSI_CHARSET},
        {u"Verdana", VARIABLE_PITCH | FF_SWISS, ANSI_CHARSET},
        {u"Wingdings", VARIABLE_PITCH | FF_DONTCARE, SYMBOL_CHARSET},
    };
    return all;
}

int letterWidth(HDC context) {
    constexpr std::u16string_view kLetters = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    SIZE extent{};
    GetTextExtentPoint32W(context, kLetters.data(), static_cast<int>(kLetters.size()), &extent);
    // The 52 letters over 26 give the width of two; adding 1 before halving rounds up: 390 makes
    // 15, then 8 for an exact 7.5.
    return (extent.cx / 26 + 1) / 2;
}

}  // namespace platform::draw
