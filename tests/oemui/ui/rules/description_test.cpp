/*
 * Checks what the feature document hands out once it is loaded: presets, device settings, rows for
 * the page, paper pairs, roll data and option groups, and also the separate manifest of event
 * hooks. Content is either a sample printer's XML or a fragment placed in the helper section by
 * load. Some results depend on the country of the user. Presets and device settings are sorted out
 * while loading, so those tests load again after changing the country, whereas a row's selection
 * is worked out when it is asked for.
 */
#include "description.h"
#include "rules/description/event_hooks.h"
#include "rules/ui_context.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
class Lists : public rules_tests::Description {
protected:
    // Changes the locale in a copy of the current settings and puts the copy back, so everything
    // else about the system stays as it was.
    static void useCountry(LANGID locale) {
        auto system = platform::systemSettings();
        system.userLocale = locale;
        platform::useSystem(system);
    }
    static constexpr LANGID kJapanese = 0x0411, kGerman = 0x0407;
};

std::vector<std::u16string> namesOf(const NamedNodes& nodes) {
    std::vector<std::u16string> names;
    for (const XmlNode& node : nodes.all()) names.push_back(node.childText(u"name"));
    return names;
}

TEST_F(Lists, OnlyAnOwnDocumentLoads) {
    // The && keeps load from running when open has already failed; either step may be the one that
    // refuses.
    EXPECT_FALSE(xml.open(nullptr) && xml.load());
    EXPECT_FALSE(xml.open(u"C:\\missing.xml") && xml.load());
    // Well-formed, but the component isn't named telro as in load, so the document is refused. The
    // name decides and not the amount of content: an empty helper section under the right name
    // loads.
    std::ofstream(platform::hostPath(u"C:\\rules.xml"))
        << "<device><software><component><name>Other</name><helper><macros/></helper></component></"
           "software></device>";
    EXPECT_FALSE(xml.open(u"C:\\rules.xml") && xml.load());
    EXPECT_FALSE(xml.isLoaded());
    EXPECT_TRUE(load(""));
    xml.close();
    EXPECT_FALSE(xml.isLoaded());
}

TEST_F(Lists, PresetsAndSettingsGoByCountry) {
    const std::string both =
        "<presets><presetenglish><name>e</name></presetenglish><presetjapanese><name>j</name></"
        "presetjapanese>"
        "</presets><DeviceSettings><englishsetting><name>e</name></englishsetting></DeviceSettings>";
    ASSERT_TRUE(load(both));
    EXPECT_THAT(namesOf(xml.presets), ElementsAre(u"e"));
    EXPECT_THAT(namesOf(xml.deviceSettings), ElementsAre(u"e"));
    useCountry(kJapanese);
    // Loading again is what makes the new country count. The settings have no Japanese part and
    // stay empty, while the presets, as the next step shows, fall back to the English ones if
    // there are no Japanese ones.
    ASSERT_TRUE(load(both));
    EXPECT_THAT(namesOf(xml.presets), ElementsAre(u"j"));
    EXPECT_TRUE(xml.deviceSettings.empty());
    ASSERT_TRUE(load("<presets><presetenglish><name>e</name></presetenglish></presets>"));
    EXPECT_THAT(namesOf(xml.presets), ElementsAre(u"e"));
    // The nameless English preset adds nothing to the list, and the plain preset beside it isn't
    // taken in its place.
    ASSERT_TRUE(load("<presets><presetenglish/><preset><name>all</name></preset></presets>"));
    EXPECT_TRUE(xml.presets.empty());
}

TEST_F(Lists, PresetsHaveNamesAndSettings) {
    ASSERT_TRUE(loadFile(platform::samplePrinter("office_ps.xml")));
    Preset preset;
    ASSERT_TRUE(xml.readPresetEntry(xml.presets.find(u"draft"), preset));
    EXPECT_EQ(preset.name, u"Draft");
    EXPECT_THAT(preset.settings, ElementsAre(u"PrintQualityGroup.PQGroup_1", u"JCLThriftmode.ON"));

    // The name has 90 letters and is cut to 81. The resource number yields no text, so the name
    // from the document is used.
    ASSERT_TRUE(load("<presets><presetenglish><name>" + std::string(90, 'n') +
                     "</name><resource_id>12345</resource_id></presetenglish></presets>"));
    ASSERT_TRUE(xml.readPresetEntry(xml.presets.first(), preset));
    EXPECT_EQ(preset.name, std::u16string(81, u'n'));
    // An empty node is an ordinary failure, so the result of a search can be passed on without
    // checking it first.
    EXPECT_FALSE(xml.readPresetEntry(XmlNode(), preset));
}

