#include "printer_rules.h"

#include <cstring>

#include "rules/description/feature_xml.h"
#include "rules/document_options.h"
#include "rules/finishing/sheet_path.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/poster.h"
#include "rules/layout/sent_as_pictures.h"
#include "rules/sheet_window.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"

using testing::ElementsAre;

namespace {
class LayoutRules : public rules_tests::PrinterRules {
protected:
    /// The plug-in's own orientation and page order.
    void addOwnItems() {
        for (OPTITEM& item : own) {
            item = {.cbSize = sizeof(OPTITEM), .pOptType = &type};
            item.DMPubID = static_cast<BYTE>(103 + (&item - own));
        }
        sheet->core->pOEMOptItems = own;
        sheet->core->cOEMOptItems = 2;
    }
    OPTPARAM choices[2]{};
    OPTTYPE type{.cbSize = sizeof(OPTTYPE), .Type = TVOT_2STATES, .Count = 2, .pOptParam = choices};
    OPTITEM own[2]{};
};

TEST_F(LayoutRules, ThePagesPerSheetFollowTheSettings) {
    useSample("office_ps.gpd");
    struct Case {
        int code, booklet, byHand;
        const char* option;
    };
    for (const Case& test :
         {Case{3, 0, 0, "4"}, Case{1, 0, 0, "1"}, Case{1, 1, 0, "Booklet"}, Case{1, 1, 1, "1"}}) {
        settings().pagesPerSheetCode = test.code;
        settings().booklet = test.booklet;
        settings().manualTwoSided = test.byHand;
        VApplyPagesPerSheetRule(*sheet);
        EXPECT_EQ(chosen("PagesPerSheet"), test.option);
    }
}

TEST_F(LayoutRules, TheTreeAndThePlugInSayTheSame) {
    useSample("office_pcl.gpd");
    addOwnItems();
    VSetPageOrder(*sheet, 1);
    EXPECT_EQ(chosen("PageOrder"), "BackToFront");
    EXPECT_EQ(own[1].Sel, 1);
    VSetPageOrder(*sheet, 2);
    EXPECT_EQ(chosen("PageOrder"), "FrontToBack");
    own[0].Sel = 1;
    platform::CoreUpdates updates;
    VSyncPageOrderAndOrientation(*sheet);
    const auto calls = updates.take();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].feature, "Orientation");
    EXPECT_EQ(calls[0].previous, 1);

    VStoreDocumentItemsInSettings(*sheet);
    EXPECT_EQ(settings().orientation, DMORIENT_LANDSCAPE);
}

TEST_F(LayoutRules, LayoutFunctionsStayOnWhileSomethingNeedsThem) {
    for (const char* const file : {"office_pcl.gpd", "office_ps.gpd", "photo.gpd", "wide.gpd"}) {
        useSample(file);
        OPTITEM* const functions = options->item("LayoutFunctions");
        ASSERT_TRUE(functions);
        choose({"LayoutFunctions.Off"});
        settings().pagesPerSheetCode = 1;
        VSyncFirstFeatureItem(*sheet);
        EXPECT_EQ(chosen("LayoutFunctions"), "Off") << file;
        settings().pagesPerSheetCode = 2;
        VSyncFirstFeatureItem(*sheet);
        EXPECT_EQ(chosen("LayoutFunctions"), "On") << file;
        EXPECT_TRUE(functions->Flags & OPTIF_DISABLED);
        settings().pagesPerSheetCode = 1;
        VSyncFirstFeatureItem(*sheet);
        EXPECT_FALSE(functions->Flags & OPTIF_DISABLED);
    }
}

TEST_F(LayoutRules, TheCoresOwnOptionsStandWhereTheyAreCounted) {
    useSample("office_ps.gpd");
    std::vector<std::u16string> found;
    for (int place = 0; place < 8; ++place)
        found.push_back(keywordOf(*sheet->options().findById(DMPUB_NONE, place)).value_or(u""));
    EXPECT_THAT(found, testing::ElementsAre(u"LayoutFunctions", u"PostScriptCustomPageSize", u"OutputFormat",
                                            u"TTDownloadFormat", u"OutputPSLevel", u"PSErrorHandler",
                                            u"MirrorPrint", u"NegativePrint"));
}

TEST_F(LayoutRules, APosterHasItsSizeFromTheDriver) {
    useSample("office_pcl.gpd");
    EXPECT_FALSE(BGetPosterSelection(*sheet));
    choose({"ZVPosterPrinting.TRUE", "ZVPosterPrintingOption.4x4"});
    EXPECT_EQ(BGetPosterSelection(*sheet), 2);

    useSample("photo.gpd");
    EXPECT_FALSE(BGetPosterSelection(*sheet));
    choose({"ZVPosterPrintingOptionSUI.5x5"});
    EXPECT_EQ(BGetPosterSelection(*sheet), 3);
}

