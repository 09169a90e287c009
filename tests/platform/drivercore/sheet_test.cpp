/*
 * Drives the driver's document and printer property sheets by hand and checks what they store.
 * Sheets plays the system's part: its constructor starts a sheet, the driver hands its option tree
 * back through a callback, choose changes an item as a person would, and close confirms or
 * cancels. The results are then read from the DEVMODE, from the printer's capabilities and data,
 * or from a sheet opened afterwards. A few tests go beneath the sheets and work on documents,
 * settings or the option tree directly. Options are addressed by their place in the test
 * description, counted from 0, so its order matters.
 */
#include "drivercore/sheet.h"
#include "drivercore/tray_table.h"

#include "support.h"
#include "testing/core.h"

using namespace platform::drivercore;
using drivercore_tests::DriverCore;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

/// The calls that a property sheet makes and takes, without a window.
class Sheets {
public:
    // The driver calls add while it handles INIT, so tree is filled by the time the constructor
    // returns. The block holds the address of this object as the sheet's handle; a Sheets must
    // therefore stay where it was made and not be copied or moved.
    Sheets(PFNPROPSHEETUI callback, const void* header) : callback_(callback) {
        information_ = {.cbSize = sizeof(PROPSHEETUI_INFO),
                        .Version = PROPSHEETUI_INFO_VERSION,
                        .Flags = PSUIINFO_UNICODE,
                        .hComPropSheet = this,
                        .pfnComPropSheet = add,
                        .lParamInit = reinterpret_cast<LPARAM>(header)};
        EXPECT_GT(step(PROPSHEETUI_REASON_INIT, information_.lParamInit), 0);
    }
    // The same block goes into each call and only the reason changes, so what the driver keeps in
    // it at INIT is still there at the later steps.
    LONG step(WORD reason, LPARAM parameter = 0) {
        information_.Reason = reason;
        return callback_(&information_, parameter);
    }
    // A cancelled sheet gets no SET_RESULT, and so the driver is never told to store. Plug-in
    // pages are destroyed before the sheet they belong to. No destructor does this: a test has to
    // call close itself, and use nothing of the tree afterwards.
    void close(LONG result) {
        SETRESULT_INFO set{.cbSize = sizeof(set), .hSetResult = this, .Result = result};
        if (result != CPSUI_CANCEL) step(PROPSHEETUI_REASON_SET_RESULT, reinterpret_cast<LPARAM>(&set));
        if (pages) pages(PROPSHEETUI_REASON_DESTROY);
        step(PROPSHEETUI_REASON_DESTROY);
    }
    // Searches the tree anew on each call and skips items without a name. The exception also
    // serves as a check: tests expect it where an item must not be on the sheet.
    OPTITEM& item(std::u16string_view name) {
        for (WORD i = 0; i < tree->cOptItem; ++i)
            if (tree->pOptItem[i].pName && name == tree->pOptItem[i].pName) return tree->pOptItem[i];
        throw std::runtime_error("no such item");
    }
    // Imitates a change of selection: the new value is already in the item when the driver is
    // called, and the old one travels in OldSel. Going from None to Vertical in Duplex gives Sel 1
    // and OldSel 0. The driver's answer is returned, so a test can check which redraw it asks for.
    LONG choose(std::u16string_view name, LONG option) {
        OPTITEM& changed = item(name);
        CPSUICBPARAM event{.cbSize = sizeof(event),
                           .Reason = CPSUICB_REASON_SEL_CHANGED,
                           .pOptItem = tree->pOptItem,
                           .cOptItem = tree->cOptItem,
                           .pCurItem = &changed,
                           .UserData = tree->UserData};
        event.OldSel = std::exchange(changed.Sel, option);
        return tree->pfnCallBack(&event);
    }

