// Which choices about the layout of pages exclude each other. The newest one wins, and what gives way is seen
// at once on the page, in the sheet's picture and in the tree.
#pragma once

#include <set>

#include "rules/ui_context.h"

enum class LayoutChoice {
    ActualSize,
    OtherPaper,  // that the pages are brought to
    Percentage,  // of the normal size
    Margins,     // other than the driver's usual ones
    Centring,
    Watermark,
    BothSides,
    UnitForBoth,  // in place of a person who turns the paper
    Booklet,
    BackCovers,
    SeveralPages,
    Poster,
    Folds,
    SpecialPaper,   // a banner, or paper that is printed to its edges
    OneSidedPaper,  // the same but for postcards: people print their address side as well, and fold them
    LargePaper,     // that the printer takes no sheets of
};

/// Those that the sheet has.
std::set<LayoutChoice> layoutChoices(const CZVUiContext& sheet);
/// Behind each choice of a person, whatever it was: `before` are those that the sheet had until then. What is
/// new wins; what was together before, or came together, is left alone. Then margins follow the sides, and
/// what only a roll can have the source.
void settleLayout(CZVUiContext& sheet, const std::set<LayoutChoice>& before);
/// For rules that judge a choice before anybody can compare.
void makeRoomFor(CZVUiContext& sheet, LayoutChoice choice);
/// The other way round: it goes where the sheet has anything that excludes it.
void giveWay(CZVUiContext& sheet, LayoutChoice choice);
/// Room for the selected paper, whoever chose it: when a sheet opens, too.
void makeRoomForPaper(CZVUiContext& sheet);

// Each takes back one choice, in the settings and in the driver's items. What isn't chosen changes nothing.
void dropPoster(CZVUiContext& sheet);
/// Several pages on a side, with their order and borders. A booklet keeps its two.
void dropPages(CZVUiContext& sheet);
void dropBooklet(CZVUiContext& sheet);
/// A booklet goes with them.
void dropBothSides(CZVUiContext& sheet);
/// Other paper that the pages are brought to.
void dropFit(CZVUiContext& sheet);
void dropPercentage(CZVUiContext& sheet);
void dropCentring(CZVUiContext& sheet);
void dropMargins(CZVUiContext& sheet);
void dropWatermark(CZVUiContext& sheet);
/// In place of a banner or of paper that is printed to its edges: the paper that the printer was installed
/// with.
void useInstallPaper(CZVUiContext& sheet);
/// The same in place of paper that is larger than the printer takes, which can only be printed scaled.
void dropLargePaper(CZVUiContext& sheet);
