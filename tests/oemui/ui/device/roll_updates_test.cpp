/*
 * Plays a device's answers and checks what they leave behind: the texts kept for each roll, the
 * InstalledRolls option and the items of an open tree. Each test chooses an option first and then
 * lets update() connect a device, ask it and pass on the answer. The description translates
 * numbers to words, and a width it doesn't list becomes a custom one. A device that doesn't answer
 * leaves the former values alone.
 */
#include "device/roll_updates.h"

#include "device/device_query.h"
#include "device/rolls.h"
#include "device_printer.h"
#include "rules/description/feature_xml.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
// The bidi values are what the device reports, and the resources are the words kept for them. The
// -1 marks the choice for widths that aren't listed.
constexpr char kWidths[] = R"(
<NKLDeviceSetting>
  <RollWidth>
    <Option><resource_id>9360</resource_id><bidi_value>24</bidi_value></Option>
    <Option><resource_id>9361</resource_id><bidi_value>36</bidi_value></Option>
    <Option><resource_id>5088</resource_id><bidi_value>-1</bidi_value></Option>
  </RollWidth>
  <RollType>
    <Option><resource_id>9355</resource_id><bidi_value>1</bidi_value></Option>
    <Option><resource_id>9356</resource_id><bidi_value>2</bidi_value></Option>
  </RollType>
</NKLDeviceSetting>)";

struct LoadedPaper : DevicePrinter {
    // The order matters: the option can be chosen only once use() has set the options up, and the
    // description is handed to the context after that.
    void useRolls(const std::string& rolls, const std::string& current) {
        use("*Feature: InstalledRolls \"Rolls\" { *PrinterWide: TRUE " + rolls + " }");
        ASSERT_TRUE(options->choose("InstalledRolls", current));
        ASSERT_TRUE(load(kWidths));
        context->description = &description;
    }
    // Rolls are rewritten only after an answer. That is why the last known paper is still there
    // when the device is silent.
    bool update(const std::string& device) {
        connect("model = Breadth\n" + device);
        const bool answered = UpdateDeviceFromBidi(printer.get(), &description, false);
        if (answered) VUpdateRollInfo(*context);
        return answered;
    }
    // Gives name, type, width and custom width, in the order of kRollValues; the expected lists
    // below rely on it.
    std::vector<std::u16string> kept(std::u16string_view source) {
        std::vector<std::u16string> values;
        for (const RollValue value : kRollValues)
            values.push_back(readRollValue(printer.get(), source, value).value_or(u"(nothing)"));
        return values;
    }
};

