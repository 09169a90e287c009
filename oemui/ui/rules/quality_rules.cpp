// Colour and print quality: what follows from a choice, and what a scan of the feature description found.
#include "frame/czv_ui_context.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

// The pointer is read only after a successful search, so callers get either a found item or null.
static OPTITEM* itemOf(const OptionItems& options, std::u16string_view feature) {
    OPTITEM* item;
    return options.find(feature, item) == kOptionDone ? item : nullptr;
}

// The result and `cleared` agree: both are true only when the adjustments were reset.
BOOL CZVUiContext::BClearColorAdjustmentsForMono(BOOL* cleared) {
    *cleared = FALSE;
    OPTITEM* colour = itemOf(options(), u"ColorMode");
    // The search by id fills `colour` when the keyword found nothing, so below this line it points
    // to an item.
    if (!colour && options().findById(DMPUB_COLOR, 0, colour) != kOptionDone) return FALSE;
    // Only the first colour option counts as mono. A colour space managed by the application or by
    // ICM keeps the adjustments; a sheet without that feature passes the test.
    const auto space = options().option(u"ZVInputColorSpace");
    if (colour->Sel != 0 ||
        (space && (equalNoCase(*space, u"MANAGEDBYAPPLN") || equalNoCase(*space, u"ICM"))))
        return FALSE;
    // All but the brightness.
    auto& adjustments = workingSettings.colourAdjustments;
    // Starts at the second element because the brightness is the first.
    std::fill(std::begin(adjustments) + 1, std::end(adjustments), 0);
    *cleared = TRUE;
    return TRUE;
}

// Acts only when the chosen colour space is itself marked. Then the medium is looked at before the
// quality, and only the first of them whose chosen option is marked too is applied; the other
// waits for a later call.
void CZVUiContext::BRefreshConstrainedColorItems() const {
    const OPTITEM* const space = itemOf(options(), u"ZVInputColorSpace");
    OPTITEM* const medium = itemOf(options(), u"MediaType");
    OPTITEM* const quality = itemOf(options(), u"PrintQuality");
    // Looks at the chosen option alone; marks on the item's other options don't count.
    const auto conflicts = [](const OPTITEM& item) { return isMarked(optionAt(item, item.Sel)); };
    if (!space || !medium || !quality || !conflicts(*space)) return;
    for (OPTITEM* const item : {medium, quality}) {
        if (!conflicts(*item)) continue;
        options().apply(*item, {.set = 0});
        return;
    }
}

// The quality group decides the colour mode here: "PQGroup_1" gives 24bpp, any other group gives
// Mono. The colour mode is then hidden, so that it isn't offered beside the group. Without the
// marker feature or a chosen group nothing changes.
void CZVUiContext::VSetBppForPrintQualityGroup() const {
    if (!exists(options(), u"ZVSetBPPForSelectedPQGroup")) return;
    const auto group = options().option(u"PrintQualityGroup");
    if (!group) return;
    options().select(u"ColorMode", equalNoCase(*group, u"PQGroup_1") ? u"24bpp" : u"Mono", kDocumentSheet);
    options().hide(u"ColorMode", kDocumentSheet);
}

// Some fields have other names than the features they set: `lighting` goes to ZVLitheglow and
// `detail` to ZVKeenview.
void CZVUiContext::VSetPhotoEnhancements(const PhotoEnhancements& places) const {
    options().select(u"ZVContrast", places.contrast, kDocumentSheet);
    options().select(u"ZVLitheglow", places.lighting, kDocumentSheet);
    options().select(u"ZVSharpness", places.sharpness, kDocumentSheet);
    options().select(u"ZVKeenview", places.detail, kDocumentSheet);
    options().select(u"ZVSmoothing", places.smoothing, kDocumentSheet);
    options().select(u"ZVRedEyeReduction", places.redEyes, kDocumentSheet);
}

// The option's name is fixed, so this suits only features that have a "HighQuality" option.
void CZVUiContext::BSelectHighQualityOption(const WCHAR* feature) const {
    options().select(textAt(feature), u"HighQuality", kDocumentSheet);
}

// Hands back the status of the first step that fails. The cached text is replaced only after the
// item, its keyword and its option have all been found, so a failure leaves the earlier text.
DWORD CZVUiContext::VCachePrintQualityOption() {
    OPTITEM* item;
    std::u16string option;
    // A status of zero lets the function go on; any other value is returned as it is.
    if (const auto status = options().findById(DMPUB_PRINTQUALITY, 0, item)) return status;
    const auto feature = keywordOf(*item);
    if (!feature) return kOptionNotConverted;
    if (const auto status = options().read(*feature, option)) return status;
    printQuality = option.substr(0, 255);
    return kOptionDone;
}

// --- what the feature description knows