    // Belongs to the driver; only the pointer is kept here.
    const COMPROPSHEETUI* tree = nullptr;
    // Empty unless a page callback was added, which close has to test before it calls.
    std::function<void(WORD)> pages;

private:
    // The system's interface takes a plain function, so it is static and finds its object through
    // the sheet handle, which the constructor set to this. The answer is 1 for each request, also
    // for those of which nothing is recorded, so that the driver goes on.
    static LONG_PTR add(HANDLE sheet, UINT function, LPARAM first, LPARAM second) {
        auto& self = *static_cast<Sheets*>(sheet);
        if (function == CPSFUNC_ADD_PCOMPROPSHEETUIW)
            self.tree = reinterpret_cast<const COMPROPSHEETUI*>(first);
        if (function == CPSFUNC_ADD_PFNPROPSHEETUIW) {
            const auto callback = reinterpret_cast<PFNPROPSHEETUI>(first);
            // A page gets a block of its own, with its own start parameter and reason. The
            // function object below shares ownership of it, so the block lives on until the page
            // has been destroyed.
            auto own = std::make_shared<PROPSHEETUI_INFO>(self.information_);
            own->lParamInit = second;
            self.pages = [=](WORD reason) {
                own->Reason = reason;
                callback(own.get(), 0);
            };
            self.pages(PROPSHEETUI_REASON_INIT);
        }
        return 1;
    }

    PFNPROPSHEETUI callback_;
    PROPSHEETUI_INFO information_{};
};

// The warning sign sits on the single option, not on the item. The option has to be in range;
// nothing here checks it.
bool isMarked(const OPTITEM& item, int option) {
    return (item.pOptType->pOptParam[option].Flags & OPTPF_OVERLAY_WARNING_ICON) != 0;
}

}  // namespace

TEST_F(DriverCore, DocumentSheetAnswersConstraintsAndWritesOnOk) {
    // Gives both a DEVMODE with the defaults and the size that the sheets may write.
    DevmodeBlock out = settle();
    const DOCUMENTPROPERTYHEADER header{.cbSize = sizeof(header),
                                        .hPrinter = handle,
                                        .pdmOut = out.get(),
                                        .cbOut = static_cast<DWORD>(out.size()),
                                        .fMode = DM_PROMPT};

    Sheets cancelled(DrvDocumentPropertySheets, &header);
    cancelled.choose(u"Duplex", 1);
    cancelled.close(CPSUI_CANCEL);
    EXPECT_EQ(out->dmDuplex, DMDUP_SIMPLEX);

    Sheets sheet(DrvDocumentPropertySheets, &header);
    // DuplexUnit is printer-wide, so documents do not get to see it.
    EXPECT_THROW(sheet.item(u"DuplexUnit"), std::runtime_error);
    EXPECT_FALSE(isMarked(sheet.item(u"MediaType"), 1));
    // Vertical excludes Film, which is option 1 of MediaType. The driver has to ask for a redraw
    // of the items, or the new mark on Film would not show.
    EXPECT_EQ(sheet.choose(u"Duplex", 1), CPSUICB_ACTION_REINIT_ITEMS);
    EXPECT_TRUE(isMarked(sheet.item(u"MediaType"), 1));
    sheet.choose(u"Staple", 1);
    // The selection of Copies is the number itself, not the place of an option.
    sheet.choose(u"Copies", 12);
    // The last choice counts when something has to give way.
    sheet.choose(u"MediaType", 1);
    sheet.close(CPSUI_OK);
    // Film has the Id 2. It was chosen after Duplex, so Duplex went back to None, which is
    // DMDUP_SIMPLEX.
    EXPECT_EQ(out->dmMediaType, 2u);
    EXPECT_EQ(out->dmDuplex, DMDUP_SIMPLEX);
    EXPECT_EQ(out->dmCopies, 12);

    const DOCUMENTPROPERTYHEADER again{.cbSize = sizeof(again), .hPrinter = handle, .pdmIn = out.get()};
    Sheets reopened(DrvDocumentPropertySheets, &again);
    // DEVMODE has no public field for stapling, so this choice can only have come back through the
    // driver's private part.
    EXPECT_EQ(reopened.item(u"Staple").Sel, 1);
    EXPECT_EQ(reopened.item(u"Copies").Sel, 12);
    reopened.close(CPSUI_CANCEL);
}

