/*
 * Checks how rows of a table tie the combo boxes and the check box of a page to the options of a
 * printer. The fixture builds a real window and a printer from a short description, and the sheet
 * joins the two through its core block. Data runs from the options into the lists when a control
 * is filled, and from the selection back into the options when it is stored. Tests work either on
 * the whole table at once or on a control picked by its number. The last test draws list entries
 * into a bitmap and counts pixels to find the sign of a conflict.
 */
#include "rules/option_binding.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "testing/core.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"
#include "windows/window_tools.h"

using testing::ElementsAre;

namespace {
// The numbers must run on without a gap and the check box must stay last, since SetUp makes a
// combo box for each number from kMedia up to the one before kQuiet.
enum Control : int { kMedia = 100, kSources, kPaper, kStaple, kHelpOnly, kQuiet };

// The odd entries are there for the tests: a medium whose name is a blank, options called
// HelpIndex, Folding with nothing but Off besides that, and quiet printing that excludes Film.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Attribute: ZVSimplifiedUI "TRUE"
*Attribute: ZVConsumerCustomPaper "TRUE"
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Blank " " { *Id: 1 } *Option: Plain "Plain" { *Id: 2 }
  *Option: Film "Film" { *Id: 3 } *Option: Photo "Photo" { *Id: 256 } *DefaultOption: Plain }
*Feature: InputBin { *Role: PAPER_SOURCE *Option: Tray1 "Tray 1" { *Id: 257 } *Option: Tray2 "Tray 2" { *Id: 258 } }
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 } }
*Feature: Stapling { *Option: Off "Off" *Option: One "One" *Option: HelpIndex "?" }
*Feature: Folding { *Option: Off "Off" *Option: HelpIndex "?" }
*Switch: ZVQuietPrinting "Quiet"
*InvalidCombination: (ZVQuietPrinting.TRUE, MediaType.Film)
)";

// A row finds its option either by a public item of the DEVMODE or by a feature. The numbers have
// to match the controls that SetUp creates.
constexpr OptionBinding kBindings[] = {
    {.control = kMedia, .item = DMPUB_MEDIATYPE},
    {.control = kSources, .item = DMPUB_DEFSOURCE},
    {.control = kPaper, .item = DMPUB_FORMNAME},
    {.control = kStaple, .feature = Feature::Stapling},
    {.control = kHelpOnly, .feature = Feature::Folding},
    {.control = kQuiet, .feature = Feature::QuietPrinting, .kind = OptionBinding::Check},
};

class Bindings : public testing::Test {
protected:
    void SetUp() override {
        // The page itself must be visible, because IsWindowVisible says no for a child of a hidden
        // window, and the check on kHelpOnly would then prove nothing.
        platform::testing::DialogBuilder builder(u"Page", 200, 200, WS_POPUP | WS_VISIBLE);
        // Each box lies 15 units below the one before it: kStaple, three after kMedia, gets 5 + 15
        // * 3 = 50.
        for (int id = kMedia; id < kQuiet; ++id)
            builder.add(u"ComboBox", u"", id, 5, 5 + 15 * (id - kMedia), 100, 60, CBS_DROPDOWNLIST);
        const auto dialog = builder.button(u"Quiet", kQuiet, 5, 90, 50, BS_AUTOCHECKBOX).build();
        // There is no dialog procedure, so nothing answers the controls' messages and the tests
        // must call fill and store themselves.
        page = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, nullptr, 0);
        sheet.core = printer.block();
    }
    void TearDown() override {
        DestroyWindow(page);
        platform::useMachineFolder({});
    }
    HWND control(int id) const { return GetDlgItem(page, id); }
    std::vector<std::u16string> entries(int id) const {
        std::vector<std::u16string> texts;
        // Runs until comboText has no entry at that index, so an empty list gives an empty vector.
        for (int i = 0; const auto text = comboText(control(id), i); ++i) texts.push_back(*text);
        return texts;
    }
    // A number outside the table still gets a row, for covers, which kPrinter does not describe.
    // That is how 999 comes to have neither an option nor a window.
    BoundControl bound(int id) const {
        for (const OptionBinding& row : kBindings)
            if (row.control == id) return BoundControl(sheet, row, control(id));
        return BoundControl(sheet, {.control = id, .feature = Feature::Covers}, control(id));
    }

    // Declared before the sheet and so destroyed after it, since sheet.core points into this
    // object.
    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPrinter);
    CZVUiContext sheet;
    HWND page = nullptr;
};

TEST_F(Bindings, ATableFillsShowsAndStoresAPage) {
    const BoundControls bound(sheet, page, kBindings);
    // Added before the filling, to show that fill keeps the entries it finds and puts the options
    // behind them.
    SendMessageW(control(kSources), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"By paper"));
    bound.fill();
    EXPECT_THAT(entries(kMedia), ElementsAre(u"Plain", u"Film", u"Photo"));
    EXPECT_THAT(entries(kSources), ElementsAre(u"By paper", u"Tray 1", u"Tray 2"));
    EXPECT_THAT(entries(kPaper), ElementsAre(u"A4", u"Custom"));
    EXPECT_THAT(entries(kStaple), ElementsAre(u"Off", u"One"));
    // Without HelpIndex only Off is left for Folding, which is no choice, so its box is hidden.
    EXPECT_FALSE(IsWindowVisible(control(kHelpOnly)));

    // The snapshot is what changed compares with, so it has to be taken before the two choices
    // below.
    const auto before = bound.selections();
    EXPECT_FALSE(bound.changed(before));
    ASSERT_TRUE(platform::testing::chooseEntry(page, kMedia, u"Photo"));
    ASSERT_TRUE(platform::testing::click(page, kQuiet));
    EXPECT_TRUE(bound.changed(before));
    bound.store();
    EXPECT_EQ(printer.chosen("MediaType"), "Photo");
    EXPECT_EQ(printer.chosen("ZVQuietPrinting"), "TRUE");
    bound.hideItems();
    EXPECT_TRUE(printer.item("Stapling")->Flags & OPTIF_HIDE);
}

