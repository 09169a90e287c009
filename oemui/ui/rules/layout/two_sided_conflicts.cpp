// After a choice around printing on both sides the core marks the options that don't go together any more.
// When the sheet is confirmed, this settles what is left of these, so that nothing is stored in conflict.
#include "options/feature_tests.h"
#include "printer/device_numbers.h"
#include "rules/description/feature_xml.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/page_papers.h"

namespace {
enum class Side { Duplex, Source, Form, Medium, ByHand, StraightPath };

// Works through the table of conflicts once for one sheet. The items in the tree and the working
// settings both record a choice, so the handlers for source, medium and straight path write both;
// changing one alone would leave the two in disagreement.
class ConflictSettler {
public:
    explicit ConflictSettler(CZVUiContext& shared) : sheet(shared), options(shared.options()) {}

    /// False when the device's lists are too short to go on.
    bool settlePairs();

private:
    struct Conflict {
        Side first, second;  // the same one for an option that is marked by itself
        // The item that the core judges again, which needn't be the option that changes. For
        // Duplex with Form the form is judged again, while oneSide() gives up printing on both
        // sides.
        Side loser;
        bool (ConflictSettler::*giveWay)();
    };
    static const Conflict kConflicts[];

    const OPTITEM* item(Side side) const;
    bool conflicts(Side side) const;
    /// The core judges the item again as it is.
    void judgeAgain(Side side) {
        if (const OPTITEM* const loser = item(side)) options.apply(*loser, {.set = 0});
    }

    bool oneSide();
    bool firstSource();
    bool bentPath();
    bool fittingMedium();
    bool firstMedium();
    void runQualityMacros();

