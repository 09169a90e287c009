/*
 * Runs the rules for print quality, maximum detail, first settings, custom size limits and the
 * switch-off job against sample printers. A test opens a sheet, may attach an XML description to
 * it, calls a rule and then reads back the chosen options or the values stored with the printer.
 * The description is attached to the sheet that is open at that moment, so a sheet has to be
 * opened first, and one opened later starts without it. Small sources defined between the tests
 * stand in for the administrator's settings and the shortcuts.
 */
#include <filesystem>
#include <fstream>
#include <sstream>

#include "exchange/print_quality.h"
#include "printer_rules.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/quality/custom_quality.h"
#include "rules/setup/install_time.h"
#include "rules/setup/printer_records.h"
#include "spooler/jobs.h"

namespace {
class QualityRules : public rules_tests::PrinterRules {
protected:
    void TearDown() override {
        // Closed before the base class drops the sheet that points to it and resets the machine
        // folder.
        xml.close();
        PrinterRules::TearDown();
    }
    void describe(const std::string& sections) {
        std::filesystem::create_directories(platform::hostPath(u"C:\\"));
        // The stream is a temporary, so the file is written out and closed at the end of this
        // statement, before it is opened for reading below.
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper>" << sections
            << "</helper></component></software></device>";
        ASSERT_TRUE(xml.open(u"C:\\rules.xml") && xml.load());
        sheet->description = &xml;
    }
    CZVFeatureXml xml;
};

TEST_F(QualityRules, AScansFindingsReachTheOptions) {
    useSample("photo.gpd");
    MacroScan scan;
    // Groups count from zero here, so 2 comes back as PQGroup_3.
    scan.selectedGroup = 2;
    scan.printQuality = u"FastDraft";
    scan.resolution = u"300dpi";
    scan.photoPaper = ScanState::Enabled;
    scan.photoPaperChoice = 1;
    // Turned on beforehand, so that Off at the end can only come from the rule.
    choose({"ZVTurboMode.On"});
    VRestoreQualityOptions(*sheet, scan);
    EXPECT_EQ(chosen("PrintQualityGroup"), "PQGroup_3");
    EXPECT_EQ(chosen("PrintQuality"), "FastDraft");
    EXPECT_EQ(chosen("Resolution"), "300dpi");
    EXPECT_EQ(chosen("ZVPhotoPaperPrinting"), "2400x1200dpi");
    EXPECT_EQ(chosen("ZVTurboMode"), "Off");

    // A scan that selects a group it also marks as hidden must not move the choice: group 0 is
    // refused and PQGroup_3 stays.
    scan.selectedGroup = 0;
    scan.groupHidden[0] = true;
    VRestoreQualityOptions(*sheet, scan);
    EXPECT_EQ(chosen("PrintQualityGroup"), "PQGroup_3");
}

// Answers a single question: PrintQuality among the DevmodeItems is Draft. Any other feature or
// tree gets no value, which is not the same as an empty one.
struct DraftOnly : SettingsSource {
    std::vector<NamedText> list(SettingsTree) const override { return {}; }
    std::optional<std::u16string> read(SettingsTree tree, const WCHAR* feature) const override {
        const bool isQuality = tree == SettingsTree::DevmodeItems && textAt(feature) == u"PrintQuality";
        return isQuality ? std::optional<std::u16string>(u"Draft") : std::nullopt;
    }
};

TEST_F(QualityRules, WhatTheAdministratorsQualityLeavesOutCantBeChosen) {
    useSample("photo.gpd");
    describe(R"(<macros><macro><name>import</name>
<hide_option>PrintQualityGroup.PQGroup_3</hide_option></macro></macros>
<events><event><name>KFGInstallTime</name><macro_name>import</macro_name></event></events>)");
    lockQualities(*sheet, DraftOnly());
    const OPTITEM& groups = *options->item("PrintQualityGroup");
    // Checks both directions: the group shown as "Fast draft" must be hidden, and each other group
    // must have stayed visible.
    for (int place = 0; place < optionCount(groups); ++place) {
        const OPTPARAM& group = *optionAt(groups, place);
        EXPECT_EQ((group.Flags & OPTPF_HIDE) != 0, textAt(nameOf(group)) == u"Fast draft") << place;
    }
}

TEST_F(QualityRules, MaximumDetailDependsOnTheMedium) {
    useSample("wide.gpd");
    // Only the macro ending in E touches Resolution. That it is still 600dpi after the first run
    // and 300dpi after the second shows that this macro waits for ZVMaximumDetail to be True.
    describe(R"(<groups>
<group><groupname>Glossy</groupname></group>
<group><name>ZVGlossEnhancerMediaGroup</name><subgroup><name>a</name></subgroup>
<subgroup><name>b</name><name>GLOSSY_PHOTO</name></subgroup></group></groups>
<macros>
<macro><name>macro_ZVMaximumDetail_D</name><select_option>ZVMorePasses.Off</select_option></macro>
<macro><name>macro_ZVMaximumDetail_E</name><select_option>Resolution.300dpi</select_option></macro>
</macros>)");
    VRunMaximumDetailMacro(*sheet);
    EXPECT_EQ(chosen("Resolution"), "600dpi");
    choose({"ZVMaximumDetail.True"});
    VRunMaximumDetailMacro(*sheet);
    EXPECT_EQ(chosen("Resolution"), "300dpi");
    EXPECT_FALSE(BIsMediaInGlossGroup(*sheet));
}

// A shortcut that knows only its paper size. The two actions do nothing, as the rule under test
// just reads from it.
class OneShortcut : public QuickSetSource {
public:
    std::optional<std::u16string> option(std::u16string_view feature) const override {
        return feature == u"PaperSize" ? std::optional<std::u16string>(u"LETTER") : std::nullopt;
    }
    void storeName() override {}
    void findChosen() override {}
};

TEST_F(QualityRules, TheFirstSettingsComeFromTheDescriptionAndTheShortcut) {
    // The second setting has no dot and so names no option; it must be passed over without
    // spoiling the first.
    constexpr char kFirst[] =
        "<DeviceSettings><englishsetting><setting>DuplexUnit.NOTINSTALLED</setting>"
        "<setting>Nonsense</setting></englishsetting></DeviceSettings>";
    useSample("photo.gpd", kPrinterSheet);
    describe(kFirst);
    // The description's settings wait until InstallationComplete is 1. With 0 the call leaves
    // DuplexUnit at INSTALLED.
    writeNumber(u"InstallationComplete", 0);
    VApplyInstallTimeSettings(*sheet);
    EXPECT_EQ(chosen("DuplexUnit"), "INSTALLED");
    writeNumber(u"InstallationComplete", 1);
    VApplyInstallTimeSettings(*sheet);
    EXPECT_EQ(chosen("DuplexUnit"), "NOTINSTALLED");

    useSample("photo.gpd");
    choose({"PaperSize.ZV_BORDERLESS_A4", "ZVBorderLessPhoto.TRUE"});
    OneShortcut shortcut;
    sheet->ports.quickSets = &shortcut;
    // InstallationComplete is still 1 from above, because the printer outlives the sheet. The
    // paper size follows the opposite rule to the settings before: it is applied while the value
    // is 0 and refused once it is 1.
    EXPECT_EQ(VGetInstallTimeOption(*sheet, Feature::PaperSize), u"");
    EXPECT_FALSE(BApplyInstallPaperSize(*sheet));
    EXPECT_EQ(chosen("PaperSize"), "ZV_BORDERLESS_A4");
    writeNumber(u"InstallationComplete", 0);
    EXPECT_TRUE(BApplyInstallPaperSize(*sheet));
    EXPECT_EQ(chosen("PaperSize"), "LETTER");
    // The borderless option goes off together with the borderless size that the shortcut's LETTER
    // replaces.
    EXPECT_EQ(chosen("ZVBorderLessPhoto"), "FALSE");
}

TEST_F(QualityRules, LimitsAreKeptForLater) {
    useSample("office_pcl.gpd", kPrinterSheet);
    // Without a description there are no limits to store, and the rule says so by its result.
    EXPECT_FALSE(BStoreCustomSizeLimits(*sheet, printer.get()));
    describe(R"(<features><feature><name>CustomSize</name><macro_name>m</macro_name></feature></features>
<macros><macro><name>m</name><option_name>max_width.297000</option_name>
<option_name>min_length.148000</option_name></macro></macros>)");
    EXPECT_TRUE(BStoreCustomSizeLimits(*sheet, printer.get()));
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVCustomMaxWidth"), 297000u);
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"ZVCustomMinLength"), 148000u);
    // The width is kept twice: 297000 as described, and a hundredth of it, 2970, as MaxPaperWidth.
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"MaxPaperWidth"), 2970u);

    // With a disk again, jobs could be stored again; whether they are is for a person to say.
    choose({"JobRetention.NotInstalled"});
    EXPECT_TRUE(BIsMemoryItem(*options->item("PrinterHardDisk")));
    EXPECT_TRUE(BIsJobRetentionTree(*sheet, false));
    EXPECT_EQ(chosen("JobRetention"), "NotInstalled");
}