TEST_F(Lists, ARowShowsThePaperOfTheCountry) {
    // PaperSize is chosen by a switch on the country: case 1 selects LETTER, any other country A4.
    // MediaType has a fixed selection and serves as the contrast.
    ASSERT_TRUE(
        load("<DocUISettings><DocSetting><name>FastDraft</name><resource_id>9333</resource_id>"
             "<DocFeature><name>PaperSize</name><switch><name>LocaleID</name>"
             "<case><name>1</name><select_option>PaperSize.LETTER</select_option></case>"
             "<case_default><select_option>PaperSize.A4</select_option></case_default></switch>"
             "<DocOption><name>A4</name></DocOption><DocOption><name>LETTER</name></DocOption></DocFeature>"
             "<DocFeature><name>MediaType</name><select_option>PLAIN</select_option></DocFeature>"
             "</DocSetting></DocUISettings>"));
    const XmlNode draft = xml.docSettings.find(u"FastDraft");
    DocFeature row;
    ASSERT_TRUE(xml.getDocFeatureList(draft.child(u"DocFeature"), row));
    EXPECT_EQ(row.selected, u"PaperSize.LETTER");
    // The current row is an index into the options, which are listed as A4, LETTER. LETTER
    // therefore gives 1, and the document's order must be kept.
    EXPECT_EQ(row.options[static_cast<std::size_t>(row.current)].name, u"LETTER");
    EXPECT_FALSE(xml.scan.recordSelection);

    // No new load here: the switch is evaluated when the selections are read, so the same node now
    // yields A4.
    useCountry(kGerman);
    std::vector<std::u16string> chosen;
    for (const FeatureSetting& setting : xml.docSelections(draft))
        chosen.push_back(*setting.feature + u"." + *setting.option);
    EXPECT_THAT(chosen, ElementsAre(u"PaperSize.A4", u"MediaType.PLAIN"));
    std::u16string name;
    EXPECT_TRUE(xml.getDisplayName(draft, name));
    // The text of the resource number takes precedence over the name FastDraft.
    EXPECT_EQ(name, u"Fast and economical");
}

TEST_F(Lists, APaperAndItsBorderlessTwinFindEachOther) {
    ASSERT_TRUE(loadFile(platform::samplePrinter("photo.xml")));
    BorderlessPaper twin{.paper = u"untouched"};
    // Without a twin the result must keep what it held before, so a caller may fill in a default
    // first.
    EXPECT_FALSE(xml.getBorderlessInfo(u"ENV_10", twin));
    EXPECT_EQ(twin.paper, u"untouched");
    // Found although it is written in small letters. The search works both ways: from A4 to its
    // borderless twin and from the twin back to A4.
    ASSERT_TRUE(xml.getBorderlessInfo(u"a4", twin));
    EXPECT_EQ(twin.paper, u"ZV_BORDERLESS_A4");
    EXPECT_FLOAT_EQ(twin.bottom, 0.11F);
    ASSERT_TRUE(xml.getBorderlessInfo(u"ZV_BORDERLESS_A4", twin));
    EXPECT_EQ(twin.paper, u"A4");
}

TEST_F(Lists, RollsGroupsAndAnswersOfTheWidePrinter) {
    ASSERT_TRUE(loadFile(platform::samplePrinter("wide.xml")));
    EXPECT_EQ(HelperXmlData::rollLimits(xml.rollSheets.first()).maxJobPageHeight, u"590.5");
    int text = 1;
    EXPECT_TRUE(CZVFeatureXml::mapBidiValue(xml.rollWidths.first(), 36.0F, text));
    EXPECT_EQ(text, 9361);
    // Only an exact width counts: 36.0 gives 9361, while 36.5 fails and also resets the number to
    // 0 instead of leaving the old one.
    EXPECT_FALSE(CZVFeatureXml::mapBidiValue(xml.rollWidths.first(), 36.5F, text));
    EXPECT_EQ(text, 0);
    std::vector<std::u16string> first, second;
    EXPECT_TRUE(xml.groupLists(u"zvmargintype", first, second));
    EXPECT_THAT(first, ElementsAre(u"A4", u"A3", u"A2", u"B1", u"LETTER", u"TABLOID", u"SUPER_B", u"CSHEET",
                                   u"DSHEET"));
    EXPECT_THAT(second, ElementsAre(u"A1", u"A0", u"ESHEET"));
    // An unknown group clears the list, so names from the previous call can't be mistaken for its
    // result.
    EXPECT_FALSE(xml.groupLists(u"Nobody", first, second));
    EXPECT_THAT(first, IsEmpty());
}

TEST_F(Lists, TheManifestNamesLibrariesForEvents) {
    EXPECT_FALSE(readEventHooks(u"C:\\missing.xml"));
    // Four rules in one manifest: an event with an unknown name is skipped; an empty hook ends the
    // hooks of its event, so never.dll isn't read; a second entry for the same event adds to the
    // first; and a library name is cut, here from 300 characters to 256.
    std::ofstream(platform::hostPath(u"C:\\hooks.xml"))
        << "<extensions><events><event><name>Unheard</name><hook><library>a.dll</library></hook></event>"
           "<event><name>DocPropSheetInit</name><hook><library>b.dll</library></hook><hook/>"
           "<hook><library>never.dll</library></hook></event>"
           "<event><name>DocPropSheetInit</name><hook><library>" +
               std::string(300, 'c') + "</library></hook></event></events></extensions>";
    const auto hooks = readEventHooks(u"C:\\hooks.xml");
    ASSERT_TRUE(hooks);
    EXPECT_THAT((*hooks)[DriverEvent::DocPropSheetInit], ElementsAre(u"b.dll", std::u16string(256, u'c')));
    // A known event that the manifest doesn't mention has an empty list, not an error.
    EXPECT_THAT((*hooks)[DriverEvent::CommonUIProp], IsEmpty());
}
}  // namespace
