// The printing preferences as a test of a page uses them: opened on the page, changed, confirmed, printed.
#pragma once

#include <gmock/gmock.h>
#include <prsht.h>

#include <fstream>

#include "devmode_view.h"
#include "drivercore/job_settings.h"
#include "kernel/clock.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "kernel/threads.h"
#include "owned.h"
#include "sheets/page.h"
#include "spooler/print_files.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/rendering.h"
#include "testing/windows.h"

namespace page_tests {

// The sample printers.
inline constexpr WCHAR kOffice[] = u"Quorvane Officeline C640";
inline constexpr WCHAR kOfficePostScript[] = u"Quorvane Officeline C640 PS";
inline constexpr WCHAR kInk[] = u"Quorvane Inkline J350";
inline constexpr WCHAR kPhoto[] = u"Quorvane Lumina P220";
inline constexpr WCHAR kWide[] = u"Quorvane Breadth 1100";
inline constexpr WCHAR kWidePostScript[] = u"Quorvane Breadth 1100 PS";

/// On a machine with the sample printers.
class PageTest : public testing::Test {
protected:
    void SetUp() override { platform::testing::useInstalledMachine(); }
    void TearDown() override { platform::useMachineFolder({}); }
};

class PageSheet : public platform::testing::Preferences {
public:
    using Preferences::Preferences;

    /// Opens the sheet on the page of that title, acts on it and confirms all. With PICTURES=FOLDER in the
    /// environment, its last state is kept there.
    void use(std::u16string_view title, const std::function<void(HWND page)>& act) {
        const auto actOnPage = [&](HWND sheet, HWND) {
            const HWND page = platform::testing::showPage(sheet, title);
            EXPECT_TRUE(page) << "no page " << platform::toUtf8(title);
            if (page) act(page);
            platform::testing::keepPicture(sheet,
                                           testing::UnitTest::GetInstance()->current_test_info()->name());
            EXPECT_TRUE(platform::testing::click(sheet, IDOK));
        };
        EXPECT_EQ(show(actOnPage), IDOK);
    }

