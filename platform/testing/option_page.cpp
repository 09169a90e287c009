/*
 * Works a printer's property sheet through window messages, as a person would with the mouse.
 * Opening a sheet blocks until it closes, so Preferences::show() and fitPrinter() first register
 * what is to be done and then open it. Inside, a page is brought to the front, an entry is found
 * in its tree by the start of its line, and selecting that entry makes the page's controls show
 * its value. Choosing and pressing buttons therefore go through selectOption() first.
 */
#include "testing/option_page.h"

#include <commctrl.h>
#include <prsht.h>
#include <winspool.h>

#include <algorithm>
#include <stdexcept>

#include "sheets/option_page.h"
#include "testing/windows.h"

namespace platform::testing {
namespace {

// Controls of the page.
constexpr int kTree = 1001;
constexpr int kUndo = 1003;
constexpr int kValue = 2000;
constexpr int kPushButton = 2003;
constexpr int kButton = 2006;

HTREEITEM next(HWND tree, HTREEITEM item, UINT relation) {
    return reinterpret_cast<HTREEITEM>(
        SendMessageW(tree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

// A null item means that nothing was found; the line is then empty and the sign false.
struct Entry {
    HTREEITEM item = nullptr;
    std::u16string line;
    bool signedAsConflict = false;
};
Entry entryOf(HWND tree, HTREEITEM item) {
    // Room for 199 characters and the closing zero; a longer line is cut off.
    char16_t text[200] = {};
    TVITEMW read{.mask = TVIF_TEXT | TVIF_STATE,
                 .hItem = item,
                 .stateMask = TVIS_OVERLAYMASK,
                 .pszText = text,
                 .cchTextMax = 200};
    SendMessageW(tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&read));
    // The state was asked for its overlay bits alone, so any overlay image counts as the sign of a
    // conflict.
    return {item, text, (read.state & TVIS_OVERLAYMASK) != 0};
}

/// Anywhere below an item; the item is null when there is no such entry.
Entry find(HWND tree, std::u16string_view start, HTREEITEM below = nullptr) {
    // Goes depth first: an entry, then all below it, then its next sibling, whether or not
    // branches are unfolded. The first match wins, so "Paper" finds whichever line beginning that
    // way comes first, and a fuller start is needed to tell two apart.
    for (HTREEITEM item = next(tree, below, below ? TVGN_CHILD : TVGN_ROOT); item;
         item = next(tree, item, TVGN_NEXT)) {
        if (Entry entry = entryOf(tree, item); entry.line.starts_with(start)) return entry;
        if (Entry found = find(tree, start, item); found.item) return found;
    }
    return {};
}
Entry findIn(HWND page, std::u16string_view start) {
    return find(GetDlgItem(page, kTree), start);
}

}  // namespace

Preferences::Preferences(std::u16string printerName) : name(std::move(printerName)) {
    // The spooler calls take writable text, and the name is const, hence a copy.
    std::u16string given = name;
    if (!OpenPrinterW(given.data(), &printer, nullptr)) throw std::runtime_error("no such printer");
    // Without a buffer and with mode 0 the call answers the size needed, driver's private part
    // included; the second call fills in the defaults.
    const LONG bytes = DocumentPropertiesW(nullptr, printer, given.data(), nullptr, nullptr, 0);
    devmode = drivercore::DevmodeBlock(static_cast<std::size_t>(std::max<LONG>(bytes, 0)));
    DocumentPropertiesW(nullptr, printer, given.data(), devmode.get(), nullptr, DM_OUT_BUFFER);
}
Preferences::~Preferences() {
    ClosePrinter(printer);
}

LONG Preferences::show(const std::function<void(HWND sheet, HWND page)>& act) {
    // Registered before the call below, which doesn't return while the sheet is open. The sheet is
    // recognised by the printer's name in its title, and act gets a null page if there is no page
    // of options.
    whenDialogOpens([this](HWND window) { return textOf(window).find(name) != std::u16string::npos; },
                    [&](HWND sheet) { act(sheet, showOptions(sheet)); });
    std::u16string given = name;
    // The same block goes in and comes out, so a later show() starts from what was confirmed here.
    return DocumentPropertiesW(GetDesktopWindow(), printer, given.data(), devmode.get(), devmode.get(),
                               DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER);
}

HWND currentPage(HWND sheet) {
    return reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETCURRENTPAGEHWND, 0, 0));
}

HWND showPage(HWND sheet, std::u16string_view title) {
    const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
    const auto count = static_cast<WPARAM>(SendMessageW(tabs, TCM_GETITEMCOUNT, 0, 0));
    for (WPARAM index = 0; index < count; ++index) {
        char16_t text[100] = {};
        TCITEMW tab{.mask = TCIF_TEXT, .pszText = text, .cchTextMax = 100};
        SendMessageW(tabs, TCM_GETITEMW, index, reinterpret_cast<LPARAM>(&tab));
        if (text != title) continue;
        SendMessageW(sheet, PSM_SETCURSEL, index, 0);
        // The page in front may refuse to be left, and the message doesn't tell; only the tab that
        // is selected afterwards does.
        const bool isShown = SendMessageW(tabs, TCM_GETCURSEL, 0, 0) == static_cast<LRESULT>(index);
        return isShown ? currentPage(sheet) : nullptr;
    }
    return nullptr;
}

HWND showOptions(HWND sheet) {
    // Runs until the sheet has no page at an index. The page is known by its handle and not by its
    // title, so the language of the sheet doesn't matter.
    for (WPARAM index = 0;; ++index) {
        const auto page = reinterpret_cast<HPROPSHEETPAGE>(SendMessageW(sheet, PSM_INDEXTOPAGE, index, 0));
        if (!page) return nullptr;
        if (!sheets::OptionPage::isOne(page)) continue;
        SendMessageW(sheet, PSM_SETCURSEL, index, 0);
        return currentPage(sheet);
    }
}

std::u16string optionLine(HWND page, std::u16string_view start) {
    return findIn(page, start).line;
}

bool hasConflictSign(HWND page, std::u16string_view start) {
    return findIn(page, start).signedAsConflict;
}

bool selectOption(HWND page, std::u16string_view start) {
    const Entry entry = findIn(page, start);
    if (!entry.item) return false;
    SendMessageW(GetDlgItem(page, kTree), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(entry.item));
    // Lets waiting messages be handled before the caller turns to the controls for the value.
    pump();
    return true;
}

bool chooseOption(HWND page, std::u16string_view feature, std::u16string_view option) {
    return selectOption(page, feature) && chooseEntry(page, kValue, option);
}

bool pressOptionButton(HWND page, std::u16string_view feature) {
    // The second button is tried only when the first can't be clicked.
    return selectOption(page, feature) && (click(page, kButton) || click(page, kPushButton));
}

bool undoOptions(HWND page) {
    return click(page, kUndo);
}

bool fitPrinter(std::u16string printer, std::u16string_view feature, std::u16string_view option) {
    PRINTER_DEFAULTSW rights{.DesiredAccess = PRINTER_ALL_ACCESS};
    HANDLE opened = nullptr;
    if (!OpenPrinterW(printer.data(), &opened, &rights)) return false;
    bool isChosen = false;
    whenDialogOpens(printer + u" Properties", [&](HWND sheet) {
        // Chooses on whichever page the sheet opens with; unlike Preferences::show(), it doesn't
        // turn to the options.
        isChosen = chooseOption(currentPage(sheet), feature, option);
        // Pressed even when the choice failed, since PrinterProperties() would otherwise go on
        // waiting; isChosen still makes the answer false.
        click(sheet, IDOK);
    });
    const bool isConfirmed = PrinterProperties(GetDesktopWindow(), opened);
    ClosePrinter(opened);
    return isChosen && isConfirmed;
}

}  // namespace platform::testing
