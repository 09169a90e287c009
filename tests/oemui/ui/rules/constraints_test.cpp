#include "rules/description/constraints.h"
#include "description.h"
#include "testing/dialog_builder.h"

using platform::PrinterOptions;

namespace {
enum Control : int { kGrayscale = 917, kMorePasses = 999, kMargins = 1020 };

/// A sheet with the three groups of the plug-in and a page that shows them.
class Constraints : public rules_tests::Description {
protected:
    void open(const char* name) {
        const std::string file = name;
        printer = std::make_unique<PrinterOptions>(platform::samplePrinter(file + ".gpd"));
        ASSERT_TRUE(loadFile(platform::samplePrinter(file + ".xml")));
        sheet.core = printer->block();
        set = std::make_unique<ConstraintSet>(sheet.texts);
        ASSERT_TRUE(set->load(xml.document()));
        add<MarginsControlGroup>(u"ZVBorderless");
        add<GrayscaleControlGroup>(u"ZVPrintInGrayScale");
        add<MorePassesControlGroup>(u"ZVMorePasses");
        const auto dialog =
            platform::testing::DialogBuilder(u"Page", 190, 80, WS_POPUP | WS_VISIBLE)
                .label(u"Paper type:", 1, 20, 10, 50)
                .button(u"Print in &grayscale", kGrayscale, 20, 25, 110, BS_AUTOCHECKBOX | WS_TABSTOP)
                .button(u"More &passes", kMorePasses, 20, 40, 110, BS_AUTOCHECKBOX | WS_TABSTOP)
                .button(u"&Without margins", kMargins, 20, 55, 110, BS_AUTOCHECKBOX | WS_TABSTOP)
                .build();
        page = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, nullptr, 0);
        ASSERT_TRUE(page);
    }
    template <class Group>
    void add(const WCHAR* feature) {
        auto group = std::make_unique<Group>(sheet);
        group->setFeature(feature);
        set->addControlGroup(std::move(group));
    }
    void TearDown() override {
        set.reset();
        DestroyWindow(page);
        Description::TearDown();
    }

    /// As a page does it: the option is chosen, then the constraints hear of it. Answers the cancel flag.
    BOOL choose(const char* feature, const char* option) {
        EXPECT_TRUE(printer->choose(feature, option)) << feature;
        BOOL cancel = FALSE;
        const std::string name = feature, keyword = option;
        set->onOptionSelected(std::u16string(name.begin(), name.end()),
                              std::u16string(keyword.begin(), keyword.end()), page, &cancel);
        return cancel;
    }
    bool attach(const WCHAR* feature, int control) {
        return set->findControlGroup(feature)->attach(page, control);
    }
    bool isEnabled(int control) const { return IsWindowEnabled(GetDlgItem(page, control)); }
    /// The sign beside a control follows it in the order of the page.
    HWND signOf(int control) const { return GetWindow(GetDlgItem(page, control), GW_HWNDNEXT); }

    std::unique_ptr<PrinterOptions> printer;
    CZVUiContext sheet;
    std::unique_ptr<ConstraintSet> set;
    HWND page = nullptr;
};

TEST_F(Constraints, AskBeforeTheyChangeAnotherOption) {
    open("photo");
    ASSERT_TRUE(attach(u"ZVPrintInGrayScale", kGrayscale));
    EXPECT_FALSE(IsWindowVisible(signOf(kGrayscale)));
    ASSERT_TRUE(printer->choose("ZVPrintInGrayScale", "BlackOnly"));

    platform::testing::answerMessageBoxes({IDCANCEL, IDOK});
    EXPECT_TRUE(choose("MediaType", "PREMIUM_PHOTO"));
    EXPECT_EQ(printer->chosen("ZVPrintInGrayScale"), "BlackOnly");
    EXPECT_TRUE(isEnabled(kGrayscale));

    EXPECT_FALSE(choose("MediaType", "PREMIUM_PHOTO"));
    EXPECT_EQ(printer->chosen("ZVPrintInGrayScale"), "FALSE");
    EXPECT_FALSE(isEnabled(kGrayscale));
    EXPECT_TRUE(IsWindowVisible(signOf(kGrayscale)));
    const auto asked = platform::testing::takeMessageBoxes();
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[0].caption, u"Feature tip");
    EXPECT_NE(asked[0].text.find(u"Photo paper can't be printed with black ink alone."),
              std::u16string::npos);

    // Now nothing speaks against photo paper any more; other paper lifts it all.
    EXPECT_FALSE(choose("MediaType", "ADVANCED_PHOTO"));
    EXPECT_FALSE(choose("MediaType", "PLAIN"));
    EXPECT_TRUE(isEnabled(kGrayscale));
    EXPECT_FALSE(IsWindowVisible(signOf(kGrayscale)));
    EXPECT_TRUE(platform::testing::takeMessageBoxes().empty());
}

