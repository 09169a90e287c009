/*
 * Lets a person choose between margins and borderless printing, and set the layout, the
 * enlargement and the margins, with a usage text and previews. Rows made by choice() name a
 * feature and its option. The two radio buttons for margins or borderless have neither, so
 * onChosen carries out their choice and onShow sets their checks. onShow and the enabling tests
 * read the state through marginChoicesOf, where the layout None means borderless.
 */
#include "dialogs/margins_dialog.h"

#include "dialogs/page_margins.h"
#include "options/feature_tests.h"
#include "preview/preview_renderer.h"
#include "resources/option_dialogs.h"

namespace {
bool isBorderless(const CZVUiContext& sheet) {
    return marginChoicesOf(sheet).layout == MarginLayout::None;
}
bool hasMargins(const CZVUiContext& sheet) {
    return !isBorderless(sheet);
}
bool mayBeBorderless(const CZVUiContext& sheet) {
    // A missing item and one flagged OPTIF_DISABLED both rule borderless printing out.
    const OPTITEM* const item = sheet.options().find(Feature::Borderless);
    return item && !(item->Flags & OPTIF_DISABLED);
}

constexpr int kByPrinter = 0, kByApplication = 1;  // enlarge what has no borders

constexpr SettingRow box(int control, int text, std::optional<Feature> needs = {}) {
    return {.control = control, .text = text, .kind = RowKind::Group, .needs = needs};
}
/// A button for one option of a feature.
template <class Choice>
constexpr SettingRow choice(int control, int text, Feature feature, Choice option,
                            SheetQuestion isEnabled = nullptr, int help = -1) {
    // The option is kept as a plain int; onChosen casts it back to MarginLayout for the layout
    // rows.
    return {.control = control,
            .text = text,
            .kind = RowKind::Radio,
            .feature = feature,
            .value = static_cast<int>(option),
            .isEnabled = isEnabled,
            .help = help};
}

// Layout buttons are enabled with margins and enlargement buttons without them, so the buttons of
// one of these groups are disabled at any time.
constexpr SettingRow kRows[] = {
    box(IDC_GB_LAYOUTMODE, 5347),
    {.control = IDC_RB_PRINTMARGINS,
     .text = 6052,
     .kind = RowKind::Radio,
     .needs = Feature::PrintWithMargins},
    {.control = IDC_RB_BORDERLESS,
     .text = 4246,
     .kind = RowKind::Radio,
     .needs = Feature::Borderless,
     .isEnabled = mayBeBorderless,
     .help = 15646},

    box(IDC_GB_LAYOUT, 3004, Feature::LayoutType),
    choice(IDC_RB_STANDARD, 5349, Feature::LayoutType, MarginLayout::Standard, hasMargins, 15644),
    choice(IDC_RB_OVERSIZE_MARGINS, 5350, Feature::LayoutType, MarginLayout::OversizePaper, hasMargins,
           15645),
    choice(IDC_RB_CLIP, 6051, Feature::LayoutType, MarginLayout::Clip, hasMargins, 15646),

    box(IDC_GB_IMG_ENLMT, 5790, Feature::Borderless),
    choice(IDC_RB_AUTO_PRINTER, 6053, Feature::Borderless, kByPrinter, isBorderless, 15647),
    choice(IDC_RB_MANUALLY_PRINTER, 6054, Feature::Borderless, kByApplication, isBorderless, 15648),

    box(IDC_GB_MARGINS, 4717, Feature::MarginType),
    choice(IDC_RB_NORMAL_MARGIN, 5404, Feature::MarginType, MarginChoices::Normal),
    choice(IDC_RB_EXTENDED_MARGINS, 5406, Feature::MarginType, MarginChoices::Extended),
    choice(IDC_RB_SMALL_MARGINS, 5405, Feature::MarginType, MarginChoices::Small),

    box(IDC_GB_USAGE, 4963),
    box(IDC_GB_PREVIEW, 4304),
    {.control = IDC_STA_APPPREVIEW, .text = 5419, .kind = RowKind::Text},
    {.control = IDC_STA_PREVIEW, .text = 5355, .kind = RowKind::Text},
    kOkButton,
    kCancelButton,
};
}  // namespace

DialogTemplate CZVMarginsDlg::dialogTemplate() const {
    return {IDD_DLG_MARGINS, IDD_DLG_MARGINS_RTL};
}

std::span<const SettingRow> CZVMarginsDlg::rows() const {
    return kRows;
}

void CZVMarginsDlg::onChosen(const SettingRow& row) {
    // The latest choice decides which usage text onShow gives; any row but one for the margin set
    // turns it back to the layout.
    explainsMarginSet = row.feature == Feature::MarginType;
    if (row.control == IDC_RB_BORDERLESS || row.control == IDC_RB_PRINTMARGINS)
        printPastEdges(sheet, row.control == IDC_RB_BORDERLESS);
    if (row.feature == Feature::LayoutType) chooseMarginLayout(sheet, static_cast<MarginLayout>(row.value));
}

void CZVMarginsDlg::onShow() {
    const MarginChoices choices = marginChoicesOf(sheet);
    const bool borderless = choices.layout == MarginLayout::None;
    // These two rows name no feature to take a check from, so both are set here, in opposite
    // states.
    CheckDlgButton(window, IDC_RB_BORDERLESS, borderless ? BST_CHECKED : BST_UNCHECKED);
    CheckDlgButton(window, IDC_RB_PRINTMARGINS, borderless ? BST_UNCHECKED : BST_CHECKED);
    const bool hasLayouts = exists(sheet.options(), Feature::PrintWithMargins);
    // Without PrintWithMargins the text is about the margin set, whatever was chosen last.
    setText(control(IDC_STA_USAGE_TEXT),
            explainsMarginSet || !hasLayouts ? usageOfMarginSet(choices) : usageOfLayout(choices));
    InvalidateRect(control(IDC_STA_APP_VIEW), nullptr, FALSE);
}

void CZVMarginsDlg::describePicture(PreviewSettings& shown) const {
    shown.applicationView = control(IDC_STA_APP_VIEW);
}

bool CZVMarginsDlg::onDraw(const DRAWITEMSTRUCT& item) {
    // The application view and the picture areas share one painter, so a request for either one
    // ends in PaintMarginsPreview.
    if (item.CtlID != IDC_STA_APP_VIEW && !PictureArea::isPicture(static_cast<int>(item.CtlID)))
        return OptionDialog::onDraw(item);
    // Without a renderer nothing is drawn, and the item is reported as not handled.
    if (!sheet.picture) return false;
    picture.useRenderer();
    sheet.picture->PaintMarginsPreview(marginChoicesOf(sheet));
    return true;
}
