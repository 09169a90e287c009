/*
 * Keeps staples, holes, folds, bin and the side that lies up consistent after a choice. The tests
 * at the start read the fitted accessory or the selected options and change nothing.
 * applyFinishingChoice then works on options that the driver's item already holds: it runs the
 * description's macros, lets a bin with a fixed side decide the face, and passes a changed face on
 * to page order and papers. fitFaceToPaper goes the other way, from the papers to the face. Both
 * compare the face before and after, so the later steps depend on when the old face was read.
 */
#include "rules/finishing/finishing.h"

#include <algorithm>

#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/excluded.h"
#include "rules/feature_questions.h"
#include "rules/finishing/finishing_codes.h"
#include "rules/finishing/sheet_path.h"
#include "rules/layout/page_order.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/page_papers.h"

namespace {
// Accessories missing here, such as EightBinMailbox or InLineFolder, count as unable to staple.
constexpr int kStaplers[] = {OutputAccessory::FiveBinMailbox,     OutputAccessory::LargeStapler,
                             OutputAccessory::SmallStapler,       OutputAccessory::MultiFunctionFinisher,
                             OutputAccessory::MediumStapler,      OutputAccessory::StapleStackMailbox,
                             OutputAccessory::StapleStackStacker, OutputAccessory::BookletMaker};

constexpr std::u16string_view kFaceUp = u"FaceUp", kFaceDown = u"FaceDown";

// Index 0 stands for "not chosen"; a feature that the driver doesn't have counts the same.
bool isChosen(const CZVUiContext& sheet, Feature feature) {
    const OPTITEM* const item = sheet.options().find(feature);
    return item && item->Sel > 0;
}
bool comesOutFaceUp(const CZVUiContext& sheet) {
    return equalNoCase(sheet.options().option(Feature::FaceControl).value_or(u""), kFaceUp);
}

/// That of a bin like "Left_FaceUp"; empty when the bin takes sheets either way.
std::u16string_view faceOfBin(const CZVUiContext& sheet) {
    const std::u16string bin = sheet.options().option(Feature::OutputBin).value_or(u"");
    // For "Left_FaceUp" word 1 is "FaceUp". The view returned refers to the constant, not to the
    // local string, so it outlives the call.
    for (const std::u16string_view face : {kFaceUp, kFaceDown})
        if (equalNoCase(wordIn(bin, 1), face)) return face;
    return {};
}

/// Unless the administrator decided about it. Which side lies up is left to the paper again.
void resetBin(CZVUiContext& sheet) {
    if (sheet.core && BIsSettingLocked(sheet.core->hPrinter, u"OutputBin")) return;
    // Must be read before the first bin is selected, for afterwards the old bin's side is lost.
    const bool hadFace = !faceOfBin(sheet).empty();
    sheet.options().select(Feature::OutputBin, 0);
    if (hadFace) fitFaceToPaper(sheet);
}

/// Not every paper can come out either way; the description names another one then.
void fitPapersToFace(CZVUiContext& sheet) {
    forEachPaper(sheet, [&] { runMacro(sheet, u"macro_FaceControl"); });
}

/// The first page is to lie on top, unless the administrator decided about the order. Sheets that come out
/// face down again are in the order that somebody wished.
void orderPagesForFace(CZVUiContext& sheet) {
    // The pointer is used again inside the locked step, so a driver without this item is turned
    // away here.
    const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
    if (pdlOf(sheet) != kPostScript || !order) return;
    doWithinLocks(sheet, [&](CZVUiContext&) {
        // Both are read before anything is set or forgotten. With order 0 and sheets now face up,
        // 1 is set and 0 is noted as what to return to; face down later selects that 0 again.
        const int before = order->Sel, wished = optionToReturn(sheet, Feature::PageOrder).value_or(0);
        const bool isUp = comesOutFaceUp(sheet);
        VSetPageOrder(sheet, isUp ? 1 : wished);
        forgetExcluded(sheet, Feature::PageOrder);
        if (isUp) noteExcluded(sheet, Feature::PageOrder, before, 1);
    });
}
}  // namespace

