// The document's options as a whole: noted when the tree of options was built, and carried into the settings.
#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

static constexpr SnapshotRow kDocumentOptions[] = {
    {u"PrintQualityGroup"},
    {u"PrintFinish"},
    {u"Thriftmode", u"JCLThriftmode"},
    {u"OHTInterleave"},
    {u"OutputBin"},
    {u"Stapling", u"StapleLocation"},
    {u"ZVEmulateTonvrelMargins"},
    {u"ZVSymmetricMargins"},
    {u"ZVMinimizeMargins"},
    {u"ZVPrintPreview"},
    {u"StandardPrintQuality"},
    {u"PrintQuality"},
    {u"ZVMaximumDetail"},
    {u"ZVMorePasses"},
    {u"ZVNKLGlossEnhancer"},
    {u"ZVCenterOnPage"},
    {u"ZVMirrorPrint"},
    {u"ZVBorderLessPhoto"},
    {u"ZVQuietPrinting"},
    {u"ZVBorderLessAutoFit"},
    {u"ZVAutoDuplexScaling"},
    {u"Punching"},
    {u"Folding"},
    {u"FoldInward"},
    {u"FoldReverseOpening"},
    {u"FoldReverseStackOrder"},
    {u"FoldCreaseOnly"},
    {u"ZVRedEyeReduction"},
    {u"ZVKeenview"},
    {u"ZVSharpness"},
    {u"ZVSmoothing"},
    {u"ZVLitheglow"},
    {u"ZVContrast"},
    {u"ZVInputColorSpace"},
    {u"ZVImageShift"},
    {u"ZVIntent"},
    {u"ZVInstalledPrintCartridges"},
    {u"ZVEmulatedPrinters"},
    {u"ZVColorMgmtOptions"},
    {u"ZVNKLPQSettings"},
    {u"ZVAutoEnhance"},
    {u"ZVImprava"},
    {u"ZVCMYK"},
    {u"ZVRGB"},
    {u"ZVDryTime", u"JCLZVDryTime"},
    {u"ZVInkVolume", u"JCLZVInkVolume"},
    {u"ZVOverSpray"},
    {u"FaceControl"},
    {u"RGBColor"},
    {u"ZVAccountingTabDisplay"},
    {u"ZVMarginType"},
    {u"ZVLayoutType"},
    {u"ZVBorderless"},
    {u"ZVPrintWithMargins"},
    {u"CMYKInks"},
    {u"ZVPrintInGrayScale", u"JCLZVPrintInGrayScale"},
    {u"ZVNeutralGrays"},
    {u"ZVOptimizeFor"},
    {u"ZVSaveRollPaper"},
    {u"ZVDisableAutoCutter"},
    {u"ZVAutorotate"},
    {u"ZVPosterPrinting"},
    {u"ZVPosterPrintingOption"},
    {.feature = u"PaperSize", .item = DMPUB_FORMNAME},
    {u"ZVUseAutoDuplexUnit"},
    {u"ZVRemoveMarginsBetweenPages"},
};

void CZVUiContext::VCollectDocumentOptions() {
    if (block) documentOptions.capture(options(), pdlOf(*this), kDocumentOptions);
}

void CZVUiContext::VStoreDocumentItemsInSettings() {
    if (!block || !block->pPublicDM) return;
    PrivateDevmode& settings = workingSettings;
    if (!settings.fitToPaper && !BIsBorderlessPaperSelected())
        settings.fitPaperSize = block->pPublicDM->dmPaperSize;
    VSyncPaperSizeWithDeviceList();
    VSyncPageOrderAndOrientation();
    OPTITEM* item;
    settings.orientation = orientationOf(options());
    settings.pageOrder = options().findById(DMPUB_PAGEORDER, 0, item) == kOptionDone && item->Sel == 1;
    if (BIsBannerPaperSelected()) {
        settings.duplex = DMDUP_SIMPLEX;
        settings.pagesPerSheetCode = 1;
        settings.fitToPaper = settings.scaleToFit = 0;
        settings.scalePercent = 100;
        options().select(u"ZVPosterPrinting", 0, kDocumentSheet);
    }
    if (exists(options(), u"ZVSimplifiedUI") && BIsMirrorPrintSupported() &&
        options().find(u"ZVMirrorPrint", item) == kOptionDone && (item->Sel == 0 || item->Sel == 1))
        settings.mirror = item->Sel == 0;
}