TEST_F(LayoutRules, PicturesAreNotTurned) {
    useSample("wide.gpd");
    choose({"ZVTransverse.On"});
    settings().spoolingMode = 1;
    settings().rotate90 = 1;
    EXPECT_FALSE(BResetTransverseForBitmap(*sheet));
    choose({"ZVSendJobAsBitmap.VelteMode24bpp"});
    VUpdateSendAsBitmapFlag(*sheet);
    EXPECT_EQ(settings().sentAsBitmap, 1);
    EXPECT_TRUE(BResetTransverseForBitmap(*sheet));
    EXPECT_EQ(chosen("ZVTransverse"), "Off");
    EXPECT_EQ(settings().rotate90, 0);
}

TEST_F(LayoutRules, SheetsComeOutAndGoBackTheRightWay) {
    useSample("office_pcl.gpd");
    settings().outputBinPresent = 1;
    choose({"OutputBin.Left_FaceUp"});
    EXPECT_TRUE(BIsOutputBinFaceUp(*sheet));
    choose({"OutputBin.Upper"});
    EXPECT_FALSE(BIsOutputBinFaceUp(*sheet));
    EXPECT_EQ(settings().outputFaceUp, 0);
    EXPECT_EQ(IGetManualFeedOrientation(*sheet), 1);
    EXPECT_EQ(settings().manualFeedFaceUp, 1);
    settings().straightPaperPath = 1;
    IGetManualFeedOrientation(*sheet);
    EXPECT_EQ(settings().manualFeedFaceUp, 0);

    EXPECT_TRUE(VApplyManualDuplexDialogItems(*sheet));
    std::int32_t third[8];
    std::memcpy(third, settings().turningSteps[2], sizeof third);
    EXPECT_THAT(third, ElementsAre(3140, 1, 0, 0, 0, 0, 30009, 0));

    // Steps that don't exist would lie in other settings.
    useText(R"(*Feature: ZVManualDuplexDialogItems { *Option: Step_0_FACEUP-ROTATE "a_1_b_2"
  *Option: Step_4_FACEUP-ROTATE "a_1_b_2" *Option: Step_-1_FACEUP-ROTATE "a_1_b_2" *Option: Step "a" })");
    const PrivateDevmode before = settings();
    EXPECT_TRUE(VApplyManualDuplexDialogItems(*sheet));
    EXPECT_EQ(std::memcmp(&before, &settings(), sizeof before), 0);
}

TEST_F(LayoutRules, PostScriptPrintersHearHowTheSheetLies) {
    useSample("office_ps.gpd");
    setOrientation(*sheet, DMORIENT_LANDSCAPE);
    EXPECT_EQ(chosen("ZVOrientation"), "ZVOrientationLandscape");
    setOrientation(*sheet, DMORIENT_PORTRAIT);
    EXPECT_EQ(chosen("ZVOrientation"), "ZVOrientationPortrait");
}

class BinNames : public DeviceQuery {
public:
    bool canUpdate() override { return true; }
    bool update(OEMCUIPPARAM&) override { return false; }
    void showError(HWND) override {}
    void noteStatusUsed() override {}
    std::optional<int> duplexUnit() override { return {}; }
    std::optional<int> secondTray() override { return {}; }
    int cartridges() override { return 0; }
    void noteChosenCartridges() override {}
    std::vector<std::u16string> outputBinNames() override { return {u"Anna", u"", u"Carla", u"Dora"}; }
    std::vector<std::u16string> mediaNames() override { return {}; }
};

TEST_F(LayoutRules, BinsHaveTheNamesOfTheirPeople) {
    useSample("office_pcl.gpd");
    BinNames device;
    sheet->ports.device = &device;
    VApplyDeviceOutputBinNames(*sheet);
    const auto names = sheet->options().names(*options->item("OutputBin"));
    EXPECT_THAT(std::vector(names.end() - 8, names.end() - 3),
                ElementsAre(u"Anna", u"Mailbox 2", u"Carla", u"Dora", u"Mailbox 5"));
}

TEST_F(LayoutRules, ADrivenSheetHidesAndClosesItself) {
    useSample("office_pcl.gpd");
    const HWND frame = CreateWindowExW(0, u"STATIC", u"Preferences", WS_POPUP | WS_VISIBLE, 0, 0, 200, 200,
                                       nullptr, nullptr, nullptr, nullptr);
    const HWND page =
        CreateWindowExW(0, u"STATIC", u"", WS_CHILD, 0, 0, 100, 100, frame, nullptr, nullptr, nullptr);
    MSG message;
    EXPECT_FALSE(BShowInstallNotice(*sheet, page, TRUE));
    EXPECT_TRUE(IsWindowVisible(frame));
    VAppendVersionToTitle(*sheet, page);
    VAppendVersionToTitle(*sheet, page);
    EXPECT_EQ(platform::testing::textOf(frame), u"Preferences (1.0)");

    writeNumber(u"InstallationComplete", 1);
    EXPECT_TRUE(BShowInstallNotice(*sheet, page, TRUE));
    EXPECT_FALSE(IsWindowVisible(frame));
    EXPECT_TRUE(PeekMessageW(&message, frame, PSM_PRESSBUTTON, PSM_PRESSBUTTON, PM_REMOVE));
    EXPECT_EQ(message.wParam, PSBTN_OK);
    DestroyWindow(frame);
}
}  // namespace
