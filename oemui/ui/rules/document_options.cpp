#include "rules/document_options.h"

#include "rules/feature_questions.h"
#include "rules/layout_rules.h"
#include "rules/paper_rules.h"

static constexpr SnapshotRow kDocumentOptions[] = {
    {Feature::PrintQualityGroup},
    {Feature::PrintFinish},
    {Feature::Thriftmode},
    {Feature::OHTInterleave},
    {Feature::OutputBin},
    {Feature::Stapling},
    {Feature::EmulateTonvrelMargins},
    {Feature::SymmetricMargins},
    {Feature::MinimizeMargins},
    {Feature::PrintPreview},
    {Feature::StandardPrintQuality},
    {Feature::PrintQuality},
    {Feature::MaximumDetail},
    {Feature::MorePasses},
    {Feature::NKLGlossEnhancer},
    {Feature::CenterOnPage},
    {Feature::MirrorPrint},
    {Feature::BorderLessPhoto},
    {Feature::QuietPrinting},
    {Feature::BorderLessAutoFit},
    {Feature::AutoDuplexScaling},
    {Feature::Punching},
    {Feature::Folding},
    {Feature::FoldInward},
    {Feature::FoldReverseOpening},
    {Feature::FoldReverseStackOrder},
    {Feature::FoldCreaseOnly},
    {Feature::RedEyeReduction},
    {Feature::Keenview},
    {Feature::Sharpness},
    {Feature::ZVSmoothing},
    {Feature::Litheglow},
    {Feature::Contrast},
    {Feature::InputColorSpace},
    {Feature::ImageShift},
    {Feature::Intent},
    {Feature::InstalledPrintCartridges},
    {Feature::EmulatedPrinters},
    {Feature::ColorMgmtOptions},
    {Feature::NKLPQSettings},
    {Feature::AutoEnhance},
    {Feature::Imprava},
    {Feature::CMYK},
    {Feature::RGB},
    {Feature::DryTime},
    {Feature::InkVolume},
    {Feature::OverSpray},
    {Feature::FaceControl},
    {Feature::RGBColor},
    {Feature::AccountingTabDisplay},
    {Feature::MarginType},
    {Feature::LayoutType},
    {Feature::Borderless},
    {Feature::PrintWithMargins},
    {Feature::CMYKInks},
    {Feature::PrintInGrayScale},
    {Feature::NeutralGrays},
    {Feature::OptimizeFor},
    {Feature::SaveRollPaper},
    {Feature::DisableAutoCutter},
    {Feature::Autorotate},
    {Feature::PosterPrinting},
    {Feature::PosterPrintingOption},
    {.feature = Feature::PaperSize, .item = DMPUB_FORMNAME},
    {Feature::UseAutoDuplexUnit},
    {Feature::RemoveMarginsBetweenPages},
};

void VCollectDocumentOptions(CZVUiContext& sheet) {
    if (sheet.core) sheet.documentOptions.capture(sheet.options(), kDocumentOptions);
}

void VStoreDocumentItemsInSettings(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.core->pPublicDM) return;
    PrivateDevmode& settings = sheet.workingSettings;
    if (!settings.fitToPaper && !BIsBorderlessPaperSelected(sheet))
        settings.fitPaperSize = sheet.core->pPublicDM->dmPaperSize;
    VSyncPaperSizeWithDeviceList(sheet);
    VSyncPageOrderAndOrientation(sheet);
    settings.orientation = orientationOf(sheet.options());
    const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
    settings.pageOrder = order && order->Sel == 1;
    if (BIsBannerPaperSelected(sheet)) {
        settings.duplex = DMDUP_SIMPLEX;
        settings.pagesPerSheetCode = 1;
        settings.fitToPaper = settings.scaleToFit = 0;
        settings.scalePercent = 100;
        sheet.options().select(Feature::PosterPrinting, 0);
    }
    const OPTITEM* const mirror = sheet.options().find(Feature::MirrorPrint);
    if (mirror && exists(sheet.options(), Feature::SimplifiedUI) && (mirror->Sel == 0 || mirror->Sel == 1))
        settings.mirror = mirror->Sel == 0;
}