bool canStaple(const CZVUiContext& sheet) {
    return std::ranges::find(kStaplers, IGetAccessoryOutputBinCode(sheet)) != std::end(kStaplers);
}
bool canPunch(const CZVUiContext& sheet) {
    return IGetPunchUnitType(sheet) > PunchUnit::None;
}
bool canFold(const CZVUiContext& sheet) {
    return IGetAccessoryOutputBinCode(sheet) == OutputAccessory::MultiFunctionFinisher;
}
bool hasOtherFolder(const CZVUiContext& sheet) {
    const int accessory = IGetAccessoryOutputBinCode(sheet);
    return accessory == OutputAccessory::BookletMaker || accessory == OutputAccessory::InLineFolder;
}
// True also when no accessory is fitted, since just the one unit is ruled out.
bool hasSeveralBins(const CZVUiContext& sheet) {
    return IGetAccessoryOutputBinCode(sheet) != OutputAccessory::SmallStapler;
}

bool isFinishingFree(const CZVUiContext& sheet, Feature finishing) {
    if (isChosen(sheet, finishing)) return true;
    if (sheet.workingSettings.manualTwoSided && finishing != Feature::Punching) return false;
    // With staples chosen and no fold, folding is refused but punching stays free.
    return finishing == Feature::Folding
               ? !isChosen(sheet, Feature::Stapling) && !isChosen(sheet, Feature::Punching)
               : !isChosen(sheet, Feature::Folding);
}
bool isFaceFree(const CZVUiContext& sheet) {
    return faceOfBin(sheet).empty();
}

void applyFinishingChoice(CZVUiContext& sheet, Feature chosen) {
    // The face is never "taken": its index 0 is a real side, not an absence.
    const bool isFace = chosen == Feature::FaceControl, isTaken = !isFace && isChosen(sheet, chosen);
    if (isTaken && (chosen == Feature::Punching || chosen == Feature::Folding)) resetBin(sheet);
    // Read after resetBin, which orders the pages itself if the face changed there.
    const bool wasUp = comesOutFaceUp(sheet);
    if (isTaken) {
        VSetStraightPaperPath(sheet, false);
        if (chosen == Feature::Stapling) runMacro(sheet, u"macro_Stapling_to_FaceControl");
    }
    if (isFace) runMacro(sheet, u"macro_FaceControl_to_Stapling");
    if (chosen == Feature::Stapling) runMacro(sheet, u"macro_StaplingConstraints");

    // Called for its note in the settings; the result isn't needed here.
    BIsOutputBinFaceUp(sheet);
    if (isFace) forgetExcluded(sheet, chosen);
    const auto face = faceOfBin(sheet);
    const bool isLeftToPaper = face.empty() && chosen == Feature::OutputBin;
    if (!face.empty()) exclude(sheet, Feature::FaceControl, face);
    if (isLeftToPaper) fitFaceToPaper(sheet);
    // For a chosen face the comparison says nothing, because the item had the new side before
    // wasUp was read.
    if (!isFace && comesOutFaceUp(sheet) == wasUp) return;
    // In the other case fitFaceToPaper has already ordered the pages if the side changed.
    if (!isLeftToPaper) orderPagesForFace(sheet);
    fitPapersToFace(sheet);
}

void fitFaceToPaper(CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    if (!options.find(Feature::FaceControl)) return;
    const bool wasUp = comesOutFaceUp(sheet);
    if (const auto face = faceOfBin(sheet); !face.empty())
        exclude(sheet, Feature::FaceControl, face);
    else
        allow(sheet, Feature::FaceControl);
    // Taken after the bin's say and before the macros, so that what is noted is the side that the
    // papers pushed aside.
    const auto before = options.selectedIndex(Feature::FaceControl);
    forEachPaper(sheet, [&] { runMacro(sheet, u"macro_MediaType_to_FaceControl"); });
    noteExcluded(sheet, Feature::FaceControl, before);
    if (comesOutFaceUp(sheet) == wasUp) return;
    runMacro(sheet, u"macro_FaceControl_to_Stapling");
    orderPagesForFace(sheet);
}
