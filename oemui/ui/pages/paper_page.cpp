#include "pages/paper_page.h"

#include <algorithm>

#include "components/product_help.h"
#include "dialogs/custom_paper_dialog.h"
#include "dialogs/custom_quality_dialog.h"
#include "dialogs/margins_dialog.h"
#include "dialogs/paper_trees.h"
#include "dialogs/photo_dialog.h"
#include "options/feature_tests.h"
#include "resources/page_controls.h"
#include "resources/paper_page.h"
#include "rules/borderless.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/layout_rules.h"
#include "rules/margin_choice.h"
#include "rules/own_media.h"
#include "rules/page_papers.h"
#include "rules/paper_choice.h"
#include "rules/quality_rules.h"
#include "rules/two_sided.h"
#include "texts/paper_texts.h"
#include "windows/list_tips.h"

namespace {
using Sheet = const CZVUiContext&;

bool isWide(Sheet sheet) {
    return BIsPlotvanePrinter(sheet);
}
bool isNotWide(Sheet sheet) {
    return !BIsPlotvanePrinter(sheet);
}
/// Wide printers offer a slider between speed and quality, and settings of one's own.
bool hasQualitySlider(Sheet sheet) {
    return exists(sheet.options(), Feature::NKLPQSettings);
}
bool hasQualityList(Sheet sheet) {
    return !hasQualitySlider(sheet);
}
bool usesSlider(Sheet sheet) {
    return sheet.options().option(Feature::NKLPQSettings) == u"StandardOptions";
}
bool hasPhotoSettings(Sheet sheet) {
    const auto has = [&](Feature feature) { return sheet.options().find(feature) != nullptr; };
    constexpr Feature kPhoto[] = {Feature::Contrast, Feature::Litheglow, Feature::Sharpness,
                                  Feature::Keenview, Feature::ZVSmoothing};
    return sheet.workingSettings.spoolingMode == 3 && hasQualityList(sheet) &&
           (std::ranges::all_of(kPhoto, has) || has(Feature::RedEyeReduction));
}
/// Not at the fastest qualities, nor without colours.
bool canImprovePhotos(Sheet sheet) {
    const auto quality = sheet.options().option(Feature::PrintQualityGroup);
    return !sheet.workingSettings.grayscale && quality != u"PQGroup_3" && quality != u"PQGroup_4";
}
bool isOnRoll(Sheet sheet) {
    return sheet.options().option(Feature::InputBin) != u"Sheet";
}
bool offersPreview(Sheet sheet) {
    return isWide(sheet) && isPreviewOffered(sheet);
}

constexpr SettingRow kPaper[] = {
    {.control = IDC_GB_MEDIA_PAPER_OPTIONS, .text = 827, .kind = RowKind::Group},
    {.control = IDC_CBO_MEDIA_SIZE_IS,
     .label = IDC_STA_MEDIA_SIZE_IS,
     .text = 6190,
     .item = DMPUB_FORMNAME,
     .lock = u"PaperSize",
     .help = 15284,
     .macro = kMacrosOfFeature},
    {.control = IDC_STA_MEDIA_SIZE_DIMENSIONS, .kind = RowKind::Text},
    {.control = IDC_BTN_MEDIA_SIZE_DIMENSIONS_ALTX, .kind = RowKind::Button},
    {.control = IDC_BTN_CUSTOM,
     .text = 4252,
     .kind = RowKind::Button,
     .isShown = hasOwnSizeButton,
     .help = 15473},
    {.control = IDC_CHECK_BORDERLESS_PHOTO,
     .text = 4093,
     .kind = RowKind::Check,
     .feature = Feature::BorderLessPhoto,
     .isEnabled = [](Sheet sheet) { return borderlessState(sheet).canChange; },
     .help = 15306},
    {.control = IDC_CHECK_BORDERLESS_AUTOFIT,
     .text = 4031,
     .kind = RowKind::Check,
     .feature = Feature::BorderLessAutoFit,
     .isEnabled = [](Sheet sheet) { return borderlessState(sheet).canFit; },
     .help = 15305},
    {.control = IDC_CBO_MEDIA_SOURCE_IS,
     .label = IDC_STA_MEDIA_SOURCE_IS,
     .text = 6192,
     .item = DMPUB_DEFSOURCE,
     .isShown = [](Sheet sheet) { return takePaper(sheet, shownPages(sheet)) && !shownPages(sheet).feeder; },
     .lock = u"InputBin",
     .hasChanged = havePapersChanged,
     .help = 14025},
    {.control = IDC_CBO_MEDIA_TYPE_IS,
     .label = IDC_STA_MEDIA_TYPE_IS,
     .text = 6191,
     .item = DMPUB_MEDIATYPE,
     .isShown = [](Sheet sheet) { return takePaper(sheet, shownPages(sheet)); },
     .isEnabled = [](Sheet sheet) { return !shownPages(sheet).feeder; },
     .lock = u"MediaType",
     .hasChanged = havePapersChanged,
     .macro = kMacrosOfFeature},
    {.control = IDC_CHK_EXTENDED_MARGINS,
     .text = 4962,
     .kind = RowKind::Check,
     .feature = Feature::MarginType,
     .isShown = [](Sheet sheet) { return marginChoice(sheet) == MarginChoice::Extended; }},
    {.control = IDC_BTN_MARGINS,
     .text = 6055,
     .kind = RowKind::Button,
     .isShown = [](Sheet sheet) { return marginChoice(sheet) == MarginChoice::Layout; },
     .help = 15562},
    {.control = IDC_CHK_SAVE_ROLL_PAPER,
     .text = 4473,
     .kind = RowKind::Check,
     .feature = Feature::SaveRollPaper,
     .isShown = isNotWide,
     .isEnabled = isOnRoll},
    {.control = IDC_CHK_DISABLE_AUTO_CUTTER,
     .text = 4474,
     .kind = RowKind::Check,
     .feature = Feature::DisableAutoCutter,
     .isShown = isNotWide,
     .isEnabled = isOnRoll},
    {.control = IDC_CHK_AUTOROTATE,
     .text = 4957,
     .kind = RowKind::Check,
     .feature = Feature::Autorotate,
     .field = &PrivateDevmode::autoRotate,
     .isShown = isNotWide,
     .isEnabled = canAutorotate},
    {.control = IDC_GB_ORIENTATION, .text = 3021, .kind = RowKind::Group, .isShown = isWide, .help = 15200},
    {.control = IDC_RB_PORTRAIT,
     .text = 4150,
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::orientation,
     .value = DMORIENT_PORTRAIT,
     .isShown = isWide,
     .help = 15420},
    {.control = IDC_RB_LANDSCAPE,
     .text = 6049,
     .kind = RowKind::Radio,
     .field = &PrivateDevmode::orientation,
     .value = DMORIENT_LANDSCAPE,
     .isShown = isWide,
     .help = 15421},
};
constexpr SettingRow kQuality[] = {
    {.control = IDC_IMAGE_ENHANCEMENT,
     .kind = RowKind::Button,
     .isShown = hasPhotoSettings,
     .isEnabled = canImprovePhotos},
    {.control = IDC_GB_PRINT_QUALITY, .text = 823, .kind = RowKind::Group},
    {.control = IDC_CBO_PRINT_QUALITY,
     .feature = Feature::PrintQualityGroup,
     .isShown = hasQualityList,
     .lock = u"Resolution",
     .help = RowHelp::ofItemElse(15131),
     .macro = kMacrosOfFeature},
    {.control = IDC_RB_STNDARD_OPTIONS,
     .text = 5945,
     .kind = RowKind::Radio,
     .feature = Feature::NKLPQSettings,
     .option = u"StandardOptions",
     .help = 15699},
    {.control = IDC_STATIC_PQ_SPEED,
     .text = 5772,
     .kind = RowKind::Text,
     .isShown = hasQualitySlider,
     .isEnabled = usesSlider},
    {.control = IDC_STATIC_PQ_QUALITY,
     .text = 5773,
     .kind = RowKind::Text,
     .isShown = hasQualitySlider,
     .isEnabled = usesSlider},
    {.control = IDC_SLIDER_PQ_SETTINGS,
     .kind = RowKind::Slider,
     .feature = Feature::StandardPrintQuality,
     .isShown = hasQualitySlider,
     .isEnabled = usesSlider},
    {.control = IDC_RB_CUSTOM_OPTIONS,
     .text = 5944,
     .kind = RowKind::Radio,
     .feature = Feature::NKLPQSettings,
     .option = u"CustomOptions",
     .help = 15700},
    {.control = IDC_BTN_PAPERMEDIA_PQ_SETTINGS,
     .text = 895,
     .kind = RowKind::Button,
     .isShown = hasQualitySlider,
     .isEnabled = [](Sheet sheet) { return !usesSlider(sheet); }},
    {.control = IDC_OPTIMIZE_FOR,
     .text = 91,
     .kind = RowKind::Text,
     .needs = Feature::OptimizeFor,
     .isShown = hasQualityList},
    {.control = IDC_RB_DRAWING_TEXT,
     .text = 4477,
     .kind = RowKind::Radio,
     .feature = Feature::OptimizeFor,
     .option = u"OptimizeText",
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15470),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_RB_IMAGES,
     .text = 4620,
     .kind = RowKind::Radio,
     .feature = Feature::OptimizeFor,
     .option = u"OptimizeImage",
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15470),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_CHK_THRIFTMODE,
     .text = 3052,
     .kind = RowKind::Check,
     .feature = Feature::Thriftmode,
     .isShown = hasQualityList,
     .lock = u"Thriftmode"},
    {.control = IDC_CHK_GLOSS,
     .text = 825,
     .kind = RowKind::Check,
     .feature = Feature::PrintFinish,
     .isShown = hasQualityList,
     .lock = u"PrintFinish"},
    {.control = IDC_CHK_OHTINTERLEAVE,
     .text = 5433,
     .kind = RowKind::Check,
     .feature = Feature::OHTInterleave,
     .isShown = isNotWide},
    {.control = IDC_CHK_MAX_DETAILS,
     .text = 4478,
     .kind = RowKind::Check,
     .feature = Feature::MaximumDetail,
     .isShown = hasQualityList,
     .help = RowHelp::ofItemElse(15468),
     .macro = u"macro_ZVOptimizeFor"},
    {.control = IDC_STA_RENDER,
     .label = IDC_STA_RENDER_DPI,
     .text = 3991,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15307},
    {.control = IDC_COLOR_INPUT,
     .label = IDC_COLOR_INPUT_DPI,
     .text = 3992,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15307},
    {.control = IDC_COLOR_OUTPUT_DPI,
     .label = IDC_COLOR_OUTPUT,
     .text = 3993,
     .kind = RowKind::Text,
     .needs = Feature::PQDPI,
     .help = 15308},
    {.control = IDC_CHK_QUIET_PRINTING,
     .text = 5802,
     .kind = RowKind::Check,
     .feature = Feature::QuietPrinting,
     .help = 15564},
    {.control = IDC_CHK_SHOW_PREVIEW_FIN,
     .text = {5152, u"Show previe&w before printing"},
     .kind = RowKind::Check,
     .feature = Feature::PrintPreview,
     .isShown = offersPreview},
    {.control = IDC_BTN_HELP, .text = 797, .kind = RowKind::Text, .help = 15400},
    {.control = IDC_BTN_PAPERMEDIA_PRINTINGHELP,
     .text = 4219,
     .kind = RowKind::Button,
     .isShown = [](Sheet sheet) { return productHelpCommand(sheet.core, kPaperQualityHelp).has_value(); },
     .help = 15499},
};

