// After a choice around printing on both sides the core marks the options that don't go together any more.
// This settles each such pair, so that the pages never show a conflict.
#include "printer/device_numbers.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/layout/layout_rules.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/large_paper.h"

namespace {
enum class Side { Duplex, Source, Form, Medium, ByHand, StraightPath };

class ConflictSettler {
public:
    explicit ConflictSettler(CZVUiContext& shared) : sheet(shared), options(shared.options()) {}

    /// False when the device's lists are too short to go on.
    bool settlePairs();
    void settleFallbackPairs();

private:
    struct Conflict {
        Side first, second;  // the same one for an option that is marked by itself
        Side loser;
        bool (ConflictSettler::*giveWay)();
    };
    static const Conflict kConflicts[];

    OPTITEM* item(Side side) const;
    bool conflicts(Side side) const;
    /// The core judges the item again as it is.
    void judgeAgain(Side side) const {
        if (OPTITEM* const loser = item(side)) options.apply(*loser, {.set = 0});
    }

    bool oneSide();
    bool oneSideOfForm();
    bool notByHand();
    bool notByHandNorUnit();
    bool noneOfBoth();
    bool firstSource();
    bool bentPath();
    bool fittingMedium();
    bool firstMedium();
    void noteOneSide();
    void runQualityMacros();