void CZVUiContext::VRestoreQualityOptions(const MacroScan& scan) const {
    if (!block || !block->poemuiobj) return;
    if (OPTITEM* const groups = itemOf(options(), u"PrintQualityGroup")) {
        // The cast turns a negative group into a huge number, so a group outside the list is
        // treated like a hidden one and isn't selected. The scan counts from 0 and the options
        // from 1: group 2 becomes "PQGroup_3".
        const auto place = static_cast<std::size_t>(scan.selectedGroup);
        const bool isHidden = place >= scan.groupHidden.size() || scan.groupHidden[place];
        if (isHidden)
            options().apply(*groups, {});
        else
            options().select(u"PrintQualityGroup", formatText(u"PQGroup_%d", {scan.selectedGroup + 1}),
                             kDocumentSheet);
        // Belongs to the branch with quality groups: the scan's quality is taken even when its
        // group is hidden, but not where the sheet has no groups.
        if (!scan.printQuality.empty()) options().select(u"PrintQuality", scan.printQuality, kDocumentSheet);
    }
    // The keywords of turbo mode and quickdot are looked up for this sheet, while the other
    // features here have fixed ones.
    const WCHAR* const turbo = keywordOf(DriverFeature::TurboMode, *this);
    // "Off" is chosen only if turbo mode isn't disabled and the scan found it off. A disabled
    // turbo mode falls back to the first option.
    if (scan.turboMode == ScanState::Disabled || !scan.turboModeOff)
        options().select(turbo, 0, kDocumentSheet);
    else
        options().select(turbo, u"Off", kDocumentSheet);
    options().select(u"ZVPhotoPaperPrinting",
                     scan.photoPaper == ScanState::Disabled ? 0 : scan.photoPaperChoice, kDocumentSheet);

    OPTITEM* resolution;
    // `resolution` has no value until the search succeeds, so it is read only behind that test.
    const auto feature = options().findById(DMPUB_PRINTQUALITY, 0, resolution) == kOptionDone
                             ? keywordOf(*resolution)
                             : std::nullopt;
    if (feature && !scan.resolution.empty()) options().select(*feature, scan.resolution, kDocumentSheet);
    if (!scan.quickdot.empty())
        options().select(keywordOf(DriverFeature::Quickdot, *this), scan.quickdot, kDocumentSheet);
    if (!scan.screen.empty()) options().select(u"ZVLpiSelection", scan.screen, kDocumentSheet);
}

void CZVUiContext::VApplyMinimizeMarginPopup() {
    constexpr WCHAR kQuestion[] = u"macro_pop_up_MinimizeMargin";
    if (!marginPopupPending) return;
    // Set before the description is checked, so it also becomes true where there is no question to
    // ask.
    marginPopupShown = true;
    if (!description || !description->isLoaded() || !description->macros.find(kQuestion)) return;
    // Cleared so that only an answer given during this macro counts. With 0 afterwards the margins
    // stay untouched; OK selects option 1, any other answer option 0.
    description->popupResult = 0;
    description->BRunMacro(kQuestion, block);
    // Whoever was asked and declined keeps the usual margins.
    if (const int answer = description->popupResult)
        options().select(u"ZVMinimizeMargins", answer == IDOK, kDocumentSheet);
}

// Only the second list is compared with the medium; a name that stands only among the headings
// doesn't count.
BOOL CZVUiContext::BIsMediaInGroup(const WCHAR* group) const {
    std::vector<std::u16string> headings, media;
    const auto medium = options().option(u"MediaType");
    if (!medium || !description || !description->groupLists(textAt(group), headings, media)) return FALSE;
    for (const std::u16string& name : media)
        if (equalNoCase(name, *medium)) return TRUE;
    return FALSE;
}

void CZVUiContext::VRunMaximumDetailMacro() const {
    struct MediaGroup {
        const WCHAR* name;
        const WCHAR* macro;
    };
    constexpr MediaGroup kGroups[] = {{u"ZVPCnLCMediaGroup", u"macro_ZVMaximumDetail_PCnLC"},
                                      {u"ZVGlossEnhancerMediaGroup", u"macro_ZVMaximumDetail_Glossy"},
                                      {u"HWCnDFAMediaGroup", u"macro_ZVMaximumDetail_HWCnDFA"}};
    const auto detail = options().option(u"ZVMaximumDetail");
    if (!detail || !description || !description->isLoaded()) return;
    // Used when no group has the medium. The order of the table matters, as the search stops at
    // the first match. The ending follows the option: "Disabled" or "False" gives "_D", anything
    // else "_E", so a medium of the first group with "True" runs "macro_ZVMaximumDetail_PCnLC_E".
    std::u16string macro = u"macro_ZVMaximumDetail";
    for (const MediaGroup& group : kGroups) {
        if (!BIsMediaInGroup(group.name)) continue;
        macro = group.macro;
        break;
    }
    const bool isOff = equalNoCase(*detail, u"Disabled") || equalNoCase(*detail, u"False");
    description->BRunMacro(macro + (isOff ? u"_D" : u"_E"), block);
}
