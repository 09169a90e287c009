// After a choice around printing on both sides the core marks the options that don't go together any more.
// This settles each such pair, so that the pages never show a conflict.
#include "frame/czv_ui_context.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

namespace {
enum class Side { Duplex, Source, Form, Medium, ByHand, StraightPath };

class ConflictSettler {
public:
    explicit ConflictSettler(CZVUiContext& shared) : context(shared), options(shared.options()) {}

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
    void selectMedium(const OPTITEM& media, std::size_t listed);
    void noteOneSide();
    void runQualityMacros();

    CZVUiContext& context;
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
    OPTITEM* found = nullptr;
    switch (side) {
        case Side::Duplex:
            options.findById(DMPUB_DUPLEX, 0, found);
            break;
        case Side::Source:
            options.findById(DMPUB_DEFSOURCE, 0, found);
            break;
        case Side::Form:
            options.findById(DMPUB_FORMNAME, 0, found);
            break;
        case Side::Medium:
            options.findById(DMPUB_MEDIATYPE, 0, found);
            break;
        case Side::ByHand:
            options.find(keywordOf(DriverFeature::ManualTwoSided, context), found);
            break;
        case Side::StraightPath:
            options.find(u"ZVStraightPaperPath", found);
            break;
    }
    return found;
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
    context.twoSidedReset = true;
    context.twoSidedOn = false;
    if (std::exchange(context.largePaperPending, false)) context.largePaperScaling = false;
}
bool ConflictSettler::oneSide() {
    options.selectById(DMPUB_DUPLEX, 0, 0);
    noteOneSide();
    return true;
}
bool ConflictSettler::oneSideOfForm() {
    // A paper that is still too large goes on being scaled.
    const bool scaling = context.largePaperScaling;
    const bool stays =
        context.largePaperPending && !(context.papers && !context.BIsPaperBeyondActualRange(*context.papers));
    oneSide();
    if (stays) context.largePaperScaling = scaling;
    return true;
}
bool ConflictSettler::notByHand() {
    context.manualTwoSidedOn = false;
    context.VSetPrintOnBothSidesManually(FALSE);
    return true;
}
bool ConflictSettler::notByHandNorUnit() {
    return notByHand() && oneSide();
}
bool ConflictSettler::noneOfBoth() {
    notByHand();
    options.select(u"Duplex", 0, kDocumentSheet);
    options.select(u"ManualDuplex", 0, kDocumentSheet);
    noteOneSide();
    return true;
}
bool ConflictSettler::bentPath() {
    context.straightPaperPathOn = false;
    options.select(u"ZVStraightPaperPath", 0, kDocumentSheet);
    return true;
}

bool ConflictSettler::firstSource() {
    if (!context.papers) return true;
    if (context.papers->sources.empty()) return false;
    context.selectedSourceNumber = context.papers->sources.front();
    options.selectById(DMPUB_DEFSOURCE, 0, 0);
    return true;
}

bool ConflictSettler::fittingMedium() {
    const OPTITEM* const media = item(Side::Medium);
    if (!context.papers || !media) return true;
    int place = 0;
    while (isMarked(optionAt(*media, place))) ++place;
    if (place == optionCount(*media)) return true;
    options.selectById(DMPUB_MEDIATYPE, 0, place);
    const auto& numbers = context.papers->mediaTypes;
    const auto& names = context.papers->mediaNames;
    if (numbers.empty()) return false;
    const std::u16string_view name = textAt(nameOf(*optionAt(*media, place)));
    for (std::size_t i = 0; i < numbers.size() && i < names.size(); ++i)
        if (equalNoCase(names[i], name)) context.selectedMediaNumber = numbers[i];
    runQualityMacros();
    return true;
}
bool ConflictSettler::firstMedium() {
    if (!context.papers || context.papers->mediaTypes.empty()) return true;
    context.selectedMediaNumber = context.papers->mediaTypes.front();
    options.selectById(DMPUB_MEDIATYPE, 0, 0);
    runQualityMacros();
    return true;
}

// Another medium may bring another quality along; the user's quality group stays.
void ConflictSettler::runQualityMacros() {
    OPTITEM* groups;
    if (!context.description || !context.description->isLoaded() ||
        options.find(u"PrintQualityGroup", groups) != kOptionDone || !exists(options, u"MediaType"))
        return;
    const LONG group = groups->Sel;
    context.description->BRunNodeMacros(u"MediaType", context.block);
    options.select(u"PrintQualityGroup", group, kDocumentSheet);
    context.description->BRunNodeMacros(u"PrintQualityGroup", context.block);
}

// The device may list its media in another order than the driver.
void ConflictSettler::selectMedium(const OPTITEM& media, std::size_t listed) {
    const auto& names = context.papers->mediaNames;
    for (int i = 0; listed < names.size() && i < optionCount(media); ++i)
        if (equalNoCase(textAt(nameOf(*optionAt(media, i))), names[listed])) {
            options.selectById(DMPUB_MEDIATYPE, 0, i);
            return;
        }
}

// Covers and other pages may come from elsewhere: their paper must go through the unit as well.
void ConflictSettler::settleFallbackPairs() {
    OPTITEM* const media = item(Side::Medium);
    OPTITEM* const sources = item(Side::Source);
    if (!context.papers || !context.fallbackPairs[0] || !media || !sources) return;
    const LONG medium = media->Sel, source = sources->Sel;
    for (const auto& pair : context.fallbackPairs) {
        if (!pair) continue;
        int place = 0;
        context.BFindSourceOptionIndex(pair->source, *context.papers, &place);
        options.selectById(DMPUB_DEFSOURCE, 0, place);
        if (CZVUiContext::BFindPaperIdIndex(static_cast<DWORD>(pair->media), *context.papers, &place))
            selectMedium(*media, static_cast<std::size_t>(place));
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

void CZVUiContext::VResolveManualDuplexChange() {
    if (!block) return;
    ConflictSettler settler(*this);
    if (!settler.settlePairs()) return;
    settler.settleFallbackPairs();
    if (papers) VApplyPagesPerSheetRule(*papers);
    if (twoSidedReset) bookletPending = false;
}

BOOL CZVUiContext::BFindPaperIdIndex(DWORD medium, const PaperListCache& lists, int* index) {
    for (std::size_t i = 0; i < lists.mediaTypes.size(); ++i) {
        if (lists.mediaTypes[i] != medium) continue;
        *index = static_cast<int>(i);
        return TRUE;
    }
    return FALSE;
}

BOOL CZVUiContext::BFindSourceOptionIndex(int source, const PaperListCache& lists, int* index) const {
    *index = 0;
    OPTITEM* item;
    if (options().findById(DMPUB_DEFSOURCE, 0, item) != kOptionDone) return TRUE;
    for (std::size_t i = 0; i < lists.sources.size() && i < lists.sourceNames.size(); ++i) {
        if (lists.sources[i] != source) continue;
        for (int place = 0; place < optionCount(*item); ++place) {
            const WCHAR* const name = nameOf(*optionAt(*item, place));
            if (!name || !equalNoCase(name, lists.sourceNames[i])) continue;
            *index = place;
            return TRUE;
        }
    }
    return TRUE;
}

void CZVUiContext::VSelectItemOption(BYTE id, int option) const {
    OPTITEM* item;
    if (options().findById(id, 0, item) == kOptionDone)
        options().apply(*item, {.select = option, .unmarked = option});
}