    // --- as they were confirmed
    const PrivateDevmode& settings() const { return *settingsBlockOf(devmode.get()); }
    /// The keyword of the feature's chosen option; empty when there is no such feature.
    std::string option(const std::string& feature) const {
        return platform::drivercore::jobSettings(name, devmode.get())->options[feature];
    }
    /// Prints that many pages, numbered.
    platform::PrintLog print(int pages) const {
        const auto text = platform::machineFolder() / "pages.txt";
        std::ofstream file(text);
        for (int page = 1; page <= pages; ++page) file << (page > 1 ? "\f" : "") << "Page " << page;
        file.close();
        const auto* const bytes = reinterpret_cast<const BYTE*>(devmode.get());
        DWORD job = 0;
        platform::keepPrintLogs();
        platform::spooler::printFiles(
            {.printer = name,
             .files = {text},
             .devmode = {bytes, bytes + devmode->dmSize + devmode->dmDriverExtra},
             .output = platform::machineFolder() / "pages.pdf",
             .progress = [&](const auto& progress) { return job = progress.job, true; }});
        // Dialogs may stay open longer than the job takes. A library that stays loaded in case somebody comes
        // back needn't be waited for.
        platform::useClock(platform::ClockMode::Instant);
        platform::waitForThreads();
        platform::useClock(platform::ClockMode::Real);
        return platform::printLog(job);
    }
};

// --- what an administrator does meanwhile

inline void startEverybodyWith(DEVMODEW* settings, const WCHAR* printer) {
    PRINTER_INFO_8W everybodys{settings};
    EXPECT_TRUE(
        SetPrinterW(Printer(printer, PRINTER_ALL_ACCESS).get(), 8, reinterpret_cast<BYTE*>(&everybodys), 0));
}
/// The next sheet makes the printer's own shortcuts anew, from the settings that everybody starts with.
inline void renewDriver(const WCHAR* printer) {
    DeletePrinterDataW(Printer(printer, PRINTER_ALL_ACCESS).get(), const_cast<WCHAR*>(u"PresetRegUpdated"));
}

// --- what a page shows

/// The chosen entry of a list.
inline std::string shown(HWND page, int list) {
    const HWND box = GetDlgItem(page, list);
    WCHAR text[256] = {};
    const auto entry = static_cast<WPARAM>(SendMessageW(box, CB_GETCURSEL, 0, 0));
    SendMessageW(box, CB_GETLBTEXT, entry, reinterpret_cast<LPARAM>(text));
    return platform::toUtf8(text);
}
/// All entries of a list that drops down.
inline std::vector<std::string> entriesOf(HWND page, int list) {
    std::vector<std::string> texts;
    WCHAR text[256] = {};
    for (WPARAM i = 0; SendDlgItemMessageW(page, list, CB_GETLBTEXT, i, reinterpret_cast<LPARAM>(text)) >= 0;
         ++i)
        texts.push_back(platform::toUtf8(text));
    return texts;
}
inline bool isChecked(HWND page, int button) {
    return SendMessageW(GetDlgItem(page, button), BM_GETCHECK, 0, 0) == BST_CHECKED;
}
inline bool isShown(HWND page, int control) {
    return IsWindowVisible(GetDlgItem(page, control)) != FALSE;
}
inline bool isEnabled(HWND page, int control) {
    return IsWindowEnabled(GetDlgItem(page, control)) != FALSE;
}
inline bool canApply(HWND page) {
    return isEnabled(GetParent(page), platform::testing::kApplyButton);
}

/// Types over what a field holds.
inline void typeInto(HWND dialog, int field, std::u16string_view text) {
    SetFocus(GetDlgItem(dialog, field));
    platform::testing::press('A', {.control = true});
    text.empty() ? platform::testing::press(VK_DELETE) : platform::testing::type(text);
}

// --- a setting wherever it stands, by the driver's names for it and its options: on a page or in the tree

/// What the sheet's own pages know; null for another page.
inline const Page* pageObject(HWND page) {
    const auto module = reinterpret_cast<LONG_PTR>(GetModuleHandleW(u"brenzat.dll"));
    if (!module || GetWindowLongPtrW(page, GWLP_HINSTANCE) != module) return nullptr;
    return static_cast<const Page*>(reinterpret_cast<const Dialog*>(GetWindowLongPtrW(page, GWLP_USERDATA)));
}
inline CZVUiContext& contextOf(const Page& page) {
    return *static_cast<CZVUiContext*>(page.common.parameters->pOEMUserData);
}

/// Papers and types that weren't used lately stand in a tree behind the list. By how the name begins.
inline bool chooseFromTree(HWND page, int list, std::u16string_view name) {
    const HWND box = GetDlgItem(page, list);
    for (LRESULT more = SendMessageW(box, CB_GETCOUNT, 0, 0) - 1; more >= 0; --more) {
        if (SendMessageW(box, CB_GETITEMDATA, static_cast<WPARAM>(more), 0) != kMorePapersEntry) continue;
        WCHAR text[64] = {};
        SendMessageW(box, CB_GETLBTEXT, static_cast<WPARAM>(more), reinterpret_cast<LPARAM>(text));
        platform::testing::whenDialogOpens(
            [](HWND window) {
                HWND child = GetWindow(window, GW_CHILD);
                while (child && !SendMessageW(child, TVM_GETCOUNT, 0, 0))
                    child = GetWindow(child, GW_HWNDNEXT);
                return child != nullptr;
            },
            [name](HWND) {
                platform::testing::type(name);
                platform::testing::press(VK_RETURN);
            });
        return platform::testing::chooseEntry(page, list, text) &&
               shown(page, list).starts_with(platform::toUtf8(name));
    }
    return false;
}

/// False when the page has no control for it that can be used now.
inline bool chooseOnPage(HWND window, std::u16string_view feature, std::u16string_view option) {
    const Page* const page = pageObject(window);
    if (!page) return false;
    const CZVUiContext& sheet = contextOf(*page);
    for (const SettingRow& row : page->allRows()) {
        const OPTITEM* const item = itemOf(sheet, row);
        if (!item || IS_INTRESOURCE(item->pName) || feature != item->pName || !isEnabled(window, row.control))
            continue;
        if (row.kind == RowKind::List || row.kind == RowKind::OpenList)
            return platform::testing::chooseEntry(window, row.control, option) ||
                   chooseFromTree(window, row.control, option);
        const auto wanted = optionNamed(*item, option);
        if (row.kind == RowKind::Slider && wanted) {
            SetFocus(GetDlgItem(window, row.control));
            for (LONG left = item->Sel - *wanted; left != 0; left += left > 0 ? -1 : 1)
                platform::testing::press(left > 0 ? VK_LEFT : VK_RIGHT);
            return item->Sel == *wanted;
        }
        if (row.kind != RowKind::Check && row.kind != RowKind::Radio) continue;
        const auto keyword = keywordOf(*item);
        const auto own = row.option && keyword ? sheet.options().indexOfKeyword(row.option, *keyword)
                                               : std::optional(row.value);
        if (row.kind == RowKind::Radio && wanted != own) continue;
        // Some boxes show more than this option: then there may be nothing to click, and nothing chosen.
        return isChecked(window, row.control) == (wanted == own)
                   ? item->Sel == wanted
                   : platform::testing::click(window, row.control);
    }
    return false;
}

/// Looks on the page in front, in the tree, then on all other pages, and comes back.
inline bool choose(HWND page, std::u16string_view feature, std::u16string_view option) {
    const HWND sheet = GetParent(page);
    const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
    const auto front = static_cast<WPARAM>(SendMessageW(tabs, TCM_GETCURSEL, 0, 0));
    bool isChosen = chooseOnPage(page, feature, option);
    if (isChosen) return true;
    const HWND tree = platform::testing::showOptions(sheet);
    if (!platform::testing::optionLine(tree, feature).empty())
        isChosen = platform::testing::chooseOption(tree, feature, option);
    for (WPARAM other = 0; !isChosen && SendMessageW(sheet, PSM_INDEXTOPAGE, other, 0); ++other) {
        SendMessageW(sheet, PSM_SETCURSEL, other, 0);
        isChosen = chooseOnPage(platform::testing::currentPage(sheet), feature, option);
    }
    SendMessageW(sheet, PSM_SETCURSEL, front, 0);
    return isChosen;
}

/// The name of the chosen option; nothing when the driver has no such feature.
inline std::string chosen(HWND page, std::u16string_view feature) {
    const CZVUiContext& sheet = contextOf(*pageObject(page));
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i) {
        const OPTITEM& item = sheet.core->pDrvOptItems[i];
        const OPTPARAM* const option = optionAt(item, item.Sel);
        if (!IS_INTRESOURCE(item.pName) && feature == item.pName && option && nameOf(*option))
            return platform::toUtf8(nameOf(*option));
    }
    return {};
}

}  // namespace page_tests
