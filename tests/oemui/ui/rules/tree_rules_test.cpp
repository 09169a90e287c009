// The rules behind the core's trees, on printers that the tests describe.
#include <gmock/gmock.h>

#include "byte_stream.h"
#include "device/roll_items.h"
#include "kernel/machine.h"
#include "printer_data.h"
#include "rules/paper/user_media.h"
#include "rules/setup/auto_configuration.h"
#include "rules/trees/tree_callbacks.h"
#include "rules/trees/tree_rules.h"
#include "rules/ui_context.h"
#include "testing/core.h"
#include "testing/printers.h"
#include "testing/system.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
// Describes each name as a feature with Off and On, so that a test can hand in its groups of names
// and later check each group by itself.
std::string featuresOf(std::initializer_list<std::span<const char* const>> lists) {
    std::string result;
    for (const auto& list : lists)
        for (const char* const feature : list)
            result += std::string("*Feature: ") + feature + " { *Option: Off \"Off\" *Option: On \"On\" }\n";
    return result;
}

// Joins a described printer and a context in the way the callbacks expect: the core's block leads
// back to the context through pOEMUserData. That pointer refers to this very object, so a Tree has
// to stay where it was constructed.
struct Tree {
    explicit Tree(const std::string& description, DWORD mode = OEMCUIP_DOCPROP)
        : Tree(platform::PrinterOptions::fromText("*ModelName: \"Test\"\n" + description, mode)) {}
    explicit Tree(platform::PrinterOptions opened) : printer(std::move(opened)) {
        sheet.core = printer.block();
        sheet.publicPart = sheet.core->pPublicDM;
        sheet.core->pOEMUserData = &sheet;
    }
    bool isHidden(const char* feature) { return (printer.item(feature)->Flags & OPTIF_HIDE) != 0; }
    /// Names those that aren't as they should be.
    std::vector<std::string> wrong(std::span<const char* const> features, bool hidden) {
        // Returning names instead of a bool lets a failed IsEmpty print which features were wrong.
        std::vector<std::string> result;
        for (const char* const feature : features)
            if (isHidden(feature) != hidden) result.push_back(feature);
        return result;
    }
    // Sends an event as the property sheet would. Without a feature the current item stays null,
    // which suits events about the whole tree, such as reverting.
    LONG send(WORD reason, const char* feature = nullptr, LONG before = 0) {
        CPSUICBPARAM event{.cbSize = sizeof event, .Reason = reason};
        if (feature) event.pCurItem = printer.item(feature);
        event.OldSel = before;
        // The context has to be attached and the mode has to be that of a document, or the event
        // goes to the device's callback.
        const bool isDocument = printer.block()->pOEMUserData && mode == OEMCUIP_DOCPROP;
        return (isDocument ? DocTreeCallback : DeviceTreeCallback)(&event, printer.block());
    }

    platform::PrinterOptions printer;
    CZVUiContext sheet;
    // Decides only which callback send uses. The mode given to the constructor opens the options
    // and is not copied here, so tests of the device's tree have to set both.
    DWORD mode = OEMCUIP_DOCPROP;
};

TEST(DocumentTree, HidesWhatPagesShowAndWhatNobodyChooses) {
    constexpr const char* kNobodyChooses[] = {"ZVDriverData", "ZVHueloom"};
    constexpr const char* kNotInPostScript[] = {"ZVDryTime"};
    constexpr const char* kInPostScript[] = {"JCLZVDryTime"};
    constexpr const char* kOnPage[] = {"Punching"};
    constexpr const char* kStay[] = {"Folding", "GraphicsMode", "ZVMinimizeMargins"};
    for (const bool postScript : {false, true}) {
        SCOPED_TRACE(postScript);
        Tree tree(featuresOf({kNobodyChooses, kNotInPostScript, kInPostScript, kOnPage, kStay}));
        tree.sheet.workingSettings.pdl = postScript ? kPostScript : kPcl6;
        // Punching is hidden only because a page already shows it; nothing else about it differs
        // from the features in kStay.
        tree.sheet.itemsOnPages = {tree.printer.item("Punching")};
        VApplyTreeItemVisibility(tree.sheet);
        EXPECT_THAT(tree.wrong(kNobodyChooses, true), IsEmpty());
        EXPECT_THAT(tree.wrong(kOnPage, true), IsEmpty());
        // The second argument is the expected hidden state. With kPcl6, ZVDryTime has to be hidden
        // and JCLZVDryTime visible; with kPostScript it is the other way round.
        EXPECT_THAT(tree.wrong(kNotInPostScript, !postScript), IsEmpty());
        EXPECT_THAT(tree.wrong(kInPostScript, postScript), IsEmpty());
        EXPECT_THAT(tree.wrong(kStay, false), IsEmpty());

        // Records from here on, so it sees only the second run. That run finds everything in place
        // and must not bother the core with updates.
        platform::CoreUpdates updates;
        VApplyTreeItemVisibility(tree.sheet);
        EXPECT_THAT(updates.take(), IsEmpty());

        // Without a print processor of the maker's nothing lays pages out.
        tree.sheet.storedSettings()->spoolingMode = kNoLayoutFunctions;
        // The layout functions are looked up in the stored settings, not in the working ones where
        // the language was set. ZVMinimizeMargins was still visible in the check of kStay above.
        VApplyTreeItemVisibility(tree.sheet);
        EXPECT_TRUE(tree.isHidden("ZVMinimizeMargins"));
    }
}

