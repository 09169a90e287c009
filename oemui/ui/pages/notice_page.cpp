/*
 * Shows three texts and a link, and hands the link's address to the shell when it is pressed. The
 * link is a button row that the page draws itself: onOpen attaches the link to the control,
 * onButton opens the address and sets the visited flag, and onDraw passes that flag on with the
 * drawing.
 */
#include "pages/notice_page.h"

#include <shellapi.h>
#include <atomic>

#include "resources/notice_page.h"
#include "resources/page_controls.h"

namespace {
constexpr WCHAR kAddress[] = u"http://sarnoth.example/";
// Shared by all pages of this kind in the process, so a page opened later also draws the link as
// visited.
std::atomic<bool> isVisited = false;  // as long as the program runs

constexpr SettingRow kRows[] = {
    {.control = IDC_STA_PRINTERNAME, .text = 6220, .kind = RowKind::Text},
    {.control = IDC_STA_INTRO, .text = 5470, .kind = RowKind::Text},
    {.control = IDC_STA_GUIDE, .text = 5951, .kind = RowKind::Text},
    {.control = IDC_STA_URL, .text = {-1, kAddress}, .kind = RowKind::Button},
};
}  // namespace

DialogTemplate NoticePage::dialogTemplate() const {
    return {IDD_DLG_VORNAPAGE, IDD_DLG_VORNAPAGE_RTL};
}
MaskedPicture NoticePage::logo() const {
    return {105, 106, IDC_ZVLOGO_HOLDER};
}
std::span<const SettingRow> NoticePage::rows() const {
    return kRows;
}

void NoticePage::onOpen() {
    link.attach(control(IDC_STA_URL));
}

void NoticePage::onButton(int id) {
    if (id != IDC_STA_URL) return;
    ShellExecuteW(window, u"open", kAddress, nullptr, nullptr, SW_SHOWNORMAL);
    isVisited = true;
    // Without this the link would keep its old look until something else made it repaint.
    InvalidateRect(control(id), nullptr, FALSE);
}

bool NoticePage::onDraw(const DRAWITEMSTRUCT& item) {
    if (item.CtlID != IDC_STA_URL) return Page::onDraw(item);
    link.drawWebLink(item, isVisited);
    return true;
}
