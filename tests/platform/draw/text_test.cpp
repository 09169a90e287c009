// Text: measures that layouts depend on, where it lands, and how it breaks.
#include <gtest/gtest.h>

#include <set>
#include <string>

#include "draw/glyph_numbers.h"
#include "kernel/text.h"
#include "sheet.h"
#include "testing/drawing.h"

namespace {

// Draws and measures text with a font that stays selected for one scope, and checks the results
// mostly by comparing whole sheets, the box of dark pixels or single pixels. The font is made and
// selected on construction; at the end the earlier one is put back before it is deleted. It must
// therefore be declared after the sheet whose context it uses, so that it goes first. Exact rows
// are compared only between drawings made here, never with fixed pictures, while positions are
// checked with some room to spare.
class Chosen {
public:
    Chosen(HDC dc, int height, const WCHAR* face, int escapement = 0)
        : dc_(dc),
          font_(CreateFontW(height, 0, escapement, escapement, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, 0, face)),
          old_(SelectObject(dc, font_)) {}
    ~Chosen() {
        SelectObject(dc_, old_);
        DeleteObject(font_);
    }

private:
    // The members are initialised in this order, and it matters: the font has to exist before it
    // is selected, and selecting it yields the old one.
    HDC dc_;
    HFONT font_;
    HGDIOBJ old_;
};

}  // namespace

TEST(Text, IsMeasuredInWholePixelsThatAddUp) {
    const Sheet sheet;
    TEXTMETRICW metrics = {};
    {
        const Chosen cell(sheet.dc, 20, u"Arial");
        ASSERT_TRUE(GetTextMetricsW(sheet.dc, &metrics));
        EXPECT_EQ(metrics.tmHeight, 20) << "heights above 0 are those of the cell";
    }
    const Chosen font(sheet.dc, -20, u"Arial");
    GetTextMetricsW(sheet.dc, &metrics);
    EXPECT_EQ(metrics.tmHeight - metrics.tmInternalLeading, 20) << "heights below 0 are those of the letters";
    EXPECT_EQ(metrics.tmHeight, metrics.tmAscent + metrics.tmDescent);
    SIZE whole = {}, part = {}, rest = {};
    GetTextExtentPoint32W(sheet.dc, u"Hamburg", 7, &whole);
    GetTextExtentPoint32W(sheet.dc, u"Ham", 3, &part);
    GetTextExtentPoint32W(sheet.dc, u"burg", 4, &rest);
    // Holds only if each letter's width is rounded by itself and nothing is taken off between the
    // 'm' and the 'b'.
    EXPECT_EQ(whole.cx, part.cx + rest.cx);
    EXPECT_EQ(whole.cy, metrics.tmHeight);

    // Replaces the chosen font for the rest of the test; the destructor still puts back the one it
    // had found.
    SelectObject(sheet.dc, GetStockObject(DEFAULT_GUI_FONT));
    GetTextMetricsW(sheet.dc, &metrics);
    EXPECT_EQ(metrics.tmHeight, 13) << "dialog templates are laid out for this font";
}

TEST(Text, LooksAsItsFontSays) {
    // A set keeps equal pictures once, so five entries mean that no two of these fonts look alike.
    std::set<std::string> looks;
    // The bare -18 fills the first member, the height, and leaves the others 0.
    for (const LOGFONTW& font : {LOGFONTW{-18},
                                 {.lfHeight = -18, .lfWeight = FW_BOLD},
                                 {.lfHeight = -18, .lfItalic = TRUE},
                                 {.lfHeight = -18, .lfUnderline = TRUE},
                                 {.lfHeight = -18, .lfStrikeOut = TRUE}}) {
        const Sheet sheet(40, 24);
        const HFONT chosen = CreateFontIndirectW(&font);
        const HGDIOBJ before = SelectObject(sheet.dc, chosen);
        TextOutW(sheet.dc, 2, 0, u"Hi", 2);
        // The text is already in the bitmap, so the font can go before the rows are read.
        SelectObject(sheet.dc, before);
        DeleteObject(chosen);
        looks.insert(sheet.rows());
    }
    EXPECT_EQ(looks.size(), 5u);
}

TEST(Text, ShowsTheSignsOfSignFonts) {
    const auto drawn = [](const WCHAR* face, WCHAR letter) {
        const Sheet sheet(24, 24);
        const Chosen font(sheet.dc, -18, face);
        TextOutW(sheet.dc, 2, 0, &letter, 1);
        return sheet.rows();
    };
    const struct {
        const WCHAR* face;
        WCHAR letter, sign;
    } cases[] = {{u"Symbol", u'a', u'α'}, {u"Wingdings", u'J', u'☺'}, {u"Wingdings 2", u'P', u'✓'}};
    for (const auto& one : cases)
        EXPECT_EQ(drawn(one.face, one.letter), drawn(u"DejaVu Sans", one.sign)) << platform::toUtf8(one.face);
}

