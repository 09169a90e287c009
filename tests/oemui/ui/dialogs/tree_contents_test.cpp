/*
 * Fills real tree controls from a sample printer's description and compares them as plain text.
 * shown() makes a control, lets one of the fill functions work on it with the sheet, and has
 * textOf() walk the items from the root before the control is destroyed. The indentation stands
 * for the level, so the expected texts check the nesting and the order as well.
 */
#include "dialogs/tree_contents.h"

#include "../rules/description.h"

namespace {
using TreeContents = rules_tests::Description;

/// Each item in a line, indented by its level.
std::u16string textOf(HWND tree, HTREEITEM first, int level) {
    std::u16string text;
    const auto next = [&](WPARAM which, HTREEITEM item) {
        return reinterpret_cast<HTREEITEM>(
            SendMessageW(tree, TVM_GETNEXTITEM, which, reinterpret_cast<LPARAM>(item)));
    };
    for (HTREEITEM item = first; item; item = next(TVGN_NEXT, item)) {
        WCHAR name[100] = {};
        TVITEMW record{};
        // The control fills in only what the mask asks for, and writes the text into the buffer
        // given here.
        record.mask = TVIF_TEXT;
        record.hItem = item;
        record.pszText = name;
        record.cchTextMax = 100;
        SendMessageW(tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&record));
        // An item's children come right after it, before its next sibling, with one more space in
        // front.
        text += std::u16string(static_cast<std::size_t>(level), u' ') + name + u"\n" +
                textOf(tree, next(TVGN_CHILD, item), level + 1);
    }
    return text;
}

TEST_F(TreeContents, ShowWhatTheDriverOffersInThatUnit) {
    ASSERT_TRUE(loadFile(platform::samplePrinter("studio.xml")));
    platform::PrinterOptions printer(platform::samplePrinter("studio.gpd"));
    CZVUiContext sheet;
    sheet.core = printer.block();
    sheet.description = &xml;
    const auto shown = [&](auto fill) {
        const HWND tree = CreateWindowExW(0, u"SysTreeView32", u"", WS_POPUP, 0, 0, 200, 300, nullptr,
                                          nullptr, nullptr, nullptr);
        fill(tree, sheet);
        const auto root = SendMessageW(tree, TVM_GETNEXTITEM, TVGN_ROOT, 0);
        const std::u16string text = textOf(tree, reinterpret_cast<HTREEITEM>(root), 0);
        DestroyWindow(tree);
        return platform::toUtf8(text);
    };
    EXPECT_THAT(shown(fillPaperSizeTree),
                testing::StartsWith("ISO sheets\n A3\n A4\n A6\nOffice sheets\n Letter\nPhoto"));
    // The other choice must change the sizes without a new description: A3 and A6 go, Legal and
    // Tabloid come.
    ASSERT_TRUE(printer.choose("ZVPaperSizeTreeviewPopup", "English"));
    EXPECT_THAT(shown(fillPaperSizeTree),
                testing::StartsWith("ISO sheets\n A4\nOffice sheets\n Letter\n Legal\n Tabloid\nPhoto"));
    // Automatic is two levels down, hence its two spaces.
    EXPECT_THAT(shown(fillMediaTypeTree),
                testing::StartsWith("Paper types\n Plain and coated paper\n  Automatic"));
}

}  // namespace