TEST_F(DriverCore, PrinterSheetStoresWhatThePrinterHas) {
    // A second InputBin block adds the option Auto to the feature from the description. Installing
    // also opens the printer again, which is why the headers below are filled in afterwards.
    install(std::string(drivercore_tests::kDescription) +
            "*Feature: InputBin { *Option: Auto \"Automatic\" { *Id: 7 } }\n");
    EXPECT_EQ(DrvDeviceCapabilities(handle, name.c_str(), DC_DUPLEX, nullptr, nullptr), 1u);
    const DEVICEPROPERTYHEADER header{.cbSize = sizeof(header), .hPrinter = handle};
    Sheets sheet(DrvDevicePropertySheets, &header);
    // Option 1 is Missing. The description forbids it together with two-sided printing, so the
    // capability must drop from 1 to 0 and documents must see Horizontal marked.
    sheet.choose(u"DuplexUnit", 1);
    sheet.choose(u"Tray 2", 2);
    sheet.close(CPSUI_OK);

    EXPECT_EQ(DrvDeviceCapabilities(handle, name.c_str(), DC_DUPLEX, nullptr, nullptr), 0u);
    const DOCUMENTPROPERTYHEADER document{.cbSize = sizeof(document), .hPrinter = handle};
    Sheets preferences(DrvDocumentPropertySheets, &document);
    EXPECT_TRUE(isMarked(preferences.item(u"Duplex"), 2));
    preferences.close(CPSUI_CANCEL);

    Sheets reopened(DrvDevicePropertySheets, &header);
    EXPECT_EQ(reopened.item(u"Tray 2").Sel, 2);
    reopened.close(CPSUI_OK);

    // Names of trays and papers, four bytes behind each pair, an empty name at the end. Whatever chooses
    // among the trays is none.
    const char16_t expected[] = u"Tray 1\0A4\0\0\0Tray 2\0A3\0\0\0";
    char16_t table[64] = {};
    DWORD type = 0, needed = 0;
    ASSERT_EQ(GetPrinterDataW(handle, const_cast<LPWSTR>(u"TrayFormTable"), &type,
                              reinterpret_cast<LPBYTE>(table), sizeof(table), &needed),
              ERROR_SUCCESS);
    // Both strings are built with a length, since a plain conversion would stop at the zero behind
    // the first tray. The size of the array includes the literal's own last zero, which stands for
    // the empty name at the end: 25 characters, or 50 bytes.
    EXPECT_EQ(std::u16string(table, needed / 2), std::u16string(expected, sizeof(expected) / 2));
}

/// Where trays are switched on and off, nothing is wrong with a source that is off.
TEST_F(DriverCore, OnlyDocumentsMissATrayThatIsSwitchedOff) {
    Printer printer = printerOf(handle);
    Settings fitted = printerSettings(printer);
    // A tray's entry is 0 when it is off. Tray 1 is also the source that documents start with, so
    // the document is in conflict without any choice.
    fitted.trayForms.at(0) = 0;
    ASSERT_EQ(storeTrayTable(handle, fitted), DWORD{ERROR_SUCCESS});
    Document preferences(printer, nullptr, nullptr, OEMCUIP_DOCPROP),
        properties(printer, nullptr, nullptr, OEMCUIP_PRNPROP);
    const auto expectMissed = [&] {
        EXPECT_TRUE(preferences.settings().choices.hasConflict());
        EXPECT_FALSE(properties.settings().choices.hasConflict());
    };
    expectMissed();
    FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(u"Card"), {120000, 160000}, {0, 0, 120000, 160000}};
    ASSERT_TRUE(AddFormW(handle, 1, reinterpret_cast<LPBYTE>(&form)));
    // A new form changes the list of papers. Taking it over must neither switch the tray on again
    // nor bring the conflict to the printer's own properties, hence the second check.
    printer = printerOf(handle);
    preferences.takePapers();
    properties.takePapers();
    expectMissed();
}

