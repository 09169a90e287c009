/*
 * Recognises media for printing discs by marks in the keyword of the media type, and brings the
 * other settings into line after a change of medium. settleDisc compares the medium selected now
 * with the previous one, so it must run after the selection and be given the old keyword.
 */
#include "rules/paper/disc_media.h"

#include "rules/description/feature_xml.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/resizing.h"
#include "rules/paper/borderless.h"
#include "rules/quality/photo_settings.h"

namespace {
// A keyword with _CD_TATTOO in it holds both marks.
constexpr std::u16string_view kDisc = u"_CD_", kTransfer = u"CD_TATTOO";

bool contains(std::u16string_view medium, std::u16string_view mark) {
    return medium.find(mark) != medium.npos;
}
std::u16string mediumOf(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::MediaType).value_or(u"");
}
}  // namespace

bool isForDisc(const CZVUiContext& sheet) {
    return contains(mediumOf(sheet), kDisc);
}

bool isDiscTransfer(const CZVUiContext& sheet) {
    return contains(mediumOf(sheet), kTransfer);
}

void settleDisc(CZVUiContext& sheet, std::u16string_view previousMedium) {
    const bool isTransfer = isDiscTransfer(sheet);
    // Mirroring changes only on the way to or from transfer paper, so other changes of medium keep
    // what was chosen for it.
    if (isTransfer != contains(previousMedium, kTransfer)) mirrorPages(sheet, isTransfer);
    if (isForDisc(sheet)) {
        dropBothSides(sheet);
        dropPages(sheet);
        dropPoster(sheet);
        if (isTransfer) chooseResizing(sheet, Resizing::None);
        setBorderless(sheet, false);
        runMacro(sheet, u"macro_CD_DVD");
    } else if (!contains(previousMedium, kDisc)) {
        // A medium that has just left the disc behind still goes on to the photo correction.
        return;
    }
    settlePhotoCorrection(sheet);
}