TEST(Text, LandsWhereItsAlignmentSays) {
    const struct {
        UINT align;
        // Ink counts as left or right of the point only beyond 5 pixels, and as above or below
        // only beyond 2, so that the blank edges of letters and smoothing don't decide.
        bool left, right, above, below;  // of the point (60, 40)
    } kCases[] = {{TA_LEFT | TA_TOP, false, true, false, true},
                  {TA_RIGHT | TA_BOTTOM, true, false, true, false},
                  {TA_CENTER | TA_BASELINE, true, true, true, false}};
    for (const auto& one : kCases) {
        const Sheet sheet(120, 80);
        const Chosen font(sheet.dc, -16, u"Arial");
        SetTextAlign(sheet.dc, one.align);
        TextOutW(sheet.dc, 60, 40, u"HEX", 3);
        const RECT ink = inkOf(sheet);
        EXPECT_EQ(ink.left < 55, one.left) << one.align;
        EXPECT_EQ(ink.right > 65, one.right) << one.align;
        EXPECT_EQ(ink.top < 38, one.above) << one.align;
        EXPECT_EQ(ink.bottom > 42, one.below) << one.align;
    }
    const Sheet turned(80, 80);
    // Angles are in tenths of a degree: 900 turns the line by a quarter, and it climbs from (20,
    // 70). That makes the ink tall and narrow, with nothing below its start.
    const Chosen upwards(turned.dc, -16, u"Arial", 900);
    TextOutW(turned.dc, 20, 70, u"HEXEN", 5);
    const RECT ink = inkOf(turned);
    EXPECT_GT(ink.bottom - ink.top, 2 * (ink.right - ink.left));
    EXPECT_LE(ink.bottom, 71);
}

TEST(Text, FillsClipsAndSpreads) {
    const Sheet sheet(60, 20);
    const Chosen font(sheet.dc, -12, u"Arial");
    SetBkColor(sheet.dc, kRed);
    const RECT box = {5, 2, 25, 18};
    // The ten letters are wider than the box, so they run into its right edge. The box takes
    // columns 5 to 24 and rows 2 to 17; column 25 and row 18 must stay white.
    ExtTextOutW(sheet.dc, 6, 3, ETO_OPAQUE | ETO_CLIPPED, &box, u"HHHHHHHHHH", 10, nullptr);
    EXPECT_EQ(GetPixel(sheet.dc, 5, 2), kRed);
    EXPECT_EQ(GetPixel(sheet.dc, 25, 10), kWhite);
    EXPECT_EQ(GetPixel(sheet.dc, 10, 18), kWhite);

    PatBlt(sheet.dc, 0, 0, 60, 20, WHITENESS);
    // Otherwise the red background would count as ink in the box measured below.
    SetBkMode(sheet.dc, TRANSPARENT);
    // The first advance puts the second letter 40 pixels on, so ink is expected near the left edge
    // and beyond column 40.
    const INT advances[] = {40, 10};
    ExtTextOutW(sheet.dc, 0, 2, 0, nullptr, u"II", 2, advances);
    const RECT ink = inkOf(sheet);
    EXPECT_LT(ink.left, 5);
    EXPECT_GT(ink.right, 40);
}

TEST(Text, JoinsPathsAsOutlines) {
    const Sheet direct(80, 40), clipped(80, 40);
    for (const Sheet* sheet : {&direct, &clipped}) {
        const Chosen font(sheet->dc, -30, u"Arial");
        // Text within a path is gathered rather than painted, so red shouldn't show; the clipped
        // sheet gets its letters from the black fill through the clip.
        SetTextColor(sheet->dc, sheet == &direct ? kBlack : kRed);
        if (sheet == &clipped) BeginPath(sheet->dc);
        TextOutW(sheet->dc, 5, 2, u"HL", 2);
        if (sheet == &direct) continue;
        EndPath(sheet->dc);
        SelectClipPath(sheet->dc, RGN_COPY);
        PatBlt(sheet->dc, 0, 0, 80, 40, BLACKNESS);
    }
    // Two sheets left empty would also match each other, so the direct one must show its letters
    // first.
    EXPECT_GT(inkOf(direct).right, 40);
    EXPECT_LT(platform::differingPixels(platform::pictureOf(direct.bitmap),
                                        platform::pictureOf(clipped.bitmap), 160),
              60);
}

