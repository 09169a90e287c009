#include "rules/option_binding.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "testing/core.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"

using testing::ElementsAre;

namespace {
enum Control : int { kMedia = 100, kSources, kPaper, kStaple, kHelpOnly, kGray };

constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Attribute: ZVSimplifiedUI "TRUE"
*Attribute: ZVConsumerCustomPaper "TRUE"
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Blank " " { *Id: 1 } *Option: Plain "Plain" { *Id: 2 }
  *Option: Film "Film" { *Id: 3 } *Option: Photo "Photo" { *Id: 256 } *DefaultOption: Plain }
*Feature: InputBin { *Role: PAPER_SOURCE *Option: Tray1 "Tray 1" { *Id: 257 } *Option: Tray2 "Tray 2" { *Id: 258 } }
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 } }
*Feature: Stapling { *Option: Off "Off" *Option: One "One" *Option: HelpIndex "?" }
*Feature: Fold { *Option: Off "Off" *Option: HelpIndex "?" }
*Switch: Gray "Gray"
*InvalidCombination: (Gray.TRUE, MediaType.Film)
)";

constexpr OptionBinding kBindings[] = {
    {.control = kMedia, .item = DMPUB_MEDIATYPE},
    {.control = kSources, .item = DMPUB_DEFSOURCE},
    {.control = kPaper, .item = DMPUB_FORMNAME},
    {.control = kStaple, .named = DriverFeature::Stapling},
    {.control = kHelpOnly, .feature = u"Fold"},
    {.control = kGray, .feature = u"Gray", .kind = OptionBinding::Check},
};

class Bindings : public testing::Test {
protected:
    void SetUp() override {
        platform::testing::DialogBuilder builder(u"Page", 200, 200, WS_POPUP | WS_VISIBLE);
        for (int id = kMedia; id < kGray; ++id)
            builder.add(u"ComboBox", u"", id, 5, 5 + 15 * (id - kMedia), 100, 60, CBS_DROPDOWNLIST);
        const auto dialog = builder.button(u"Gray", kGray, 5, 90, 50, BS_AUTOCHECKBOX).build();
        page = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, nullptr, 0);
        context.block = printer.block();
    }
    void TearDown() override {
        DestroyWindow(page);
        platform::useMachineFolder({});
    }
    HWND control(int id) const { return GetDlgItem(page, id); }
    std::vector<std::u16string> entries(int id) const {
        std::vector<std::u16string> texts;
        for (int i = 0; const auto text = comboText(control(id), i); ++i) texts.push_back(*text);
        return texts;
    }
    DWORD sync(BYTE item, const WCHAR* feature, int id, SyncAction action, int previous = 0) {
        return context.ISyncOptionControl(item, feature, control(id), &changed, kDocumentSheet,
                                          static_cast<int>(action), id == kGray, previous, &help);
    }

    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPrinter);
    CZVUiContext context;
    HWND page = nullptr;
    BOOL changed = FALSE;
    int help = 0;
};

TEST_F(Bindings, ATableFillsShowsAndStoresAPage) {
    const BoundControls bound(context, page, kBindings);
    SendMessageW(control(kSources), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"By paper"));
    bound.fill();
    EXPECT_THAT(entries(kMedia), ElementsAre(u"Plain", u"Film", u"Photo"));
    EXPECT_THAT(entries(kSources), ElementsAre(u"By paper", u"Tray 1", u"Tray 2"));
    EXPECT_THAT(entries(kPaper), ElementsAre(u"A4", u"Custom"));
    EXPECT_THAT(entries(kStaple), ElementsAre(u"Off", u"One"));
    EXPECT_FALSE(IsWindowVisible(control(kHelpOnly)));

    const auto before = bound.selections();
    EXPECT_FALSE(bound.changed(before));
    ASSERT_TRUE(platform::testing::chooseEntry(page, kMedia, u"Photo"));
    ASSERT_TRUE(platform::testing::click(page, kGray));
    EXPECT_TRUE(bound.changed(before));
    bound.store();
    EXPECT_EQ(printer.chosen("MediaType"), "Photo");
    EXPECT_EQ(printer.chosen("Gray"), "TRUE");
    bound.hideItems();
    EXPECT_TRUE(printer.item("Stapling")->Flags & OPTIF_HIDE);
}