TEST_F(Bindings, AnOptionThatCannotBeShownGivesWayToTheFirstThatCan) {
    ASSERT_TRUE(printer.choose("ZVQuietPrinting", "TRUE"));
    ASSERT_TRUE(printer.conflicts("MediaType", "Film"));
    EXPECT_TRUE(bound(kMedia).fillAvailable());
    // Film is left out because quiet printing excludes it. The blank name stays here, although
    // fill leaves it out.
    EXPECT_THAT(entries(kMedia), ElementsAre(u" ", u"Plain", u"Photo"));
    ASSERT_TRUE(printer.choose("MediaType", "Film"));
    // With the blank option hidden as well, Plain becomes the first that can be shown.
    printer.item("MediaType")->pOptType->pOptParam[0].Flags |= OPTPF_HIDE;
    bound(kMedia).fillAvailable();
    // Film is still chosen in the printer but is not in the list, so the answer is false and the
    // box falls back to Plain.
    EXPECT_FALSE(bound(kMedia).showSelection());
    EXPECT_EQ(comboText(control(kMedia), static_cast<int>(SendMessageW(control(kMedia), CB_GETCURSEL, 0, 0))),
              u"Plain");
}

TEST_F(Bindings, AnEntryThatIsNoOptionIsNotStored) {
    bound(kPaper).fill();
    ASSERT_TRUE(platform::testing::chooseEntry(page, kPaper, u"Custom"));
    // Made after the filling and the choice, so that what it collects can come only from the calls
    // below.
    platform::CoreUpdates updates;
    bound(kPaper).store();
    EXPECT_EQ(bound(kPaper).shown(), std::nullopt);
    EXPECT_TRUE(updates.take().empty());
    EXPECT_FALSE(bound(999));
    sheet.core = nullptr;
    EXPECT_FALSE(bound(kStaple));
}

TEST_F(Bindings, ADrawnEntryCarriesTheSignOfItsConflict) {
    const auto ownMedium = [](const WCHAR* name, const WCHAR* category) {
        HKEY key = nullptr;
        RegCreateKeyExW(HKEY_CURRENT_USER,
                        (std::u16string(u"Software\\Quorvane\\AddNewPaper\\MediaList\\") + name).c_str(), 0,
                        nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr);
        for (const auto& [value, text] : {std::pair(u"Name", std::u16string(name)), {u"Category", category}})
            RegSetValueExW(key, value, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                           static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
        RegCloseKey(key);
    };
    ownMedium(u"Old map", u"Unknown");
    ownMedium(u"My canvas", u"Canvas");
    EXPECT_EQ(IGetCustomMediaCategory(u"My canvas"), 4);
    // Registry keys ignore case, so this difference has to come from an exact comparison of the
    // names.
    EXPECT_EQ(IGetCustomMediaCategory(u"my canvas"), std::nullopt);
    EXPECT_EQ(IGetCustomMediaCategory(u"Old map"), std::nullopt);

    ASSERT_TRUE(printer.choose("ZVQuietPrinting", "TRUE"));
    // Filled with fill and not fillAvailable, so that Film stays in the list as entry 1 in spite
    // of its conflict.
    bound(kMedia).fill();
    // LoadIconW hands out a shared icon that must not be destroyed, so the owner has to let go of
    // it before the sheet ends.
    sheet.warningIcon = Icon(LoadIconW(nullptr, IDI_WARNING));
    const HDC screen = GetDC(page);
    const HDC memory = CreateCompatibleDC(screen);
    // Made to match the screen, because a new memory context holds a monochrome bitmap and would
    // yield another of that kind.
    const auto bitmap = Owned<HBITMAP, DeleteObject>(CreateCompatibleBitmap(screen, 120, 32));
    std::vector<int> darkPixels;
    {
        // GDI can't delete a bitmap that is selected in a context, so this scope ends before both
        // are freed.
        const SelectedObject selected(memory, bitmap.get());
        for (const UINT entry : {0u, 1u}) {  // Plain, Film
            DRAWITEMSTRUCT draw{};
            draw.itemID = entry;
            draw.hDC = memory;
            draw.rcItem = {0, 0, 120, 32};
            EXPECT_TRUE(VDrawOptionListItem(sheet, printer.item("MediaType"), draw, control(kMedia)));
            int painted = 0;
            // Looks along the middle row of 32 and counts how many of the first 24 pixels differ
            // from the window colour.
            for (int x = 0; x < 24; ++x) painted += GetPixel(memory, x, 16) != GetSysColor(COLOR_WINDOW);
            darkPixels.push_back(painted);
        }
    }
    sheet.warningIcon.release();  // the system's own
    DeleteDC(memory);
    ReleaseDC(page, screen);
    EXPECT_EQ(darkPixels[0], 0);
    EXPECT_GT(darkPixels[1], 5);
}
}  // namespace
