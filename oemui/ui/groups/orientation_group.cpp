/*
 * Describes the orientation controls as a table: two radio buttons, and boxes for a half turn, a
 * quarter turn and mirroring. A row is read and changed through its own functions or straight
 * through a field of the private settings. The quarter turn is settled anew whenever the group is
 * activated.
 */
#include "groups/orientation_group.h"

#include "resources/group_controls.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/orientation.h"
#include "rules/layout/rolls.h"

namespace {
using Sheet = const CZVUiContext&;

// Both radio buttons share one reader and one chooser and differ in their value, so choosing
// IDC_RB_LANDSCAPE passes 1 to layOnSide. The mirror row wraps its yes or no as an optional number
// to fit.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_ORIENTATION, .text = 3021, .kind = RowKind::Group, .help = 15200},
    {.control = IDC_RB_PORTRAIT,
     .text = 4150,
     .kind = RowKind::Radio,
     .item = DMPUB_ORIENTATION,
     .read = liesOnSide,
     .choose = layOnSide,
     .value = 0,
     .help = 15420},
    {.control = IDC_RB_LANDSCAPE,
     .text = 4151,
     .kind = RowKind::Radio,
     .item = DMPUB_ORIENTATION,
     .read = liesOnSide,
     .choose = layOnSide,
     .value = 1,
     .help = 15421},
    {.control = IDC_CHK_ROTATED,
     .text = 819,
     .kind = RowKind::Check,
     .feature = Feature::OrientRotate180,
     .field = &PrivateDevmode::rotate180,
     .lock = u"Orientation"},
    {.control = IDC_CHK_ROTATE90,
     .text = 4521,
     .kind = RowKind::Check,
     .feature = Feature::Transverse,
     .field = &PrivateDevmode::rotate90,
     .isEnabled = canTurnByQuarter,
     .help = 15507},
    {.control = IDC_CHK_MIRROR,
     .text = 4618,
     .kind = RowKind::Check,
     .feature = Feature::MirrorPrint,
     .read = [](Sheet sheet) { return std::optional<int>(BIsMirrorPrintOn(sheet)); },
     .choose = [](CZVUiContext& sheet, int on) { mirrorPages(sheet, on != 0); },
     .isShown = isMirroringOffered,
     .lock = u"MirrorPrint",
     .help = 15506},
};
}  // namespace

std::span<const SettingRow> OrientationGroup::rows() const {
    return kRows;
}

void OrientationGroup::onActivate() {
    settleQuarterTurn(sheet);
}
