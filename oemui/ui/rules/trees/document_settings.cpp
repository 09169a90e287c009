// Carries what a person chose in the document's tree into the settings, and the settings into the DEVMODE.
#include "options/feature_tests.h"
#include "printer/device_numbers.h"
#include "rules/colour/colour_choice.h"
#include "rules/document_options.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/page_papers.h"
#include "rules/paper/paper_rules.h"
#include "rules/trees/tree_rules.h"
#include "settings/private_sections.h"
#include "settings/settings_codes.h"

/// Both sides are printed by the unit, or by hand, which has an item of its own and keeps the edge.
static void takeOverSides(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    const OPTITEM* const unit = sheet.options().findById(DMPUB_DUPLEX);
    const OPTITEM* const manual = sheet.options().find(Feature::PrintOnBothSidesManually);
    const LONG edge = unit ? unit->Sel : 0;
    // By hand counts only while the unit is at 0; with an edge chosen there, the manual item is
    // ignored.
    settings.manualTwoSided = edge == 0 && manual && manual->Sel == 1;
    // For printing by hand the item tells no edge, so the larger of the old value and
    // DMDUP_VERTICAL is taken: simplex (1) becomes vertical (2), while horizontal (3) stays 3.
    settings.duplex = edge == 1                 ? short{DMDUP_VERTICAL}
                      : edge == 2               ? short{DMDUP_HORIZONTAL}
                      : settings.manualTwoSided ? std::max(settings.duplex, short{DMDUP_VERTICAL})
                                                : short{DMDUP_SIMPLEX};
    // Worked out last, from settings that already hold the new duplex value.
    settings.flipPagesUp = flipsPagesUp(settings);
}

// Carries a single item into the working settings. `take` calls this before the rules for layout
// and colour, which read the result; an undo comes here as well.
void takeOver(CZVUiContext& sheet, const OPTITEM& chosen) {
    PrivateDevmode& settings = sheet.workingSettings;
    switch (chosen.DMPubID) {
        case DMPUB_DUPLEX:
            takeOverSides(sheet);
            break;
        case DMPUB_NUP:
            // The settings know more about a booklet than the item.
            if (chosen.Sel == pagesPerSheetOption(sheet)) break;
            settings.booklet = chosen.Sel == kBookletIndex;
            // The flag and the code describe the same choice and must change together, because
            // `followLayout` decides by the flag and hands on the code.
            settings.pagesPerSheetCode = settings.booklet ? kBookletCode : pagesPerSheetCode(chosen.Sel);
            break;
        case DMPUB_SCALE:
            // On other paper the settings know more about the scale than the item.
            if (chosen.Sel != settings.scalePercent)
                settings.scalePercent = settings.documentScale = chosen.Sel;
            break;
        case DMPUB_COLOR:
            readColourChoice(sheet);
            break;
        case DMPUB_DEFSOURCE:
        case DMPUB_MEDIATYPE:
            storeShownPaper(sheet);
            break;
        case kOwnOrientation:
        case kOwnPageOrder:
            // The plug-in's items are brought in line first, because the shared lines below read
            // the page order from the driver's item.
            VSyncPageOrderAndOrientation(sheet);
            [[fallthrough]];
        case DMPUB_ORIENTATION:
        case DMPUB_PAGEORDER: {
            const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
            settings.orientation = orientationOf(sheet.options());
            tellOrientation(sheet);
            // Without a page order item this becomes false, the same as index 0.
            settings.pageOrder = order && order->Sel == 1;
            break;
        }
        default:
            settings.mirror = BIsMirrorPrintOn(sheet);
            if (isFeature(&chosen, Feature::PrintInGrayScale) || isFeature(&chosen, Feature::PrintInSepia))
                readColourChoice(sheet);
            if (!isFeature(&chosen, Feature::PrintOnBothSidesManually)) break;
            // The unit has to be at 0 before the sides are read: `takeOverSides` would otherwise
            // find an edge there and drop the manual choice.
            if (chosen.Sel == 1) sheet.options().selectById(DMPUB_DUPLEX, 0);
            takeOverSides(sheet);
            break;
    }
}

/// The chosen one. Where people named the option after the device listed it, its place tells.
static std::optional<DeviceNumber> mediumOf(const OPTITEM& media, const PaperListCache& lists) {
    const auto listed = deviceNumber(media, media.Sel, lists);
    // A negative selection turns into a huge number here, so the range test below rejects it
    // together with places past the end of the list.
    const auto place = static_cast<std::size_t>(media.Sel);
    if (listed || place >= lists.mediaTypes.size()) return listed;
    return static_cast<DeviceNumber>(lists.mediaTypes[place]);
}

// The rules and the shown colour come first, since the lines after them read what they settled.
// Copying to the DEVMODE comes last for the same reason. `apply` hands the result on as the answer
// to the event.
bool BApplyDocumentTreeToSettings(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    PrivateDevmode& settings = sheet.workingSettings;
    if (!stored || !sheet.core->pPublicDM) return false;
    DEVMODEW& devmode = *sheet.core->pPublicDM;
    const bool isChosen = !sheet.ports.exchange || !sheet.ports.exchange->isSettingsExchange();
    if (sheet.ports.device && isChosen) sheet.ports.device->noteChosenCartridges();
    BApplyChangeRules(sheet);
    showColourChoice(sheet);
    devmode.dmColor = settings.grayscale ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
    // Written to the working and the stored settings alike, so both agree even where this function
    // returns before the copy at its end.
    settings.qualityDots = stored->qualityDots = devmode.dmPrintQuality;

    takeOverSides(sheet);
    if (!hasBothSides(settings)) dropBothSides(sheet);
    const OPTITEM* const straight = sheet.options().find(Feature::StraightPaperPath);
    // Only index 0 has an effect here; another selection leaves the setting as it was.
    if (straight && straight->Sel == 0) settings.straightPaperPath = 0;

    // Without a list of media the paper can't be settled. Colour, quality and sides are already
    // taken over at this point, but nothing below is stored or copied.
    if (!sheet.papers || sheet.papers->mediaTypes.empty()) return false;
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    if (const auto medium = media ? mediumOf(*media, *sheet.papers) : std::nullopt)
        settings.otherPages.media = stored->otherPages.media = static_cast<std::int32_t>(*medium);
    notePaperSize(sheet);
    // 0 would leave it to the application, which nobody can choose here.
    if (const auto limit = sheet.options().option(Feature::ZV16BitAppCompatibility))
        settings.resolutionLimit = stored->resolutionLimit = equalNoCase(*limit, u"Disabled") ? 2 : 1;
    VApplyPagesPerSheetRule(sheet);
    VStoreDocumentItemsInSettings(sheet);
    VCopyWorkingLayoutToDevmode(sheet);
    return true;
}

void VCopyWorkingLayoutToDevmode(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    if (!stored) return;
    // The paper size is settled before the sections are copied, so that a correction still reaches
    // the DEVMODE.
    VSyncPaperSizeWithDeviceList(sheet);
    const PrivateDevmode& settings = sheet.workingSettings;
    for (const SettingsSection section :
         {SettingsSection::Layout, SettingsSection::Watermark, SettingsSection::PagesOnSheet})
        copySection(section, *stored, sheet.core->pPublicDM, &settings);
    // The tree is read into this field for PostScript alone, by VReadLayoutSelection, so with
    // other languages the stored value is kept.
    if (pdlOf(sheet) == kPostScript) stored->thirdOwnOption = settings.thirdOwnOption;
    stored->grayscale = settings.grayscale;
}