/// Wide printers name some things otherwise.
int wideText(int control) {
    switch (control) {
        case IDC_CBO_MEDIA_SIZE_IS:
            return 6166;
        case IDC_CBO_MEDIA_SOURCE_IS:
            return 5331;
        case IDC_CBO_MEDIA_TYPE_IS:
            return 5308;
        default:
            return 0;
    }
}
}  // namespace

PaperPage::PaperPage(CZVUiContext& shared)
    : Page(shared, SheetPage::PaperQuality), parts(shared), newPapers(shared) {
    table = DocumentParts::rows(sheet);
    table.insert(table.end(), std::begin(kPaper), std::end(kPaper));
    table.insert(table.end(), std::begin(kQuality), std::end(kQuality));
    for (SettingRow& row : table)
        if (const int text = isWide(sheet) ? wideText(row.control) : 0) row.text = text;
}

DialogTemplate PaperPage::dialog() const {
    return {IDD_DLG_PAPER_MEDIA, IDD_DLG_PAPER_MEDIA_RTL};
}

/// Qualities that the chosen paper can't have aren't offered.
void PaperPage::changeEntries(const SettingRow& row, ListEntries& entries) const {
    newPapers.addEntries(row, entries);
    offerRecentPapers(sheet, row, entries);
    if (row.control == IDC_CBO_MEDIA_TYPE_IS) loadedPaper.mark(entries);
    if (row.control != IDC_CBO_PRINT_QUALITY) return parts.changeEntries(row, entries);
    const OPTITEM& item = *itemOf(sheet, row);
    std::erase_if(entries, [&](const ListEntry& entry) {
        const OPTPARAM* const option = optionAt(item, entry.value);
        return option && entry.value != item.Sel && option->Flags & OPTPF_OVERLAY_WARNING_ICON;
    });
}