TEST_F(Bindings, AnOptionThatCannotBeShownGivesWayToTheFirstThatCan) {
    ASSERT_TRUE(printer.choose("Gray", "TRUE"));
    ASSERT_TRUE(printer.conflicts("MediaType", "Film"));
    EXPECT_EQ(sync(DMPUB_MEDIATYPE, nullptr, kMedia, SyncAction::FillAvailable), kSyncDone);
    EXPECT_THAT(entries(kMedia), ElementsAre(u" ", u"Plain", u"Photo"));
    ASSERT_TRUE(printer.choose("MediaType", "Film"));
    printer.item("MediaType")->pOptType->pOptParam[0].Flags |= OPTPF_HIDE;
    sync(DMPUB_MEDIATYPE, nullptr, kMedia, SyncAction::FillAvailable);
    EXPECT_EQ(sync(DMPUB_MEDIATYPE, nullptr, kMedia, SyncAction::ShowSelection), kSyncFallbackShown);
    EXPECT_EQ(comboText(control(kMedia), static_cast<int>(SendMessageW(control(kMedia), CB_GETCURSEL, 0, 0))),
              u"Plain");
}

TEST_F(Bindings, AnEntryThatIsNoOptionIsNotStored) {
    sync(DMPUB_FORMNAME, nullptr, kPaper, SyncAction::Fill);
    ASSERT_TRUE(platform::testing::chooseEntry(page, kPaper, u"Custom"));
    platform::CoreUpdates updates;
    changed = TRUE;
    EXPECT_EQ(sync(DMPUB_FORMNAME, nullptr, kPaper, SyncAction::Store), kSyncNoSuchOption);
    EXPECT_EQ(sync(DMPUB_FORMNAME, nullptr, kPaper, SyncAction::TestChanged), kSyncNoSuchOption);
    EXPECT_FALSE(changed);
    EXPECT_TRUE(updates.take().empty());

    EXPECT_EQ(sync(0, u"Unheard", kPaper, SyncAction::Fill), kSyncNoItem);
    EXPECT_EQ(help, -1);
    EXPECT_EQ(sync(0, u"Stapling", kStaple, static_cast<SyncAction>(7)), kSyncDone);
    EXPECT_EQ(sync(0, u"Gray", kGray, SyncAction::TestChanged, 1), kSyncDone);
    EXPECT_TRUE(changed);
    context.block = nullptr;
    EXPECT_EQ(sync(0, u"Stapling", kStaple, SyncAction::Fill), kSyncNoParameters);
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
    EXPECT_EQ(CZVUiContext::IGetCustomMediaCategory(u"My canvas"), 4);
    EXPECT_EQ(CZVUiContext::IGetCustomMediaCategory(u"my canvas"), -1);
    EXPECT_EQ(CZVUiContext::IGetCustomMediaCategory(u"Old map"), -1);

    ASSERT_TRUE(printer.choose("Gray", "TRUE"));
    sync(DMPUB_MEDIATYPE, nullptr, kMedia, SyncAction::Fill);
    context.warningIcon = Icon(LoadIconW(nullptr, IDI_WARNING));
    const HDC context_ = GetDC(page);
    const HDC memory = CreateCompatibleDC(context_);
    const auto bitmap = Owned<HBITMAP, DeleteObject>(CreateCompatibleBitmap(context_, 120, 32));
    std::vector<int> darkPixels;
    {
        const SelectedObject selected(memory, bitmap.get());
        for (const UINT entry : {0u, 1u}) {  // Plain, Film
            DRAWITEMSTRUCT draw{};
            draw.itemID = entry;
            draw.hDC = memory;
            draw.rcItem = {0, 0, 120, 32};
            EXPECT_TRUE(context.VDrawOptionListItem(nullptr, DMPUB_MEDIATYPE, &draw, control(kMedia)));
            int painted = 0;
            for (int x = 0; x < 24; ++x) painted += GetPixel(memory, x, 16) != GetSysColor(COLOR_WINDOW);
            darkPixels.push_back(painted);
        }
    }
    context.warningIcon.release();  // the system's own
    DeleteDC(memory);
    ReleaseDC(page, context_);
    EXPECT_EQ(darkPixels[0], 0);
    EXPECT_GT(darkPixels[1], 5);
}
}  // namespace