TEST_F(DriverCore, ATrayWhosePaperIsDeletedHoldsTheUsualOne) {
    // Tray entries count papers from 1, because 0 means off. A4, A3 and Custom are 1, 2 and 3, and
    // the added form follows as 4.
    constexpr LONG kA4 = 1, kCard = 4;
    FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(u"Card"), {120000, 160000}, {0, 0, 120000, 160000}};
    ASSERT_TRUE(AddFormW(handle, 1, reinterpret_cast<LPBYTE>(&form)));
    const DEVICEPROPERTYHEADER header{.cbSize = sizeof(header), .hPrinter = handle};
    Sheets sheet(DrvDevicePropertySheets, &header);
    sheet.choose(u"Tray 2", kCard);
    sheet.close(CPSUI_OK);

    Printer printer = printerOf(handle);
    Document open(printer, nullptr, nullptr, OEMCUIP_DOCPROP);
    ASSERT_THAT(open.settings().trayForms, testing::ElementsAre(kA4, kCard));
    ASSERT_TRUE(DeleteFormW(handle, form.pName));
    printer = printerOf(handle);
    open.takePapers();
    // The open document and settings read afresh from the printer have to agree: the entry for
    // Card becomes that of A4, and Tray 1 is left alone.
    for (const Settings& settings : {open.settings(), printerSettings(printer)})
        EXPECT_THAT(settings.trayForms, testing::ElementsAre(kA4, kA4));
}

TEST_F(DriverCore, SheetsOfOnePrinterKeepEachOthersChoices) {
    const DEVICEPROPERTYHEADER header{.cbSize = sizeof(header), .hPrinter = handle};
    // Both are open before either stores, so the second still shows DuplexUnit as installed. On OK
    // it may store only its own choice; writing all it shows would undo the first one's.
    Sheets one(DrvDevicePropertySheets, &header), other(DrvDevicePropertySheets, &header);
    one.choose(u"DuplexUnit", 1);
    one.close(CPSUI_OK);
    other.choose(u"Tray 2", 2);
    other.close(CPSUI_OK);
    Sheets reopened(DrvDevicePropertySheets, &header);
    EXPECT_EQ(reopened.item(u"DuplexUnit").Sel, 1);
    EXPECT_EQ(reopened.item(u"Tray 2").Sel, 2);
    reopened.close(CPSUI_CANCEL);
}

