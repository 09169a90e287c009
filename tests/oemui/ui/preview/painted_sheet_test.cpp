// The sheet and its pages in the picture, without drawing them.
#include "preview/painted_sheet.h"

#include <set>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "preview/page_content.h"

using namespace preview;

namespace {

// Paper sizes are in tenths of a millimetre, width first, so A4 is 210.0 by 297.0 mm.
constexpr SIZE kA4 = {2100, 2970}, kA3 = {2970, 4200}, kLetter = {2159, 2794}, kA0 = {8410, 11890};
// The middle of this square button is at 100, which the tests below use to tell the left half of a
// sheet from the right.
constexpr RECT kButton = {0, 0, 200, 200};

// The settings pass through shownSettings first, so a test states what was asked for and sees the
// layout of what remains of it.
SheetLayout layout(const PreviewSettings& asked) {
    return layOutSheet(shownSettings(asked), kButton);
}
Picture pages(const PreviewSettings& asked) {
    return drawSheet(shownSettings(asked), layout(asked));
}
// Walks the picture in drawing order and keeps the figures of one kind. It returns copies because
// callers hand in a temporary picture, which may be gone while the result is still in use.
template <class Kind>
std::vector<Kind> all(const Picture& picture) {
    std::vector<Kind> found;
    for (const Figure& figure : picture)
        if (const auto* one = std::get_if<Kind>(&figure)) found.push_back(*one);
    return found;
}

TEST(PaintedSheet, ShowsPapersInProportion) {
    const SheetLayout letter = layout({.documentPaper = kLetter});
    EXPECT_EQ(widthOf(letter.sheet), 96);    // 200 * 0.62 * 2159 / 2794 = 95.8
    EXPECT_EQ(heightOf(letter.sheet), 113);  // 200 * 0.87 * 2794 / 4318 = 112.6
    // The sheet stands in the middle of the button: (200 - 96) / 2 = 52.
    EXPECT_EQ(letter.sheet.left, 52);
    // A0 reaches the limits themselves, 200 * 0.62 = 124 and 200 * 0.87 = 174, and doesn't outgrow
    // the button.
    const SheetLayout largest = layout({.documentPaper = kA0});
    EXPECT_EQ(widthOf(largest.sheet), 124);
    EXPECT_EQ(heightOf(largest.sheet), 174);
    // A document paper without a size gives an empty layout, and drawing that yields no figures.
    EXPECT_TRUE(layout({}).empty());
    EXPECT_TRUE(pages({}).empty());
}

TEST(PaintedSheet, ShowsTheDocumentInsideOtherPaper) {
    // Unscaled A4 stands away from the left edge of A3. It is as wide as A4 shown alone, so the
    // larger sheet doesn't change the scale of the page.
    const SheetLayout asItIs = layout({.documentPaper = kA4, .printOnOtherPaper = true, .outputPaper = kA3});
    EXPECT_GT(asItIs.page.left, asItIs.sheet.left);
    EXPECT_EQ(widthOf(asItIs.page), widthOf(layout({.documentPaper = kA4}).page));
    const SheetLayout fitted =
        layout({.documentPaper = kA4, .printOnOtherPaper = true, .scaleToFit = true, .outputPaper = kA3});
    // A4 and A3 have nearly the same proportions, 2100 / 2970 and 2970 / 4200 both being about
    // 0.707, so the fitted page reaches the side and the foot of the sheet at once.
    EXPECT_EQ(fitted.page.left, fitted.sheet.left);
    EXPECT_EQ(fitted.page.bottom, fitted.sheet.bottom);
    // Several pages share the other paper.
    const SheetLayout four =
        layout({.documentPaper = kA4, .pagesPerSheetCode = 3, .printOnOtherPaper = true, .outputPaper = kA3});
    // The page area starts at the sheet's own edge although scaleToFit is off, unlike the single
    // page above.
    EXPECT_EQ(four.page.left, four.sheet.left);
    EXPECT_EQ(widthOf(four.sheet), widthOf(layout({.documentPaper = kA3}).sheet));
    // Code 3 means four pages, and the fourth lies in the column to the right of the first.
    EXPECT_GT(four.cells[3].area.left, four.cells[0].area.right);
}

TEST(PaintedSheet, EndsWithItsPageWhereRollPaperIsSaved) {
    const auto height = [](int percent, bool saved) {
        return heightOf(
            layout({.documentPaper = kA4, .scalePercent = percent, .saveRollPaper = saved}).sheet);
    };
    EXPECT_LT(height(100, true), height(100, false));
    // At 50 percent the page takes about half the length, so the saved sheet must stay below six
    // tenths of the one that isn't cut.
    EXPECT_LT(height(50, true), height(50, false) * 6 / 10);
}

TEST(PaintedSheet, FillsAPageWithParagraphs) {
    const PreviewSettings settings;
    // The layout is filled in by hand, so the expected ends follow from its numbers. The cell has
    // page number 2, because page 1 would also carry the logo and the chart.
    SheetLayout layout{
        .page = {0, 0, 60, 80}, .unit = 5, .inset = 3, .lineStep = 4, .cells = {{{0, 0, 60, 80}, 2}}};
    Picture picture;
    addPageContent({settings, layout, picture}, layout.cells[0]);
    std::vector<std::pair<LONG, LONG>> ends;
    for (const Stroke& line : all<Stroke>(picture)) ends.emplace_back(line.from.x, line.to.x);
    using Ends = std::pair<LONG, LONG>;
    // Lines run from the inset, 3, to 60 - 3 = 57. The first of a paragraph is indented to 6 and
    // the last stops short at 29; 18 strokes make three such paragraphs.
    const std::vector<Ends> paragraph = {{6, 57}, {3, 57}, {3, 57}, {3, 57}, {3, 57}, {3, 29}};
    ASSERT_EQ(ends.size(), 18u);
    for (std::size_t i = 0; i < ends.size(); ++i) EXPECT_EQ(ends[i], paragraph[i % 6]);
}

TEST(PaintedSheet, OpensWithALogoAndAChart) {
    // Both stand on the document's first page, wherever that lies.
    const auto logos = [](const PreviewSettings& settings) {
        // Takes the x of the first corner of every Shape, so the length of the list is also the
        // number of logos.
        std::vector<LONG> left;
        for (const Shape& logo : all<Shape>(pages(settings))) left.push_back(logo.corners[0].x);
        return left;
    };
    const PreviewSettings four = {.documentPaper = kA4, .pagesPerSheetCode = 3};
    ASSERT_EQ(logos(four).size(), 1u);
    // Page 1 lies left of the button's middle in the usual order and right of it with page order
    // 2.
    EXPECT_LT(logos(four)[0], 100);
    PreviewSettings fromRight = four;
    fromRight.pageOrder = 2;
    EXPECT_GE(logos(fromRight).at(0), 100);
    // The two booklet codes open to opposite sides: code 1 puts page 1 on the right half of the
    // sheet, code 2 on the left.
    EXPECT_GE(logos({.documentPaper = kA4, .booklet = 1}).at(0), 100);
    EXPECT_LT(logos({.documentPaper = kA4, .booklet = 2}).at(0), 100);
}

TEST(PaintedSheet, WritesNumbersAndWatermarks) {
    PreviewSettings settings = {.documentPaper = kA4, .pagesPerSheetCode = 3};
    settings.watermark = {.shown = true, .text = u"Draft", .face = u"Arial", .points = 100, .degrees = 52};
    // Captures the settings by reference, so each call draws them as last changed below. A space
    // follows each label, hence the one at the end of the expected texts.
    const auto texts = [&] {
        std::u16string found;
        for (const Label& label : all<Label>(pages(settings))) found += label.text + u" ";
        return found;
    };
    // The watermark of a page comes before its number in the picture, so the number is drawn over
    // it.
    EXPECT_EQ(texts(), u"Draft 1 Draft 2 Draft 3 Draft 4 ");
    settings.watermark.firstPageOnly = true;
    EXPECT_EQ(texts(), u"Draft 1 2 3 4 ");
    // This shade leaves no watermark at all, while the page numbers stay.
    settings.watermark.shade = 12;
    EXPECT_EQ(texts(), u"1 2 3 4 ");
    settings.watermark.shade = 0;
    // The booklet takes the place of the four pages, and its pages carry no numbers. With
    // firstPageOnly still set, a single watermark remains.
    settings.booklet = 1;
    EXPECT_EQ(texts(), u"Draft ");
    // Without layout functions the watermark goes too, although it is still switched on in the
    // settings.
    settings.spoolingMode = kNoLayoutFunctions;
    EXPECT_EQ(texts(), u"");
}

TEST(PaintedSheet, ColoursAsTheJobPrints) {
    // Takes the settings by value, so that one case can't leak into the next. The paper must be
    // set, since without it there is no label to read.
    const auto watermark = [](PreviewSettings settings, int shade, int colour) {
        settings.documentPaper = kA4;
        settings.watermark = {
            .shown = true, .text = u"x", .face = u"Arial", .shade = shade, .colour = colour, .points = 100};
        return all<Label>(pages(settings)).at(0).colour;
    };
    EXPECT_EQ(watermark({}, 3, 7), RGB(135, 135, 135));
    EXPECT_EQ(watermark({}, 0, 1), RGB(255, 215, 215));
    EXPECT_EQ(watermark({.tonerSaving = TonerSaving::On}, 5, 1), RGB(255, 178, 178));
    // Grayscale turns the red of colour 1 into equal parts of red, green and blue.
    EXPECT_EQ(watermark({.grayscale = true}, 5, 1), RGB(100, 100, 100));
    const auto logo = [](PreviewSettings settings) {
        settings.documentPaper = kA4;
        return all<Shape>(pages(settings)).at(0).fill;
    };
    EXPECT_EQ(logo({}), RGB(0, 0, 255));
    EXPECT_EQ(logo({.colourOutput = false}), RGB(64, 64, 64));
    EXPECT_EQ(logo({.sepia = true}), RGB(115, 79, 40));
    // Both changes apply together: toner saving raises each part of the sepia tone, for instance
    // red from 115 to 209.
    EXPECT_EQ(logo({.sepia = true, .tonerSaving = TonerSaving::On}), RGB(209, 174, 149));
}

TEST(PaintedSheet, LaysMarksOverPagesAndFrontCoversOverAll) {
    const Picture picture = pages({.documentPaper = kA4,
                                   .duplex = DMDUP_VERTICAL,
                                   .mirror = true,
                                   .stapleCode = Staples::OneParallel,
                                   .punchEdge = PunchEdge::Left,
                                   .punchUnit = PunchUnit::TwoHoles,
                                   .frontCover = true,
                                   .backCover = true});
    // Finds the position of the first figure that fits. It uses EXPECT, because ASSERT can't stand
    // in a function that returns a value; a missing figure gives -1 and a failure.
    const auto place = [&](const auto& fits) {
        std::ptrdiff_t found = -1;
        for (std::size_t i = 0; i < picture.size(); ++i)
            if (fits(picture[i]) && found < 0) found = static_cast<std::ptrdiff_t>(i);
        EXPECT_GE(found, 0);
        return found;
    };
    const auto filled = [](COLORREF colour) {
        return [=](const Figure& figure) {
            const auto* const box = std::get_if<Box>(&figure);
            return box && box->fill == colour;
        };
    };
    // Staples are told from other strokes by their pen width of 2.
    const auto isStaple = [](const Figure& figure) {
        const auto* const stroke = std::get_if<Stroke>(&figure);
        return stroke && stroke->pen.width == 2;
    };
    // The pointer only carries the type into the lambda and isn't followed, so a null pointer
    // does.
    const auto is = []<class Kind>(Kind*) {
        return [](const Figure& figure) { return std::holds_alternative<Kind>(figure); };
    };
    const std::ptrdiff_t layers[] = {place(filled(RGB(199, 184, 199))),        // the back cover
                                     place(filled(kWhite)),                    // the sheet
                                     place(is(static_cast<Shape*>(nullptr))),  // its page
                                     place(is(static_cast<Mirror*>(nullptr))),
                                     place(is(static_cast<Oval*>(nullptr))),  // holes
                                     place(isStaple),                         // seen over their strip
                                     place(is(static_cast<Tint*>(nullptr)))};
    // Looks for a neighbour that isn't higher than the one before it. Finding none means the
    // positions rise strictly: 0, 3, 5 passes, while 0, 3, 3 stops at the equal pair.
    EXPECT_EQ(std::adjacent_find(std::begin(layers), std::end(layers), std::greater_equal<>()),
              std::end(layers));
}

TEST(PaintedSheet, HidesNoStapleBehindTheStripOfTheHoles) {
    // Plays the picture in drawing order: a staple adds its starting point, and a filled box drawn
    // later takes away the points it covers. What is left are the staples a viewer would see.
    const auto staplesSeen = [](const PreviewSettings& settings) {
        std::set<std::pair<LONG, LONG>> seen;
        for (const Figure& figure : pages(settings)) {
            const auto* const stroke = std::get_if<Stroke>(&figure);
            if (stroke && stroke->pen.width == 2) seen.emplace(stroke->from.x, stroke->from.y);
            if (const auto* const box = std::get_if<Box>(&figure); box && box->fill)
                std::erase_if(seen, [&](const auto& at) {
                    // PtInRect leaves out the right and bottom edges, so a staple starting exactly
                    // there still counts as seen.
                    return PtInRect(&box->area, {at.first, at.second});
                });
        }
        return seen;
    };
    for (const Stapler stapler : {Stapler::Other, Stapler::CornerStapler})
        for (const int code : {Staples::OneParallel, Staples::OneDiagonal, Staples::OneRight, Staples::Two})
            for (const int edge : {PunchEdge::Left, PunchEdge::Right, PunchEdge::Top}) {
                PreviewSettings settings = {.orientation = DMORIENT_LANDSCAPE,
                                            .documentPaper = kA4,
                                            .stapleCode = code,
                                            .stapler = stapler};
                // Taken before the edge is set, so the comparison also fails if the holes move a
                // staple rather than cover it.
                const auto withoutHoles = staplesSeen(settings);
                settings.punchEdge = edge;
                EXPECT_EQ(staplesSeen(settings), withoutHoles) << code << " beside holes at edge " << edge;
            }
}

TEST(PaintedSheet, CutsAPosterIntoItsTiles) {
    PreviewSettings settings = {.documentPaper = kA4, .poster = true, .posterSize = 1};
    // Switching off one tile takes its frame away, and eight frames remain. The frames are known
    // by their outline width of 4.
    settings.posterTiles[4] = false;
    const auto frames = [&] {
        const auto boxes = all<Box>(pages(settings));
        return std::count_if(boxes.begin(), boxes.end(),
                             [](const Box& box) { return box.outline && box.outline->width == 4; });
    };
    EXPECT_EQ(frames(), 8);
    settings.duplex = DMDUP_VERTICAL;
    EXPECT_EQ(frames(), 0);
    // Back to one side, so that the next count is zero because of the pages per sheet alone.
    settings.duplex = DMDUP_SIMPLEX;
    settings.pagesPerSheetCode = 2;
    EXPECT_EQ(frames(), 0);
}

}  // namespace