    CZVUiContext& sheet;
    OptionItems options;
};

const ConflictSettler::Conflict ConflictSettler::kConflicts[] = {
    {Side::Duplex, Side::Form, Side::Form, &ConflictSettler::oneSideOfForm},
    {Side::Source, Side::Form, Side::Form, &ConflictSettler::firstSource},
    {Side::ByHand, Side::Form, Side::Form, &ConflictSettler::noneOfBoth},
    {Side::StraightPath, Side::StraightPath, Side::StraightPath, &ConflictSettler::bentPath},
    {Side::ByHand, Side::ByHand, Side::ByHand, &ConflictSettler::notByHandNorUnit},
    {Side::Duplex, Side::Duplex, Side::Duplex, &ConflictSettler::oneSide},
    {Side::Source, Side::Source, Side::Source, &ConflictSettler::firstSource},
    {Side::Medium, Side::Form, Side::Form, &ConflictSettler::fittingMedium},
    {Side::Medium, Side::Medium, Side::Medium, &ConflictSettler::fittingMedium},
    {Side::Duplex, Side::Medium, Side::Medium, &ConflictSettler::firstMedium},
};

OPTITEM* ConflictSettler::item(Side side) const {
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
    const OPTITEM* const checked = item(side);
    return checked && isMarked(optionAt(*checked, checked->Sel));
}

bool ConflictSettler::settlePairs() {
    for (const Conflict& conflict : kConflicts) {
        if (!conflicts(conflict.first) || !conflicts(conflict.second)) continue;
        judgeAgain(conflict.loser);
        if (!(this->*conflict.giveWay)()) return false;
    }
    return true;
}

void ConflictSettler::noteOneSide() {
    sheet.twoSidedReset = true;
    sheet.twoSidedOn = false;
    if (std::exchange(sheet.largePaperPending, false)) sheet.largePaperScaling = false;
}
bool ConflictSettler::oneSide() {
    options.selectById(DMPUB_DUPLEX, 0, 0);
    noteOneSide();
    return true;
}
bool ConflictSettler::oneSideOfForm() {
    // A paper that is still too large goes on being scaled.
    const bool scaling = sheet.largePaperScaling;
    const bool stays =
        sheet.largePaperPending && !(sheet.papers && !BIsPaperBeyondActualRange(sheet, *sheet.papers));
    oneSide();
    if (stays) sheet.largePaperScaling = scaling;
    return true;
}
bool ConflictSettler::notByHand() {
    sheet.manualTwoSidedOn = false;
    VSetPrintOnBothSidesManually(sheet, false);
    return true;
}
bool ConflictSettler::notByHandNorUnit() {
    return notByHand() && oneSide();
}
bool ConflictSettler::noneOfBoth() {
    notByHand();
    options.select(Feature::Duplex, 0);
    options.select(Feature::ManualDuplex, 0);
    noteOneSide();
    return true;
}
bool ConflictSettler::bentPath() {
    sheet.straightPaperPathOn = false;
    options.select(Feature::StraightPaperPath, 0);
    return true;
}

bool ConflictSettler::firstSource() {
    if (!sheet.papers) return true;
    if (sheet.papers->sources.empty()) return false;
    sheet.selectedSourceNumber = sheet.papers->sources.front();
    options.selectById(DMPUB_DEFSOURCE, 0, 0);
    return true;
}

bool ConflictSettler::fittingMedium() {
    const OPTITEM* const media = item(Side::Medium);
    if (!sheet.papers || !media) return true;
    int place = 0;
    while (isMarked(optionAt(*media, place))) ++place;
    if (place == optionCount(*media)) return true;
    options.selectById(DMPUB_MEDIATYPE, 0, place);
    if (sheet.papers->mediaTypes.empty()) return false;
    if (const auto number = deviceNumbers(*media, *sheet.papers)[static_cast<std::size_t>(place)])
        sheet.selectedMediaNumber = static_cast<DWORD>(*number);
    runQualityMacros();
    return true;
}
bool ConflictSettler::firstMedium() {
    if (!sheet.papers || sheet.papers->mediaTypes.empty()) return true;
    sheet.selectedMediaNumber = sheet.papers->mediaTypes.front();
    options.selectById(DMPUB_MEDIATYPE, 0, 0);
    runQualityMacros();
    return true;
}

// Another medium may bring another quality along; the user's quality group stays.
void ConflictSettler::runQualityMacros() {
    OPTITEM* const groups = options.find(Feature::PrintQualityGroup);
    if (!sheet.description || !sheet.description->isLoaded() || !groups ||
        !exists(options, Feature::MediaType))
        return;
    const LONG group = groups->Sel;
    sheet.description->runNodeMacros(Feature::MediaType, sheet.core);
    options.select(Feature::PrintQualityGroup, group);
    sheet.description->runNodeMacros(Feature::PrintQualityGroup, sheet.core);
}

// Covers and other pages may come from elsewhere: their paper must go through the unit as well.
void ConflictSettler::settleFallbackPairs() {
    OPTITEM* const media = item(Side::Medium);
    OPTITEM* const sources = item(Side::Source);
    if (!sheet.papers || !sheet.fallbackPairs[0] || !media || !sources) return;
    const LONG medium = media->Sel, source = sources->Sel;
    for (const auto& pair : sheet.fallbackPairs) {
        if (!pair) continue;
        options.selectById(DMPUB_DEFSOURCE, 0, BFindSourceOptionIndex(sheet, pair->source, *sheet.papers));
        if (const auto place = optionOf(*media, *sheet.papers, static_cast<DeviceNumber>(pair->media)))
            options.selectById(DMPUB_MEDIATYPE, 0, *place);
        if (conflicts(Side::ByHand)) {
            judgeAgain(Side::ByHand);
            notByHand();
            noteOneSide();
        }
        if (conflicts(Side::Duplex)) {
            judgeAgain(Side::Duplex);
            oneSide();
        }
    }
    options.selectById(DMPUB_MEDIATYPE, 0, medium);
    options.selectById(DMPUB_DEFSOURCE, 0, source);
}
}  // namespace

void VResolveManualDuplexChange(CZVUiContext& sheet) {
    if (!sheet.core) return;
    ConflictSettler settler(sheet);
    if (!settler.settlePairs()) return;
    settler.settleFallbackPairs();
    if (sheet.papers) VApplyPagesPerSheetRule(sheet, *sheet.papers);
    if (sheet.twoSidedReset) sheet.bookletPending = false;
}

int BFindSourceOptionIndex(const CZVUiContext& sheet, int source, const PaperListCache& lists) {
    const OPTITEM* const item = sheet.options().findById(DMPUB_DEFSOURCE);
    return item ? optionOf(*item, lists, static_cast<DeviceNumber>(source)).value_or(0) : 0;
}

void VSelectItemOption(const CZVUiContext& sheet, BYTE id, int option) {
    if (OPTITEM* const item = sheet.options().findById(id))
        sheet.options().apply(*item, {.select = option, .unmarked = option});
}