/// Features and options have other places in another version of the driver.
TEST_F(DriverCore, OpenSheetsKeepTheirDriverAndTakePeoplesPapers) {
    const auto add = [&](const WCHAR* paper) {
        FORM_INFO_1W form{FORM_USER, const_cast<LPWSTR>(paper), {120000, 160000}, {0, 0, 120000, 160000}};
        EXPECT_TRUE(AddFormW(handle, 1, reinterpret_cast<LPBYTE>(&form)));
    };
    // Compares by name, because the places of the papers shift in the course of the test.
    const auto paperOf = [](Sheets& sheet) {
        const OPTITEM& papers = sheet.item(u"Paper size");
        return std::u16string(papers.pOptType->pOptParam[papers.Sel].pData);
    };
    DevmodeBlock out = settle();
    const DOCUMENTPROPERTYHEADER header{.cbSize = sizeof(header),
                                        .hPrinter = handle,
                                        .pdmOut = out.get(),
                                        .cbOut = static_cast<DWORD>(out.size())};
    Sheets sheet(DrvDocumentPropertySheets, &header), other(DrvDocumentPropertySheets, &header);
    sheet.choose(u"Paper size", 1);
    sheet.choose(u"Duplex", 2);

    std::string renewed = drivercore_tests::kDescription;
    // If the text is no longer in the description, find returns npos and replace throws, so the
    // test cannot go on with a description that was not changed.
    const auto replace = [&](std::string_view text, std::string_view with) {
        renewed.replace(renewed.find(text), text.size(), with);
    };
    // A5 in front moves A4 to place 1 and A3 to 2. The next two edits shift the options of Duplex
    // down and the features up, so that a place from the old driver means something else in the
    // new one.
    replace("*Option: A4 ", "*Option: A5 \"A5\" { *Id: 11 *Size: 148000 210000 }\n *Option: A4 ");
    replace("*Option: None { *Id: 1 } ", "");
    replace("*Feature: Orientation", "*Feature: First { *Option: Only }\n*Feature: Orientation");
    replace("*Feature: Staple { *Option: Off *Option: On }", "");
    // The combinations have to go as well, since they name the option None that was just removed
    // from Duplex.
    replace("*InvalidCombination: (Duplex.!None, MediaType.Film)", "");
    replace("*InvalidCombination: (Duplex.!None, DuplexUnit.Missing)", "");
    const auto file =
        platform::hostPath(std::u16string(platform::spooler::kDriverDirectory) + u"\\3\\test.gpd");
    const auto changed = std::filesystem::last_write_time(file);
    std::ofstream(file) << renewed;
    // The stream is closed at the end of its own statement, so this time stays. Two seconds more
    // make the file look newer even where file times are coarse.
    std::filesystem::last_write_time(file, changed + std::chrono::seconds(2));
    add(u"Card");
    // Place 1 would be A4 in the renewed description, and Duplex would have no place 2 at all.
    EXPECT_EQ(paperOf(sheet), u"A3");
    EXPECT_EQ(sheet.item(u"Duplex").Sel, 2);
    // By the old description Card follows A4, A3 and Custom at place 3, where the new one has
    // Custom.
    sheet.choose(u"Paper size", 3);
    sheet.choose(u"Staple", 1);
    other.choose(u"Paper size", 3);
    sheet.close(CPSUI_OK);
    EXPECT_EQ(std::u16string_view(out->dmFormName), u"Card");
    EXPECT_EQ(out->dmDuplex, DMDUP_HORIZONTAL);

    Sheets later(DrvDocumentPropertySheets, &header);
    EXPECT_EQ(paperOf(later), u"A5");
    EXPECT_THROW(later.item(u"Staple"), std::runtime_error);
    // Both sheets still have to work when the printer is marked for deletion and the form is gone.
    // The one that had chosen Card falls back to its own first paper, A4, and the later one keeps
    // A5.
    ASSERT_TRUE(DeletePrinter(handle));
    ASSERT_TRUE(DeleteFormW(handle, const_cast<LPWSTR>(u"Card")));
    EXPECT_EQ(paperOf(other), u"A4");
    EXPECT_EQ(paperOf(later), u"A5");
    other.close(CPSUI_OK);
    later.close(CPSUI_CANCEL);
    EXPECT_EQ(out->dmPaperSize, DMPAPER_A4);
}

TEST_F(DriverCore, PluginIsCalledInItsOrderAndKeepsItsPart) {
    install(std::string(drivercore_tests::kDescription) + "*Plugin: \"recording_plugin.dll\"",
            "recording_plugin.dll");
    DevmodeBlock out = settle();
    const auto part = pluginPart(*out.get());
    ASSERT_EQ(part.size(), 16u);
    EXPECT_EQ(part[12], 7);
    // The plug-in's 16 bytes have to lie at the very end of the DEVMODE. Its byte 12 starts as 7
    // and is 9 once the sheet is confirmed.
    EXPECT_EQ(part.data() + part.size(), reinterpret_cast<unsigned char*>(out.get()) + out.size());

    const DOCUMENTPROPERTYHEADER header{.cbSize = sizeof(header),
                                        .hPrinter = handle,
                                        .pdmIn = out.get(),
                                        .pdmOut = out.get(),
                                        .cbOut = static_cast<DWORD>(out.size())};
    // Installing and settling may have left texts already; only those from here on are compared.
    const std::size_t before = platform::debugTexts().size();
    platform::CoreUpdates updates;
    Sheets sheet(DrvDocumentPropertySheets, &header);
    EXPECT_EQ(sheet.tree->pOptItem[sheet.tree->cOptItem - 1].DMPubID, DMPUB_USER + 3);
    // The plug-in's callback changes the driver's item; the core follows at once.
    sheet.choose(u"The plug-in's own", 2);
    EXPECT_TRUE(isMarked(sheet.item(u"MediaType"), 1));
    // The plug-in's change must arrive as one update with the old and the new place of Duplex, 0
    // and 2.
    const auto calls = updates.take();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].feature, "Duplex");
    EXPECT_EQ(calls[0].selection, 2);
    EXPECT_EQ(calls[0].previous, 0);
    sheet.close(CPSUI_OK);
    const auto said = platform::debugTexts();
    EXPECT_THAT(
        std::vector(said.begin() + static_cast<std::ptrdiff_t>(before), said.end()),
        ElementsAre(u"core", u"core", u"default", u"merge", u"count", u"fill", u"pages", u"still mine"));

    EXPECT_EQ(out->dmDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(pluginPart(*out.get())[12], 9);
    // Passing the DEVMODE through the driver once more must not reset the plug-in's part to 7.
    EXPECT_EQ(pluginPart(*settle(out.get()).get())[12], 9);
    EXPECT_EQ(DrvDeviceCapabilities(handle, name.c_str(), DC_COPIES, nullptr, out.get()), 99u);
    EXPECT_EQ(DrvDeviceCapabilities(handle, name.c_str(), DC_COPIES, nullptr, nullptr), 5u);
}