// --- choices

bool PaperPage::mayChoose(const SettingRow& row, int value) {
    const OPTITEM* const item = itemOf(sheet, row);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    previous = feature ? sheet.options().option(*feature).value_or(u"") : std::u16string();
    if (row.control != IDC_CHECK_BORDERLESS_PHOTO) return true;
    setBorderless(sheet, value != 0);
    applyPaperChoice(sheet, sheet.options().option(Feature::PaperSize).value_or(u""));
    return false;  // the feature follows the paper
}

void PaperPage::onOwnEntry(const SettingRow& row, int value) {
    newPapers.act(value, window);
    if (value == kCustomPaperEntry) nameOwnSize();
    const auto paper = value == kMorePapersEntry ? choosePaperFromTree(sheet, row, window) : std::nullopt;
    if (!paper) return;
    choose(row, *paper);
    rememberPapers(sheet);
}

void PaperPage::onChosen(const SettingRow& row) {
    switch (row.control) {
        case IDC_CBO_MEDIA_SIZE_IS:
            return applyPaperChoice(sheet, previous);
        case IDC_CBO_MEDIA_TYPE_IS:
            return applyMediaChoice(sheet, previous);
        case IDC_CBO_MEDIA_SOURCE_IS:
            return applySourceChoice(sheet);
        case IDC_CBO_PRINT_QUALITY:
            return applyQualityChoice(sheet);
        case IDC_SLIDER_PQ_SETTINGS:
        case IDC_RB_STNDARD_OPTIONS:
            return applyStandardQuality(sheet);
        case IDC_RB_PORTRAIT:
        case IDC_RB_LANDSCAPE:
            return setOrientation(sheet, sheet.workingSettings.orientation);
        default:
            return parts.onChosen(row.control);
    }
}