/// Hebrew with a number and a Latin word in it.
TEST(Text, TakesNoMoreRoomWhereItsDirectionChanges) {
    const Sheet sheet(200, 40);
    const Chosen font(sheet.dc, -20, u"DejaVu Sans");
    const auto width = [&](std::u16string_view text) {
        SIZE size = {};
        GetTextExtentPoint32W(sheet.dc, text.data(), static_cast<int>(text.size()), &size);
        return size.cx;
    };
    // The pieces are measured one by one, with the three blanks between them; the whole line may
    // differ by 6 pixels at most.
    const int parts = width(u"עמוד") + width(u"123") + width(u"מתוך") + width(u"PDF") + 3 * width(u" ");
    EXPECT_NEAR(width(u"עמוד 123 מתוך PDF"), parts, 6);
}

/// For one line, or for all that follow.
TEST(Text, ReadsFromTheRightWhereItIsSaidTo) {
    constexpr UINT kAlignedFromRight = 0x100;
    const auto drawn = [](UINT options, UINT align) {
        const Sheet sheet(120, 30);
        const Chosen font(sheet.dc, -16, u"DejaVu Sans");
        SetTextAlign(sheet.dc, align);
        ExtTextOutW(sheet.dc, 5, 5, options, nullptr, u"PDF, אב 12", 10, nullptr);
        return sheet.rows();
    };
    const std::string fromRight = drawn(ETO_RTLREADING, 0);
    // Without this, an option that did nothing would still pass the next check.
    EXPECT_NE(fromRight, drawn(0, 0));
    EXPECT_EQ(fromRight, drawn(0, kAlignedFromRight));
}

/// Recorded, each letter has a width of its own: also where the direction changes, or accents and vowel
/// points stand on others.
TEST(Text, TakesTheSameRoomRecorded) {
    for (const std::u16string_view line :
         {u"עמוד 123 מתוך PDF", u"Re\u0301sume\u0301 de Rene\u0301", u"שָׁלוֹם עולם", u"\tTotal"}) {
        const Sheet sheet(200, 40), played(200, 40);
        const Chosen font(sheet.dc, -20, u"DejaVu Sans");
        const HDC recording = CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
        // The recording has a context of its own with a default font, so it is given the sheet's,
        // which Chosen goes on owning.
        SelectObject(recording, GetCurrentObject(sheet.dc, OBJ_FONT));
        for (const HDC dc : {sheet.dc, recording})
            TextOutW(dc, 0, 5, line.data(), static_cast<int>(line.size()));
        // Ends the recording context and returns the metafile, which has to be deleted separately.
        const HENHMETAFILE metafile = CloseEnhMetaFile(recording);
        ENHMETAHEADER header = {};
        GetEnhMetaFileHeader(metafile, sizeof header, &header);
        // The bounds in the header include their last pixel and a RECT does not, hence the 1 added
        // to each. A place of another size would stretch the picture.
        const RECT place = {0, 5, header.rclBounds.right + 1, header.rclBounds.bottom + 1};
        PlayEnhMetaFile(played.dc, metafile, &place);
        // Keeps two blank sheets from passing as equal.
        EXPECT_GT(inkOf(sheet).right, 50) << platform::toUtf8(line);
        EXPECT_LT(platform::differingPixels(platform::pictureOf(sheet.bitmap),
                                            platform::pictureOf(played.bitmap), 160),
                  100)
            << platform::toUtf8(line);
        DeleteEnhMetaFile(metafile);
    }
}

/// A line reads from the right when its first letter does, or when it is said to.
TEST(DrawText, MarksLettersWhereTheyAreSeen) {
    const Sheet sheet(200, 40);
    const Chosen font(sheet.dc, -20, u"DejaVu Sans");
    TEXTMETRICW metrics = {};
    GetTextMetricsW(sheet.dc, &metrics);
    // Draws the line at the top of a cleared sheet and returns the first column with pure black
    // just under the baseline, where the line under the marked letter runs. Returns 200 if there
    // is none.
    const auto mark = [&](const char16_t* text, UINT format) {
        PatBlt(sheet.dc, 0, 0, 200, 40, WHITENESS);
        RECT area = {0, 0, 200, 40};
        DrawTextW(sheet.dc, text, -1, &area, DT_SINGLELINE | format);
        int x = 0;
        while (x < 200 && GetPixel(sheet.dc, x, metrics.tmAscent + 1) != kBlack) ++x;
        return x;
    };
    // The Hebrew letter comes first and the line runs from the right, so its mark is seen far from
    // the left edge, behind the number and the second letter.
    EXPECT_GT(mark(u"&אב 12", 0), 40);
    // In the same kind of line the number comes last and is seen at the far left.
    EXPECT_LT(mark(u"אב &12", 0), 5);
    EXPECT_LT(mark(u"&AB 12", 0), 5);
    // The Latin letter alone would make the line run from the left; with the option, the Hebrew
    // word is seen to the left of it.
    EXPECT_GT(mark(u"&AB, אב", DT_RTLREADING), 30);
}