TEST(DocumentTree, NotesWhatTheDriverSaysAboutThePrinter) {
    Tree tree(R"(
*Attribute: ZVPDLType "PDL_PCL6"
*Attribute: ZVColorMode "COLOR_MODE"
*Attribute: ZVMaxResolution "PDM_600DPI"
*Attribute: ZVDuplicateJobNameOverride "swfw"
*Attribute: PrinterHardDisk "Installed"
*Attribute: Memory "256MB"
*Feature: JobRetention { *Option: Installed }
*Feature: OutputBin { *Option: Auto }
*Feature: JRConstraints { *Option: JRCHDPartial *Option: JRCJobRet *Option: 32 }
*Feature: JRHDInstalled { *Option: JRHDOff *Option: other *Option: JRHDStore *Option: JRHDProof *Option: JRHDPrivate *Option: JRHDQuickCopy }
*Feature: JRHDNotInstalled { *Option: JRHDOff }
)");
    PrivateDevmode& settings = *tree.sheet.storedSettings();
    // Place n tells whether the nth option is a known word. JRHDOff, other, JRHDStore, JRHDProof
    // and JRHDPrivate therefore give 1, 0, 1, 1, 1.
    const auto modes = [](const auto& words) { return std::vector<int>(std::begin(words), std::end(words)); };
    copyText(settings.watermark.text, u" [none]");  // as in the defaults
    // Fills the stored settings from the description: COLOR_MODE becomes 2, PDM_600DPI becomes 3
    // and swfw becomes 1.
    ASSERT_TRUE(BInitSettingsProductFields(tree.sheet));
    EXPECT_EQ(settings.pdl, kPcl6);
    EXPECT_NE(std::u16string(settings.watermark.face), u"");
    EXPECT_EQ(settings.colourMode, 2);
    EXPECT_EQ(settings.maximumResolution, 3);
    // The default text gives way to the one from the resources; a text of the user's own is kept,
    // as checked further down.
    EXPECT_EQ(std::u16string(settings.watermark.text), tree.sheet.text(874));
    EXPECT_EQ(settings.jobNameOverrideBySoftware, 1);
    EXPECT_EQ(settings.offeredModes, 1);
    EXPECT_EQ(settings.storageChoice, 1);
    // The 32 is the last option of JRConstraints read as a number, and the 256 below comes from
    // "256MB" without its unit.
    EXPECT_EQ(settings.storageMinimum, 32);
    EXPECT_EQ(settings.storageLevel, 256);
    EXPECT_TRUE(settings.hasDisk && settings.storageTarget && settings.outputBinPresent);
    // The sixth has no word of its own and must not reach the next ones.
    EXPECT_THAT(modes(settings.modesWithDisk), ElementsAre(1, 0, 1, 1, 1));
    // With a single option described, the places after it have to be zero.
    EXPECT_THAT(modes(settings.modesWithoutDisk), ElementsAre(1, 0, 0, 0, 0));

    copyText(settings.watermark.text, u"Mine");
    settings.pdl = 0;
    BInitSettingsProductFields(tree.sheet);
    EXPECT_EQ(std::u16string(settings.watermark.text), u"Mine");
    // The settings may have been another printer's.
    settings.pdl = kPostScript;
    settings.colourMode = 1;
    // Fields that already hold a value are filled again: kPostScript and 1 turn back into the
    // kPcl6 and 2 that the description asks for.
    BInitSettingsProductFields(tree.sheet);
    EXPECT_EQ(settings.pdl, kPcl6);
    EXPECT_EQ(settings.colourMode, 2);
}