TEST_F(QualityRules, TheDeviceIsToldWhenToSwitchOff) {
    const Library plugin(LoadLibraryW(u"brenzat.dll"));
    ASSERT_TRUE(plugin);
    useSample("office_pcl.gpd", kPrinterSheet);
    choose({"ZVHardwareAutoOff.TRUE"});
    EXPECT_FALSE(BSendHardwareOffJob(*sheet, printer.get(), TRUE));  // the module has no such job
    sheet->module = plugin.get();
    EXPECT_TRUE(BSendHardwareOffJob(*sheet, printer.get(), FALSE));
    EXPECT_TRUE(BSendHardwareOffJob(*sheet, printer.get(), TRUE));
    // The job goes through the spooler, so its output can be read only once it is reported as
    // printed.
    const auto job = platform::spooler::waitForJob(1, std::chrono::seconds(120));
    ASSERT_EQ(job.stage, platform::spooler::JobStage::Printed);
    std::stringstream text;
    text << std::ifstream(job.output, std::ios::binary).rdbuf();
    // The command stands between two universal exit sequences, which bring the device into PJL and
    // out of it again. The file is read as binary so that the line ends are compared unchanged.
    EXPECT_EQ(text.str(), "\x1b%-12345X@PJL\r\n@PJL DEFAULT AUTOOFF=IDLE\r\n\x1b%-12345X");
    EXPECT_FALSE(BSendHardwareOffJob(*sheet, nullptr, TRUE));
}
}  // namespace