TEST(DrawText, BreaksMeasuresAndMarks) {
    const Sheet sheet(200, 60);
    SelectObject(sheet.dc, GetStockObject(DEFAULT_GUI_FONT));
    RECT area = {10, 10, 90, 10};
    // The text breaks into two lines of 13 pixels within a width of 80; the 26 returned is the
    // height, so the bottom moves from 10 to 36.
    EXPECT_EQ(DrawTextW(sheet.dc, u"one two three four five", -1, &area, DT_CALCRECT | DT_WORDBREAK), 26);
    EXPECT_EQ(area.bottom, 36);
    EXPECT_LE(area.right, 90);

    // The mark takes no room and comes back as a line under its letter.
    SIZE plain = {};
    GetTextExtentPoint32W(sheet.dc, u"Save & go", 9, &plain);
    area = {0, 0, 0, 0};
    // A single '&' marks the next letter and a double one stands for itself, so this is as wide as
    // "Save & go".
    DrawTextW(sheet.dc, u"&Save && go", -1, &area, DT_CALCRECT | DT_SINGLELINE);
    EXPECT_EQ(area.right, plain.cx);
    area = {0, 0, 200, 20};
    DrawTextW(sheet.dc, u"&Il", -1, &area, DT_SINGLELINE);
    // Row 11 runs just below the letters. The line under the 'I' crosses column 1 and has ended by
    // column 5.
    EXPECT_EQ(GetPixel(sheet.dc, 1, 11), kBlack);
    EXPECT_NE(GetPixel(sheet.dc, 5, 11), kBlack);

    PatBlt(sheet.dc, 0, 0, 200, 60, WHITENESS);
    area = {0, 0, 40, 60};
    DrawTextW(sheet.dc, u"lllllll lllllll", -1, &area, DT_RIGHT | DT_WORDBREAK);
    EXPECT_GE(inkOf(sheet).right, 38) << "the blank at the break takes no room";
    PatBlt(sheet.dc, 0, 0, 200, 60, WHITENESS);

    area = {0, 0, 40, 60};
    DrawTextW(sheet.dc, u"low", -1, &area, DT_SINGLELINE | DT_BOTTOM);
    EXPECT_GT(inkOf(sheet).top, 45);
    PatBlt(sheet.dc, 0, 0, 200, 60, WHITENESS);

    area = {0, 20, 60, 60};
    DrawTextW(sheet.dc, u"A name far too long for its place", -1, &area,
              DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOCLIP);
    EXPECT_LE(inkOf(sheet).right, 60);
}

/// Labels of usual lengths leave two tabs behind them at the same place.
TEST(DrawText, AlignsColumnsBehindTabs) {
    const Sheet sheet(10, 10);
    // Only calculates, so the size of the sheet doesn't matter, and the right side is the width
    // because the box starts at 0.
    const auto width = [&](const char16_t* text) {
        RECT area{};
        DrawTextW(sheet.dc, text, -1, &area, DT_CALCRECT | DT_EXPANDTABS);
        return area.right;
    };
    // Both sizes must agree, as the distance between tab stops has to grow with the font.
    for (const int height : {-12, -24}) {
        const HFONT font =
            CreateFontW(height, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"MS Shell Dlg");
        const HGDIOBJ before = SelectObject(sheet.dc, font);
        // The widths are equal only if both labels end between the same two stops, since the tabs
        // and the number behind them are the same.
        EXPECT_EQ(width(u"Black render dpi:\t\t600"), width(u"Color output:\t\t600"));
        SelectObject(sheet.dc, before);
        DeleteObject(font);
    }
}

TEST(Glyphs, AreTakenBackToCharacters) {
    // The numbers belong to the face: 'H' is 0x002B here and 0x002C in Calibri below.
    EXPECT_EQ(platform::draw::charactersOfGlyphs(u"Arial", u"\x002B\x0048\x0057\x0101"), u"Het\u0111");
    EXPECT_EQ(platform::draw::charactersOfGlyphs(u"Calibri", u"\x002C\x011E\x016F\x017D\x03EC"), u"Helo0");
    // A glyph without a character gives a zero, so the length is kept. The expected string is
    // built by count, because a literal would end at that zero and be empty.
    EXPECT_EQ(platform::draw::charactersOfGlyphs(u"Arial", u"\xFFFF"), std::u16string(1, u'\0'));
}