/// What a cover is made of says nothing about the document.
bool PaperPage::hasMacros(const SettingRow& row) const {
    return row.control != IDC_CBO_MEDIA_TYPE_IS || shownPages(sheet).kind == PageKind::Other;
}

void PaperPage::nameOwnSize() {
    const auto papers = std::ranges::find(table, IDC_CBO_MEDIA_SIZE_IS, &SettingRow::control);
    const auto before = sheet.options().selectedName(DMPUB_FORMNAME);
    CZVCustomPaperDlg dialog(sheet);
    dialog.open(window);
    const auto paper = dialog.paper();
    if (paper && *paper != itemOf(sheet, *papers)->Sel)
        choose(*papers, *paper);
    else if (paper || sheet.options().selectedName(DMPUB_FORMNAME) != before)  // changed, or deleted
        applyPaperChoice(sheet, {});
    rememberPapers(sheet);
}

void PaperPage::onButton(int control) {
    parts.onButton(control, common);
    if (control == IDC_BTN_CUSTOM) nameOwnSize();
    if (control == IDC_IMAGE_ENHANCEMENT) CZVImageEnhancementDlg(sheet).open(window);
    if (control == IDC_BTN_MARGINS) CZVMarginsDlg(sheet).open(window);
    if (control == IDC_BTN_PAPERMEDIA_PQ_SETTINGS) CZVCustomPrintQualityDlg(sheet).open(window);
    if (control == IDC_BTN_MEDIA_SIZE_DIMENSIONS_ALTX) SetFocus(this->control(IDC_STA_MEDIA_SIZE_DIMENSIONS));
    if (control == IDC_STA_MEDIA_SIZE_DIMENSIONS || control == IDC_BTN_MEDIA_SIZE_DIMENSIONS_ALTX)
        sheet.workingSettings.metric = !sheet.workingSettings.metric;
}