TEST_F(DriverCore, LastChoiceCountsWhoeverMadeIt) {
    install(std::string(drivercore_tests::kDescription) + "*Plugin: \"recording_plugin.dll\"",
            "recording_plugin.dll");
    DevmodeBlock out = settle();
    const DOCUMENTPROPERTYHEADER header{.cbSize = sizeof(header),
                                        .hPrinter = handle,
                                        .pdmOut = out.get(),
                                        .cbOut = static_cast<DWORD>(out.size())};
    Sheets sheet(DrvDocumentPropertySheets, &header);
    sheet.choose(u"MediaType", 1);
    // Film was chosen by hand before this, so it gives way: MediaType returns to Plain, Id 1, and
    // Duplex stays Vertical. A choice made by the plug-in counts as much as a person's.
    sheet.choose(u"The plug-in's own", 1);  // it chooses two-sided printing through the core
    sheet.close(CPSUI_OK);
    EXPECT_EQ(out->dmDuplex, DMDUP_VERTICAL);
    EXPECT_EQ(out->dmMediaType, 1u);
}

TEST_F(DriverCore, WhatIsOnlyTriedOutIsNoChoice) {
    Settings settings = printerSettings(printerOf(handle));
    OptionTree tree(settings, OEMCUIP_DOCPROP);
    // update has to see the new selection in the item and the former one as its argument. The item
    // is passed by reference, so the order in which the arguments are evaluated does not matter.
    const auto select = [&](std::string_view feature, LONG option) {
        OPTITEM& item = *tree.itemOf(feature);
        tree.update(item, std::exchange(item.Sel, option), OEMCUIP_DOCPROP);
    };
    select("MediaType", 1);
    select("Duplex", 1);
    // Kept as a copy, to compare with after the trial. MediaType goes from 1 to 0 and back, and
    // Staple from 0 to 1 and back inside it. If that counted, MediaType would become a later
    // choice than Duplex and win their conflict.
    const std::vector<int> chosen = tree.lastChosen();
    select("MediaType", 0);
    select("Staple", 1);  // within the other trial
    select("Staple", 0);
    select("MediaType", 1);
    EXPECT_EQ(tree.lastChosen(), chosen);
}

TEST_F(DriverCore, LoadsThePluginOnceForADocument) {
    install(std::string(drivercore_tests::kDescription) + "*Plugin: \"recording_plugin.dll\"",
            "recording_plugin.dll");
    const HDC context = CreateDCW(u"WINSPOOL", name.c_str(), nullptr, nullptr);
    const DOCINFOW document{sizeof document, u"Report"};
    EXPECT_GT(StartDocW(context, &document), 0);
    for (int page = 0; page < 2; ++page) EXPECT_TRUE(StartPage(context) > 0 && EndPage(context) > 0);
    DeleteDC(context);
    auto texts = platform::debugTexts();
    // It was loaded as well to tell what the user prefers, before there was a context.
    texts.erase(texts.begin(), std::find(texts.rbegin(), texts.rend(), u"default").base());
    // Loading says "core" twice, then each page says "page". Loading again for the second page
    // would put more texts between the two.
    EXPECT_EQ(texts, (std::vector<std::u16string>{u"core", u"core", u"page", u"page"}));
}
