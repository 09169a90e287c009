// Groups on a page that isn't the first to show them, and whose template has only some of their controls.
#include "../rules/printer_rules.h"
#include "groups/paper_size_group.h"
#include "groups/print_quality_group.h"
#include "groups/source_and_type_group.h"
#include "resources/group_controls.h"
#include "sheets/page.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"

using platform::testing::chooseEntry;
using platform::testing::DialogBuilder;
using testing::ElementsAre;

namespace {
constexpr char kPrinter[] = R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 }
  *Option: A3 "A3" { *Id: 8 *Size: 297000 420000 } }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Plain "Plain" { *Id: 1 } *Option: Film "Film" { *Id: 2 } }
*Feature: PrintQualityGroup { *Option: PQGroup_1 "Best" *Option: PQGroup_2 "Normal" }
)";

// Notes when it is activated and left, in a list shared with the page, and can veto a choice. As
// -1 is no option's index, nothing is refused until a test sets another value.
class Listener : public SettingsGroup {
public:
    Listener(SettingsDialog& owner, std::vector<std::string>& heard, std::string name)
        : SettingsGroup(owner), heard(heard), name(std::move(name)) {}
    void onActivate() override { heard.push_back(name + " comes"); }
    void onLeave() override { heard.push_back(name + " goes"); }
    bool mayChoose(const SettingRow&, int value) override { return value != refused; }
    int refused = -1;

private:
    std::vector<std::string>& heard;
    std::string name;
};

// A page with three real groups and two listeners. heard is declared before the listeners because
// they keep a reference to it, and the groups hear of activation in the order they are declared.
class ShortPage : public Page {
public:
    explicit ShortPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Features) {}
    // Left empty because open() builds the dialog itself, with only the controls it wants.
    DialogTemplate dialogTemplate() const override { return {}; }

    std::vector<std::string> heard;
    PaperSizeGroup size{*this};
    SourceAndTypeGroup sourceAndType{*this};
    PrintQualityGroup quality{*this};
    Listener first{*this, heard, "first"}, second{*this, heard, "second"};

protected:
    void onActivate() override { heard.push_back("page comes"); }
};

class Groups : public rules_tests::PrinterRules {
protected:
    void SetUp() override {
        PrinterRules::SetUp();
        useText(kPrinter);
    }
    static HWND open(ShortPage& page) {
        DialogBuilder dialog(u"Page", 200, 200, WS_POPUP | WS_VISIBLE);
        int y = 5;
        // Just one list for each group. Their other controls don't exist in this window, and the
        // groups have to work without them.
        for (const int list : {IDC_CBO_MEDIA_SIZE_IS, IDC_CBO_MEDIA_TYPE_IS, IDC_CBO_PRINT_QUALITY})
            dialog.add(u"ComboBox", u"", list, 5, y += 20, 80, 60, CBS_DROPDOWNLIST | WS_TABSTOP);
        PROPSHEETPAGEW record{};
        // Page::pageProcedure gets the page from the record, as it would from a property sheet.
        // The record may live on the stack because WM_INITDIALOG is handled before the dialog
        // function returns, but the page has to outlive the window.
        record.lParam = reinterpret_cast<LPARAM>(&page);
        return CreateDialogIndirectParamW(nullptr, dialog.build().data(), nullptr, Page::pageProcedure,
                                          reinterpret_cast<LPARAM>(&record));
    }
    static void notify(HWND page, UINT code) {
        // No property sheet surrounds this window, so the notifications that one would send are
        // sent by hand.
        const NMHDR notification{page, 0, code};
        SendMessageW(page, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notification));
    }
};

TEST_F(Groups, WorkWhereverTheyStand) {
    ShortPage page(*sheet);
    // The items are known before there is any window, so they don't depend on which controls the
    // dialog has.
    EXPECT_THAT(page.itemsShown(),
                testing::IsSupersetOf({options->item("PaperSize"), options->item("MediaType"),
                                       options->item("PrintQualityGroup")}));
    const HWND window = open(page);
    ASSERT_TRUE(window);
    notify(window, PSN_SETACTIVE);
    EXPECT_TRUE(chooseEntry(window, IDC_CBO_MEDIA_SIZE_IS, u"A3"));
    EXPECT_TRUE(chooseEntry(window, IDC_CBO_MEDIA_TYPE_IS, u"Film"));
    EXPECT_TRUE(chooseEntry(window, IDC_CBO_PRINT_QUALITY, u"Normal"));
    EXPECT_EQ(chosen("PaperSize") + chosen("MediaType"), "A3Film");
    // A4 is at index 0, which the first listener now refuses. The entry can still be picked in the
    // list, hence the true result, but the driver's option stays at A3.
    page.first.refused = 0;
    EXPECT_TRUE(chooseEntry(window, IDC_CBO_MEDIA_SIZE_IS, u"A4"));
    EXPECT_EQ(chosen("PaperSize"), "A3");
    notify(window, PSN_KILLACTIVE);
    // Normal is the second quality, so its index is 1. It is looked at after PSN_KILLACTIVE, when
    // the page has been left.
    EXPECT_EQ(settings().printQualityIndex, 1);
    // The page itself comes before its groups, and the groups leave in the reverse of the order
    // they came in.
    EXPECT_THAT(page.heard,
                ElementsAre("page comes", "first comes", "second comes", "second goes", "first goes"));
    DestroyWindow(window);
}
}  // namespace