// --- the sheet

void PaperPage::onOpen() {
    parts.open(window);
    sizeLink.attach(control(IDC_STA_MEDIA_SIZE_DIMENSIONS));
    constexpr int kSizeTip = 5027, kTypeTip = 5028;
    if (!isWide(sheet)) return;
    if (!isPreviewOffered(sheet)) sheet.options().select(Feature::PrintPreview, 0);
    if (exists(sheet.options(), Feature::SimplifiedUI)) return;
    const ListTips tips(window);
    tips.add(control(IDC_CBO_MEDIA_SIZE_IS), sheet.text(kSizeTip));
    tips.add(control(IDC_CBO_MEDIA_TYPE_IS), sheet.text(kTypeTip));
}

void PaperPage::onActivate() {
    loadedPaper.read(sheet);
    BSyncDuplexItem(sheet);
    rememberPapers(sheet);
    parts.onActivate();
    syncAutorotation(sheet);
}

bool PaperPage::onLeave() {
    parts.onLeave();
    noteOwnMedium(sheet);
    noteQuality(sheet);
    return true;
}

bool PaperPage::onApply() {
    VResolveManualDuplexChange(sheet);
    BRefreshConstrainedColorItems(sheet);
    VCachePrintQualityOption(sheet);
    return true;
}

bool PaperPage::onDraw(const DRAWITEMSTRUCT& item) {
    if (item.CtlID == IDC_STA_MEDIA_SIZE_DIMENSIONS) return sizeLink.draw(item), true;
    return parts.onDraw(item) || Page::onDraw(item);
}

void PaperPage::onShow() {
    constexpr int kPhotos = 4858, kBusinessPictures = 4831;
    parts.onShow();
    if (sheet.papers)
        SetWindowTextW(control(IDC_STA_MEDIA_SIZE_DIMENSIONS),
                       paperSizeText(sheet.texts.get(),
                                     {sheet.workingSettings, sheet.publicPart, *sheet.papers}, isWide(sheet))
                           .c_str());
    const bool isForBusiness = sheet.options().option(Feature::Quenrath) == u"ZVBusinessPrinting";
    setText(control(IDC_IMAGE_ENHANCEMENT), isForBusiness ? kBusinessPictures : kPhotos);
    showResolutions();
    loadedPaper.show(window);
    Page::onShow();
    // What is beside the list of papers says enough about sheets.
    if (!isWide(sheet))
        for (const int text : {IDC_PREVIEW_DIMENSIONS, IDC_PREVIEW_DOCSIZE})
            ShowWindow(control(text), SW_HIDE);
}

/// What the description's rules found out about black, colours in the picture, and colours on paper.
void PaperPage::showResolutions() const {
    constexpr int kValues[] = {IDC_STA_RENDER, IDC_COLOR_INPUT, IDC_COLOR_OUTPUT_DPI}, kSeparator = 3994;
    if (!sheet.description) return;
    for (std::size_t i = 0; i < std::size(kValues); ++i) {
        const int text = sheet.description->results.messages[i];
        SetWindowTextW(
            control(kValues[i]),
            (sheet.text(kSeparator) + (text ? u' ' + sheet.text(text) : std::u16string())).c_str());
    }
}