TEST_F(LoadedPaper, IsToldInWords) {
    useRolls("*Option: 2Rolls *Option: 3Rolls", "2Rolls");
    // The 36 inches are listed, so the width is a word and the custom width "Unknown"; 41 isn't,
    // so it becomes "Custom" with "41.00". The brand goes in front of the name, and the type
    // follows from the medium. Roll3 isn't part of "2Rolls" and gets nothing.
    ASSERT_TRUE(update(R"(
[roll 1]
installed = yes
width = 36 in
brand = Quorvane
media = Photo satin
[roll 2]
installed = yes
width = 41 in
media = Bond
)"));
    EXPECT_THAT(kept(u"Roll1"),
                ElementsAre(u"Quorvane Photo satin", u"Photo paper", u"36 inches", u"Unknown"));
    EXPECT_THAT(kept(u"Roll2"), ElementsAre(u"Bond", u"Plain and coated paper", u"Custom", u"41.00"));
    EXPECT_THAT(kept(u"Roll3"), ElementsAre(u"(nothing)", u"(nothing)", u"(nothing)", u"(nothing)"));

    // An installed roll with nothing left on it counts as unloaded, in all four values.
    ASSERT_TRUE(update("[roll 1]\ninstalled = yes\nlevel = empty\n"));
    EXPECT_THAT(kept(u"Roll1"), ElementsAre(u"Unloaded", u"Unloaded", u"Unloaded", u"Unloaded"));
    ASSERT_FALSE(update("answers = no"));
    EXPECT_EQ(kept(u"Roll1")[0], u"Unloaded");  // still the last that is known
}

TEST_F(LoadedPaper, IsToldWhereADescriptionAsksForItAlone) {
    useRolls("*Option: 2Rolls *Option: 3Rolls", "3Rolls");
    // Describes a printer by its questions alone and then updates. A failed ASSERT_TRUE leaves
    // only this lambda, and the test goes on after it.
    const auto ask = [&](const std::vector<std::pair<std::string, std::string>>& questions) {
        std::string xml = "<PmlOIDs>";
        for (const auto& [name, value] : questions)
            xml += "<pmldata><pmlname>" + name + "</pmlname><oidvalue>1.3.6.1.4.1.0.2.3.9.4.2." + value +
                   "</oidvalue></pmldata>";
        ASSERT_TRUE(load((xml + "</PmlOIDs>").c_str()));
        ASSERT_TRUE(update("serial number = 7\n[roll 1]\ninstalled = yes\nmedia = Bond\n"));
    };
    // The device reports its roll either way, but this description doesn't ask for rolls, so the
    // option stays.
    ask({{"SERIAL_NUMBER", "1.1.3.3.0"}});
    EXPECT_EQ(chosen("InstalledRolls"), "3Rolls") << "nobody asked";
    // Now the rolls are asked for, and as only one is reported, "3Rolls" gives way to "2Rolls".
    ask({{"TRAY1-INSTALLED", "1.4.1.3.3.1.16.0"},
         {"TRAY1-MEDIA-SIZE-LOADED", "1.4.1.3.3.1.1.0"},
         {"TRAY1-MEDIA-NAME", "1.4.1.3.3.1.4.0"}});
    EXPECT_EQ(chosen("InstalledRolls"), "2Rolls");
    EXPECT_EQ(kept(u"Roll1")[0], u"Bond");
}

TEST_F(LoadedPaper, SourcesFollowWhatIsInstalled) {
    useRolls("*Option: None *Option: Sheet_Roll1 *Option: Sheet_Roll1_Roll2", "Sheet_Roll1");
    const std::string two =
        "[roll 1]\ninstalled = yes\nmedia = A\nwidth = 24 in\n[roll 2]\ninstalled = yes\nmedia = B\n";
    // The reported rolls fill the names of the option in order: the first is "Sheet" with A, and
    // the third is "Roll2" with C.
    ASSERT_TRUE(update(two + "[roll 3]\ninstalled = yes\nmedia = C\n"));
    EXPECT_EQ(chosen("InstalledRolls"), "Sheet_Roll1_Roll2");
    EXPECT_EQ(kept(u"Sheet")[0], u"A");
    EXPECT_EQ(kept(u"Roll2")[0], u"C");
    ASSERT_TRUE(update(two));
    EXPECT_EQ(chosen("InstalledRolls"), "None");
    EXPECT_EQ(kept(u"Roll2")[0], u"Unloaded");
}

/// Items as the device's tree has them.
struct RollTree {
    // Gives the block pointers into this object, so it mustn't be moved, and has to exist as long
    // as updates may write to the block.
    explicit RollTree(OEMCUIPPARAM& block) {
        // The place in this array is the Sel an update sets: 0 for 24 inches, 1 for 36 inches, 2
        // for custom.
        for (std::size_t i = 0; i < std::size(widths); ++i)
            choices[i] = {.cbSize = sizeof(OPTPARAM), .pData = widths[i]};
        unit[0] = {.cbSize = sizeof(OPTPARAM)};
        // In an edit box the second parameter's IconID is the longest text, here the 32 characters
        // of the buffer below; the first parameter's pData is the text behind the box.
        unit[1] = {.cbSize = sizeof(OPTPARAM), .IconID = 32};
        items[0].DMPubID = 107;
        items[0].pOptType = &list;
        items[1].DMPubID = 105;
        items[1].pOptType = &edit;
        items[1].pSel = text;
        block.pOEMOptItems = items;
        block.cOEMOptItems = std::size(items);
    }
    WCHAR* widths[3] = {const_cast<WCHAR*>(u"24 inches"), const_cast<WCHAR*>(u"36 inches"),
                        const_cast<WCHAR*>(u"Custom")};
    WCHAR text[32] = {};
    OPTPARAM choices[3] = {}, unit[2] = {};
    OPTTYPE list{.cbSize = sizeof(OPTTYPE), .Type = TVOT_COMBOBOX, .Count = 3, .pOptParam = choices};
    OPTTYPE edit{.cbSize = sizeof(OPTTYPE), .Type = TVOT_EDITBOX, .Count = 2, .pOptParam = unit};
    OPTITEM items[2] = {{.cbSize = sizeof(OPTITEM)}, {.cbSize = sizeof(OPTITEM)}};
};

TEST_F(LoadedPaper, ShowsInTheDevicesTree) {
    useRolls("*Option: 2Rolls *Option: 3Rolls", "2Rolls");
    // Built after useRolls(), since it puts its items into the block of the options made there.
    RollTree tree(*options->block());
    // 36.05 is near enough to the listed 36 and selects index 1; 36.2 below is not, and becomes
    // the custom width "36.20".
    ASSERT_TRUE(update("[roll 1]\ninstalled = yes\nwidth = 36.05 in\n"));
    EXPECT_EQ(tree.items[0].Sel, 1);
    EXPECT_TRUE(tree.items[1].Flags & OPTIF_DISABLED);
    ASSERT_TRUE(update("[roll 1]\ninstalled = yes\nwidth = 36.2 in\n"));
    EXPECT_EQ(tree.items[0].Sel, 2);
    EXPECT_EQ(std::u16string(tree.text), u"36.20");
    EXPECT_EQ(std::u16string(tree.unit[0].pData), u"inches");
    EXPECT_FALSE(tree.items[1].Flags & OPTIF_DISABLED);
}
}  // namespace