TEST_F(Constraints, TheSignTellsWhy) {
    open("wide");
    ASSERT_TRUE(printer->choose("PrintQuality", "Best"));
    ASSERT_TRUE(printer->choose("ZVMorePasses", "Enabled"));
    choose("PrintQuality", "Normal");  // before the page was shown
    EXPECT_EQ(printer->chosen("ZVMorePasses"), "Disabled");
    ASSERT_TRUE(attach(u"ZVMorePasses", kMorePasses));
    EXPECT_FALSE(isEnabled(kMorePasses));

    platform::testing::answerMessageBoxes({IDOK});
    const HWND sign = signOf(kMorePasses);
    ASSERT_TRUE(platform::testing::click(sign));
    const auto told = platform::testing::takeMessageBoxes();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].text.find(u"More passes improve"), std::u16string::npos);

    platform::testing::answerMessageBoxes({IDOK});
    SetFocus(sign);
    platform::testing::press(VK_SPACE);
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
    set->findControlGroup(u"ZVMorePasses")->detach();
    EXPECT_FALSE(IsWindow(sign));
}

TEST_F(Constraints, LookingAtAPageChangesNothing) {
    open("wide");
    for (const char* const margins : {"NoMargins", "Clip"}) {
        ASSERT_TRUE(printer->choose("ZVPrintWithMargins", margins));
        ASSERT_TRUE(attach(u"ZVBorderless", kMargins));
        set->findControlGroup(u"ZVBorderless")->detach();
        EXPECT_EQ(printer->chosen("ZVPrintWithMargins"), margins);
    }
    // "Clip" has margins as well: a board needs no other option.
    choose("MediaType", "RIGID_PHOTO");
    EXPECT_EQ(printer->chosen("ZVPrintWithMargins"), "Clip");
    ASSERT_TRUE(printer->choose("ZVPrintWithMargins", "NoMargins"));
    choose("MediaType", "RIGID_PHOTO");
    EXPECT_EQ(printer->chosen("ZVPrintWithMargins"), "Standard");

    // What a constraint once found or forced doesn't come back over a later choice.
    choose("PrintQuality", "Normal");
    choose("PrintQuality", "Best");
    ASSERT_TRUE(printer->choose("ZVMorePasses", "Enabled"));
    ASSERT_TRUE(attach(u"ZVMorePasses", kMorePasses));
    EXPECT_EQ(printer->chosen("ZVMorePasses"), "Enabled");
}

TEST_F(Constraints, AMissingTextCostsItsLineNotTheQuestion) {
    FeatureTip tip(sheet.texts);
    EXPECT_EQ(tip.showConstraintBox(nullptr), IDOK);
    tip.addMessageId(999999);
    platform::testing::answerMessageBoxes({IDCANCEL});
    EXPECT_EQ(tip.showConstraintBox(nullptr), IDCANCEL);
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
}

TEST_F(Constraints, APageMayGoWithItsSigns) {
    open("wide");
    choose("PrintQuality", "Fast");
    ASSERT_TRUE(attach(u"ZVMorePasses", kMorePasses));
    DestroyWindow(page);
    page = nullptr;
    EXPECT_TRUE(set->findControlGroup(u"ZVMorePasses")->removeTipId(9312));
}

TEST_F(Constraints, ADamagedRecordCostsItselfAndWhatFollowsIt) {
    const auto constraints = [&](const std::string& text) {
        EXPECT_TRUE(load(text));
        return readConstraints(xml.document());
    };
    const std::string good =
        "<constraint_rec><opt_name_list><opt_listitem>A</opt_listitem></opt_name_list>"
        "<ui_action/><constrained_features><constrained_feature/>"
        "<constrained_feature name='X'><msgbox_str_id>12a</msgbox_str_id></constrained_feature>"
        "</constrained_features></constraint_rec>";
    const std::string bad = "<constraint_rec><ui_action>DisplayMsgBox</ui_action></constraint_rec>";
    const std::string head = "<constraints><feature_constraints><feature_name>F</feature_name>";
    const std::string tail = "</feature_constraints></constraints>";
    const auto read = constraints(head + good + bad + good + tail);
    ASSERT_EQ(read.size(), 1u);
    ASSERT_EQ(read[0].records.size(), 1u);
    ASSERT_EQ(read[0].records[0].constrained.size(), 1u);
    EXPECT_EQ(read[0].records[0].constrained[0].message, -1);
    EXPECT_TRUE(constraints(head + bad + good + tail).empty());
    EXPECT_TRUE(constraints(head + good + tail + head + good + tail).empty());
    EXPECT_TRUE(constraints("").empty());
}
}  // namespace