TEST(DocumentTree, RevertingNeverPunchesOrFoldsUnasked) {
    Tree tree(R"(
*Feature: Stapling { *Option: None *Option: One *Option: Two }
*Feature: Punching { *Option: None *Option: Left }
*Feature: Folding { *Option: None *Option: Half }
)");
    tree.printer.choose("Stapling", "One");
    // This is the state that reverting goes back to. Stapling is One here, so the Two chosen
    // afterwards is lost.
    VSaveDocumentOptions(tree.sheet);
    tree.printer.choose("Stapling", "Two");
    tree.printer.choose("Folding", "Half");
    EXPECT_EQ(tree.send(CPSUICB_REASON_ITEMS_REVERTED), CPSUICB_ACTION_OPTIF_CHANGED);
    EXPECT_EQ(tree.printer.chosen("Stapling"), "One");
    EXPECT_EQ(tree.printer.chosen("Punching"), "None");
    // Half was chosen after saving, so it must not survive the revert. Punching was never touched
    // and has to stay at None.
    EXPECT_EQ(tree.printer.chosen("Folding"), "None");
}

// --- the device's tree

class Device : public DeviceQuery {
public:
    bool canUpdate() override { return true; }
    bool update(OEMCUIPPARAM&) override {
        // Counted even when the answer is no, so a test can tell a failed request from one that
        // was never made.
        ++updates;
        return answers;
    }
    void showError(HWND) override { ++errors; }
    void noteStatusUsed() override { ++statusUsed; }
    // Empty until a test sets it, which means that the status says nothing about the unit.
    std::optional<int> duplexUnit() override { return duplex; }
    std::optional<int> secondTray() override { return {}; }
    int cartridges() override { return 3; }
    void noteChosenCartridges() override {}
    std::vector<std::u16string> outputBinNames() override { return {}; }
    // The empty name is there on purpose: it must be skipped without using up a place.
    std::vector<std::u16string> mediaNames() override { return {u"Old maps", u"", u"Menus", u"Tickets"}; }

    // Whether update succeeds. Setting it to false makes the rule fall back on the status, and
    // show an error when that has nothing either.
    bool answers = true;
    std::optional<int> duplex;
    int updates = 0, errors = 0, statusUsed = 0;
};

// AutoConfiguration works like a button: choosing INSTALLED starts the request, and the rule puts
// it back to NOTINSTALLED.
constexpr char kDeviceOptions[] = R"(
*Attribute: ZVEnableDeviceIDEAC "INSTALLED"
*Feature: AutoConfiguration { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: DuplexUnit { *PrinterWide: TRUE *Option: NOTINSTALLED *Option: INSTALLED }
*Feature: AccessoryOutputBins { *PrinterWide: TRUE *Option: None *Option: QBX8Mailbox }
*Feature: MailboxModes { *PrinterWide: TRUE *Option: Standard *Option: Stacker }
)";

TEST(DeviceTree, AsksThePrinterOnceAndTakesWhatItCanGet) {
    // These tests have no fixture, so the machine folder is reset here.
    platform::useMachineFolder({});
    Tree tree(kDeviceOptions, OEMCUIP_PRNPROP);
    tree.mode = OEMCUIP_PRNPROP;
    Device device;
    tree.sheet.ports.device = &device;
    // Ends with the option back at NOTINSTALLED, so each further call is a real change of
    // selection again.
    const auto update = [&] {
        tree.printer.choose("AutoConfiguration", "INSTALLED");
        EXPECT_EQ(tree.send(CPSUICB_REASON_SEL_CHANGED, "AutoConfiguration"), CPSUICB_ACTION_OPTIF_CHANGED);
        EXPECT_EQ(tree.printer.chosen("AutoConfiguration"), "NOTINSTALLED");
    };
    update();
    EXPECT_EQ(device.updates, 1);
    EXPECT_EQ(device.errors, 0);
    device.answers = false;
    update();
    EXPECT_EQ(device.errors, 1);
    // The full update still fails, but the status now knows the unit. The rule takes DuplexUnit
    // from there and notes that the status was used.
    device.duplex = 1;
    update();
    EXPECT_EQ(device.statusUsed, 1);
    EXPECT_EQ(tree.printer.chosen("DuplexUnit"), "INSTALLED");

    // The modes of the mailbox can't be chosen until the mailbox itself is. The callback settles
    // this when AccessoryOutputBins changes, so choosing the option alone would not be enough.
    EXPECT_TRUE(tree.printer.item("MailboxModes")->Flags & OPTIF_DISABLED);
    tree.printer.choose("AccessoryOutputBins", "QBX8Mailbox");
    tree.send(CPSUICB_REASON_SEL_CHANGED, "AccessoryOutputBins");
    EXPECT_FALSE(tree.printer.item("MailboxModes")->Flags & OPTIF_DISABLED);
}

