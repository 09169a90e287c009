/*
 * Keeps the correction of photos in step with print quality, and finds the pictures that
 * illustrate a setting. Correction is option 0 when off, and its node macros are run after a
 * change of selection. Whether it can be chosen depends on the quality group, disc transfer and
 * keepsPictures. A user's wish for uncorrected photos is kept in the working settings, where
 * expectPhotoCorrection respects it.
 */
#include "rules/quality/photo_settings.h"

#include <algorithm>

#include "rules/colour/colour_matching.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/excludable_options.h"
#include "rules/excluded.h"
#include "rules/paper/disc_media.h"
#include "texts/typed_texts.h"

namespace {
// Splits at underscores: 12_7 gives 12 and 7. A single part that isn't a number makes the whole
// list empty, so an ordinary item name is not mistaken for pictures.
std::vector<int> numbersIn(std::u16string_view text) {
    std::vector<int> numbers;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(u'_'), text.size());
        const std::u16string_view number = text.substr(0, end);
        if (!isAllDigits(number)) return {};
        numbers.push_back(leadingNumber(number).value_or(0));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return numbers;
}
}  // namespace

// The list comes from the attribute named after the feature's keyword plus Pictures, else from the
// item's name if that is a text and not a resource number. 0 means that there is no picture.
int pictureOfSetting(const CZVUiContext& sheet, Feature feature) {
    const OptionItems options = sheet.options();
    const OPTITEM* const item = options.find(feature);
    if (!item) return 0;
    std::u16string attribute(options.keywordFor(feature));
    std::vector<int> pictures = numbersIn(options.option(attribute += u"Pictures").value_or(u""));
    if (pictures.empty() && !IS_INTRESOURCE(item->pName)) pictures = numbersIn(item->pName);
    const bool hasLevels = optionCount(*item) > 2;
    // With more than two options, the list begins with the picture of option 1, and that of option
    // 0 comes third. For 10_11_12, selection 0 gives 12 and selection 1 gives 10. With fewer
    // options, selection and place are the same.
    const LONG place = !hasLevels ? item->Sel : item->Sel == 0 ? 2 : item->Sel - 1;
    return place >= 0 && place < static_cast<LONG>(pictures.size())
               ? pictures[static_cast<std::size_t>(place)]
               : 0;
}

// A printer without quality groups passes the first two tests, as a missing option equals neither
// name.
bool canCorrectPhotos(const CZVUiContext& sheet) {
    const auto quality = sheet.options().option(Feature::PrintQualityGroup);
    return quality != u"PQGroup_3" && quality != u"PQGroup_4" && !isDiscTransfer(sheet);
}

bool canChooseCorrection(const CZVUiContext& sheet) {
    return canCorrectPhotos(sheet) && !keepsPictures(sheet);
}

// The macro comes first and may select a correction; where none can be chosen it is then set back
// to 0. The node macros run only if the outcome differs from the start, not for a change that was
// undone.
void settlePhotoCorrection(CZVUiContext& sheet) {
    const auto before = sheet.options().selectedIndex(Feature::Imprava);
    runMacro(sheet, u"macro_PQ_Imprava");
    if (!canChooseCorrection(sheet)) sheet.options().select(Feature::Imprava, 0);
    if (sheet.options().selectedIndex(Feature::Imprava) != before) runNodeMacros(sheet, Feature::Imprava);
}

void correctByQuality(CZVUiContext& sheet) {
    const auto before = sheet.options().selectedIndex(Feature::Imprava);
    if (optionToReturn(sheet, Feature::Imprava)) return;
    // Raises 0 to 1 but keeps a higher level: 2 stays 2. Where no correction can be chosen, it
    // becomes 0.
    const int wanted = canChooseCorrection(sheet) ? std::max(before.value_or(0), 1) : 0;
    if (!before || before == wanted) return;
    // A locked correction leaves the quality free.
    doWithinLocks(sheet, [&](CZVUiContext&) {
        if (sheet.options().select(Feature::Imprava, wanted)) runNodeMacros(sheet, Feature::Imprava);
    });
}

void noteUncorrectedPhotos(CZVUiContext& sheet, bool wereUncorrected, const OPTITEM* chosen) {
    std::int32_t& isWished = sheet.workingSettings.uncorrectedPhotos;
    // Some printers offer it beside a draft as well.
    const bool isChoice = isFeature(chosen, Feature::Imprava) || canChooseCorrection(sheet);
    // The old wish is read before it is overwritten. Selection 0 counts as a wish if the user
    // could choose it, or if the wish was there already and the photos were uncorrected before.
    isWished =
        sheet.options().selectedIndex(Feature::Imprava) == 0 && (isChoice || (isWished && wereUncorrected));
}

// Tries out correction while it can't be chosen, to learn which options it would exclude, and
// settles those in advance. Nothing happens if correction can be chosen, is not at 0, or is
// unwanted.
void expectPhotoCorrection(CZVUiContext& sheet) {
    noteUncorrectedPhotos(sheet, true, nullptr);
    if (canChooseCorrection(sheet) || sheet.options().selectedIndex(Feature::Imprava) != 0 ||
        sheet.workingSettings.uncorrectedPhotos)
        return;
    EarlierChoices earlier(sheet);
    sheet.options().select(Feature::Imprava, 1);
    runNodeMacros(sheet, Feature::Imprava);
    // Both answers must be taken before putBack, while the trial selection is still in force.
    const ExcludableOptions corrected = excludableOptions(sheet);
    const bool isFree = earlier.areLocksKept(nullptr);  // else nobody could choose another quality
    earlier.putBack();
    if (isFree) settleExcluded(sheet, corrected, nullptr);
}

bool isForBusinessPictures(const CZVUiContext& sheet) {
    // Printers call it by either name.
    constexpr Feature kNames[] = {Feature::Pictavo, Feature::Quenrath};
    return std::ranges::any_of(
        kNames, [&](Feature feature) { return sheet.options().option(feature) == u"ZVBusinessPrinting"; });
}