    CZVUiContext& sheet;
    ChangeableItems options;
};

// The order counts. settlePairs() reads the marks anew at each row, so a conflict that an upper
// row has cleared doesn't trigger a lower one: if dropping both sides for Duplex with Form also
// clears the mark on Duplex, the later row for Duplex by itself is passed over. A row that names
// one side twice asks for that single mark.
const ConflictSettler::Conflict ConflictSettler::kConflicts[] = {
    {Side::Duplex, Side::Form, Side::Form, &ConflictSettler::oneSide},
    {Side::Source, Side::Form, Side::Form, &ConflictSettler::firstSource},
    {Side::ByHand, Side::Form, Side::Form, &ConflictSettler::oneSide},
    {Side::StraightPath, Side::StraightPath, Side::StraightPath, &ConflictSettler::bentPath},
    {Side::ByHand, Side::ByHand, Side::ByHand, &ConflictSettler::oneSide},
    {Side::Duplex, Side::Duplex, Side::Duplex, &ConflictSettler::oneSide},
    {Side::Source, Side::Source, Side::Source, &ConflictSettler::firstSource},
    {Side::Medium, Side::Form, Side::Form, &ConflictSettler::fittingMedium},
    {Side::Medium, Side::Medium, Side::Medium, &ConflictSettler::fittingMedium},
    {Side::Duplex, Side::Medium, Side::Medium, &ConflictSettler::firstMedium},
};

const OPTITEM* ConflictSettler::item(Side side) const {
    switch (side) {
        case Side::Duplex:
            return options.findById(DMPUB_DUPLEX);
        case Side::Source:
            return options.findById(DMPUB_DEFSOURCE);
        case Side::Form:
            return options.findById(DMPUB_FORMNAME);
        case Side::Medium:
            return options.findById(DMPUB_MEDIATYPE);
        case Side::ByHand:
            return options.find(Feature::PrintOnBothSidesManually);
        case Side::StraightPath:
            return options.find(Feature::StraightPaperPath);
    }
    return nullptr;
}

bool ConflictSettler::conflicts(Side side) const {
    return isInConflict(item(side));
}

bool ConflictSettler::settlePairs() {
    for (const Conflict& conflict : kConflicts) {
        if (!conflicts(conflict.first) || !conflicts(conflict.second)) continue;
        judgeAgain(conflict.loser);
        // A handler that returns false ends the whole pass. Rows above keep their effect, rows
        // below aren't looked at.
        if (!(this->*conflict.giveWay)()) return false;
    }
    return true;
}

/// Neither by the unit nor by hand.
bool ConflictSettler::oneSide() {
    dropBothSides(sheet);
    return true;
}
bool ConflictSettler::bentPath() {
    sheet.workingSettings.straightPaperPath = 0;
    options.select(Feature::StraightPaperPath, 0);
    return true;
}

bool ConflictSettler::firstSource() {
    // Without any lists the source stays and the pass goes on. Lists that hold no source end the
    // pass, since there is no number to store.
    if (!sheet.papers) return true;
    if (sheet.papers->sources.empty()) return false;
    // The settings take the device's number and the item a place, so the first source in the list
    // has to belong to option 0.
    sheet.workingSettings.otherPages.source = sheet.papers->sources.front();
    options.selectById(DMPUB_DEFSOURCE, 0);
    return true;
}

bool ConflictSettler::fittingMedium() {
    const OPTITEM* const media = item(Side::Medium);
    if (!sheet.papers || !media) return true;
    // Looks for the first option without a mark. With options 0 and 1 marked and 2 free, place
    // ends at 2. With all of three marked it ends at 3, which equals the count, and the medium
    // stays as it is.
    int place = 0;
    while (isMarked(optionAt(*media, place))) ++place;
    if (place == optionCount(*media)) return true;
    options.selectById(DMPUB_MEDIATYPE, place);
    if (sheet.papers->mediaTypes.empty()) return false;
    if (const auto number = deviceNumber(*media, place, *sheet.papers))
        sheet.workingSettings.otherPages.media = static_cast<std::int32_t>(*number);
    runQualityMacros();
    return true;
}
bool ConflictSettler::firstMedium() {
    // Unlike in firstSource(), an empty list doesn't end the pass here: the medium stays and the
    // next steps go on.
    if (!sheet.papers || sheet.papers->mediaTypes.empty()) return true;
    sheet.workingSettings.otherPages.media = static_cast<std::int32_t>(sheet.papers->mediaTypes.front());
    options.selectById(DMPUB_MEDIATYPE, 0);
    runQualityMacros();
    return true;
}

// Another medium may bring another quality along; the user's quality group stays.
void ConflictSettler::runQualityMacros() {
    const OPTITEM* const groups = options.find(Feature::PrintQualityGroup);
    if (!sheet.description || !sheet.description->isLoaded() || !groups ||
        !exists(options, Feature::MediaType))
        return;
    // Read before the medium's macros run, since these may move the group. If group 2 was chosen
    // and the macros select 0, the 2 is put back afterwards, and the group's own macros run last
    // so that they have the final word.
    const LONG group = groups->Sel;
    sheet.description->runNodeMacros(Feature::MediaType, sheet.core);
    options.select(Feature::PrintQualityGroup, group);
    sheet.description->runNodeMacros(Feature::PrintQualityGroup, sheet.core);
}
}  // namespace

// The pairs come first, so that the later steps see the sheet as the handlers left it. If
// settlePairs() gives up, neither the check of the papers nor the rule for pages per sheet runs.
void VResolveManualDuplexChange(CZVUiContext& sheet) {
    if (!sheet.core) return;
    ConflictSettler settler(sheet);
    if (!settler.settlePairs()) return;
    dropSidesForOwnPapers(sheet);
    VApplyPagesPerSheetRule(sheet);
}

// True when printing on both sides was given up here. Sheets whose pages share one paper are left
// alone, as settlePairs() has dealt with their marks.
bool dropSidesForOwnPapers(CZVUiContext& sheet) {
    if (!sheet.papers || !havePagesOwnPaper(sheet)) return false;
    const OptionItems options = sheet.options();
    // Gathers the answer over all runs of the lambda. The &= keeps a false, so one paper in
    // conflict is enough even when a later one fits.
    bool isPossible = true;
    forEachPaper(sheet, [&] {
        isPossible &= !isInConflict(options.findById(DMPUB_DUPLEX)) &&
                      !isInConflict(options.find(Feature::PrintOnBothSidesManually));
    });
    if (!isPossible) dropBothSides(sheet);
    return !isPossible;
}