TEST(DeviceTree, ATypedWidthIsANumberWithItsUnit) {
    Tree tree(kDeviceOptions, OEMCUIP_PRNPROP);
    tree.mode = OEMCUIP_PRNPROP;
    // The edit box works directly in this buffer, so the rule's corrections appear here. It has to
    // be writable and large enough for each text that is put back.
    WCHAR typed[20] = u"abc";
    OPTPARAM widths[3] = {}, text[2] = {};
    // For an edit box the second parameter's IconID holds the size of the buffer in characters,
    // the closing null included.
    text[1].IconID = std::size(typed);
    OPTTYPE list{.cbSize = sizeof(OPTTYPE), .Type = TVOT_LISTBOX, .Count = 3, .pOptParam = widths};
    OPTTYPE edit{.cbSize = sizeof(OPTTYPE), .Type = TVOT_EDITBOX, .Count = 2, .pOptParam = text};
    OPTITEM own[2] = {};
    own[0].pName = const_cast<WCHAR*>(u"Width");
    own[0].pOptType = &list;
    own[0].DMPubID = 107;
    own[1].pName = const_cast<WCHAR*>(u"Custom width");
    own[1].pSel = typed;
    own[1].pOptType = &edit;
    own[1].DMPubID = 105;
    // The items are attached to the core as the driver's own, next to those that come from the
    // description.
    tree.sheet.core->pOEMOptItems = own;
    tree.sheet.core->cOEMOptItems = 2;
    RollTree rolls(tree.sheet);
    tree.sheet.ports.rolls = &rolls;
    // Built by hand because send looks items up by feature name, and these two belong to no
    // feature.
    const auto change = [&](OPTITEM& item) {
        CPSUICBPARAM event{.cbSize = sizeof event, .Reason = CPSUICB_REASON_SEL_CHANGED};
        event.pCurItem = &item;
        DeviceTreeCallback(&event, tree.sheet.core);
    };
    change(own[1]);
    // Text that is no number becomes zero with two decimals instead of staying in the field.
    EXPECT_EQ(std::u16string(typed), u"0.00");
    copyText(typed, u"24,125");
    change(own[1]);
    // A comma is taken as the decimal sign and turned into a point, and the third decimal is kept.
    EXPECT_EQ(std::u16string(typed), u"24.125");
    EXPECT_EQ(std::u16string(text[0].pData), u"inches");
    // The list is still at its first entry, and there no width can be typed: the field is
    // disabled, its text becomes "Unknown" and the unit disappears.
    change(own[0]);
    EXPECT_TRUE(own[1].Flags & OPTIF_DISABLED);
    EXPECT_EQ(std::u16string(typed), u"Unknown");
    EXPECT_EQ(text[0].pData, nullptr);
    // The third entry is the one that allows a width of one's own, so the field opens again.
    own[0].Sel = 2;
    change(own[0]);
    EXPECT_FALSE(own[1].Flags & OPTIF_DISABLED);
}

TEST(AutoConfiguration, ReadsTheStatusTextOnlyWhenItIsWhole) {
    // The values are single digits of the S field: its fifth, 1, tells about the second tray and
    // its sixth, 9, about the duplex unit.
    const auto status = readStatus("MFG:Quorvane;S:0300190000000000;CLS:PRINTER;");
    ASSERT_TRUE(status);
    EXPECT_EQ(status->secondTray, 1);
    EXPECT_EQ(status->duplexUnit, 9);
    // Five digits end before the place of the duplex unit, so the whole text is refused rather
    // than read in part.
    EXPECT_FALSE(readStatus("S:03001;"));
    EXPECT_FALSE(readStatus(""));
}

TEST(AutoConfiguration, MediaNamedAtThePrinterTakeTheFreePlaces) {
    Tree tree(R"(
*Feature: MediaType { *Option: Plain "Plain" *Option: User1 " " *Option: User2 " " { *Hidden: TRUE } *Option: User3 " " }
)");
    Device device;
    tree.sheet.ports.device = &device;
    // Old maps takes User1. The empty name is skipped, User2 is hidden and so not free, and Menus
    // takes User3. Tickets finds no place and is missing from the result, which lists only the
    // names that were placed.
    EXPECT_THAT(BAddBidiMediaTypes(tree.sheet), ElementsAre(u"Old maps", u"Menus"));
    OPTITEM* media = tree.printer.item("MediaType");
    EXPECT_THAT(tree.sheet.options().names(*media), ElementsAre(u"Plain", u"Old maps", u" ", u"Menus"));
}
}  // namespace
