/*
 * Runs a modal dialog that shows one side of a job at a time and ends with the user's choice to
 * print or cancel. Buttons, page keys and the start of the dialog all go through turnTo, which
 * sets the side shown, reads its picture, and updates the position text and the turning buttons.
 * It then invalidates the sheet's control, and the WM_DRAWITEM that follows leads to paint. The
 * buttons are subclassed so that page keys work whichever of them has the keyboard.
 */
#include "preview_dialog.h"

#include <algorithm>
#include <cmath>

#include "child_area.h"
#include "controls.h"
#include "own_module.h"
#include "owned.h"
#include "string_table.h"
#include "text.h"

namespace {
constexpr ControlText kCaptions[] = {
    {IDC_PREVIOUS, IDS_PREVIOUS}, {IDC_NEXT, IDS_NEXT}, {IDOK, IDS_PRINT}, {IDCANCEL, IDS_CANCEL}};
constexpr int kButtons[] = {IDC_PREVIOUS, IDC_NEXT, IDOK, IDCANCEL};

std::u16string text(int number) {
    // A text that isn't found stays empty, and one longer than 99 units is cut.
    WCHAR buffer[100] = {};
    LoadStringW(ownModule(), static_cast<UINT>(number), buffer, static_cast<int>(std::size(buffer)));
    return buffer;
}

void fill(HDC context, const RECT& area, COLORREF colour) {
    const Owned<HBRUSH, DeleteObject> brush(CreateSolidBrush(colour));
    FillRect(context, &area, brush.get());
}

/// In the middle of the area, as large as fits but never larger than the picture itself.
RECT placeOf(SIZE picture, const RECT& area) {
    constexpr int kMargin = 16;
    const double roomX = area.right - area.left - 2 * kMargin;
    const double roomY = area.bottom - area.top - 2 * kMargin;
    // An area of 832 by 632 leaves 800 by 600 inside the margins. A picture of 1600 by 1000 is
    // then scaled by 0.5, the smaller of 0.5 and 0.6, and its 800 by 500 begin at 16, 66.
    const double scale = std::min({1.0, roomX / picture.cx, roomY / picture.cy});
    const int width = std::max(1, static_cast<int>(picture.cx * scale));
    const int height = std::max(1, static_cast<int>(picture.cy * scale));
    const LONG left = (area.left + area.right - width) / 2;
    const LONG top = (area.top + area.bottom - height) / 2;
    return {left, top, left + width, top + height};
}

/// Whichever way the pages lie on it.
bool isSamePaper(const PreviewPageEntry& one, const PreviewPageEntry& other) {
    const auto isNear = [](float length, float second) {
        // Up to one per cent of the first length may differ: 210 and 212 are near, 210 and 213
        // aren't.
        return std::abs(length - second) <= length / 100;  // each way is rounded to dots of its own
    };
    // Shorter sides are compared with shorter ones and longer with longer, so 210 by 297 is the
    // same paper as 297 by 210.
    return isNear(std::min(one.sheetWidth, one.sheetHeight), std::min(other.sheetWidth, other.sheetHeight)) &&
           isNear(std::max(one.sheetWidth, one.sheetHeight), std::max(other.sheetWidth, other.sheetHeight));
}
}  // namespace

bool PreviewDialog::run() {
    resetUiLanguage();
    return showModal(ownModule(), GetForegroundWindow(), IDD_PREVIEW, IDD_PREVIEW_RTL) == IDOK;
}

std::span<const ControlText> PreviewDialog::captions() const {
    return kCaptions;
}
void PreviewDialog::setText(HWND control, int number) const {
    SetWindowTextW(control, text(number).c_str());
}

BOOL PreviewDialog::onInit() {
    const std::u16string document(textIn(job.document));
    SetWindowTextW(window, (text(IDS_PREVIEW) + (document.empty() ? u"" : u" - ") + document).c_str());
    fitToScreen();
    listenToPageKeys();
    // Takes effect because shown is still 0, which is no side.
    turnTo(1);
    SetFocus(GetDlgItem(window, IDOK));
    // FALSE tells the dialog manager that the focus is already set; otherwise it would choose a
    // control itself.
    return FALSE;
}

/// The sheet gets all the room that a screen can spare; the buttons keep their sizes.
void PreviewDialog::fitToScreen() const {
    RECT screen, frame;
    // If either size is unknown, the dialog stays as its template made it.
    if (!SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0) || !GetWindowRect(window, &frame)) return;
    const int width = frame.right - frame.left;
    const int height = frame.bottom - frame.top;
    const int roomX = screen.right - screen.left;
    const int roomY = screen.bottom - screen.top;
    const int newHeight = std::max(height, roomY * 9 / 10);
    // A work area of 1920 by 1040 gives a height of 936 and a width of 842, if the template is
    // smaller than that. The dialog never gets smaller than its template, even on a small screen.
    const int newWidth = std::max(width, std::min(roomX * 9 / 10, newHeight * 9 / 10));
    const int moreX = newWidth - width;
    const int moreY = newHeight - height;
    SetWindowPos(window, nullptr, screen.left + (roomX - newWidth) / 2, screen.top + (roomY - newHeight) / 2,
                 newWidth, newHeight, SWP_NOZORDER | SWP_NOACTIVATE);
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        const auto place = childArea(window, child);
        if (!place) continue;
        const int id = GetDlgCtrlID(child);
        const bool sheet = id == IDC_SHEET;
        const bool atEnd = id == IDOK || id == IDCANCEL, atStart = id == IDC_PREVIOUS || id == IDC_NEXT;
        // In languages read from right to left, the turning buttons are the ones that follow the
        // right edge.
        const bool atRight = isRightToLeft(uiLanguage()) ? atStart : atEnd;
        // The sheet grows both ways. Everything else moves down by the added height, and the
        // position text also grows in width.
        setWindowBounds(child, place->left + (atRight ? moreX : 0), place->top + (sheet ? 0 : moreY),
                        place->right - place->left + (sheet || id == IDC_POSITION ? moreX : 0),
                        place->bottom - place->top + (sheet ? moreY : 0));
    }
}

// --- turning the pages

/// One of the buttons always has the keyboard.
void PreviewDialog::listenToPageKeys() {
    // A single field keeps the former procedure for all four buttons, so they must share the same
    // one.
    for (const int button : kButtons)
        usualButton = reinterpret_cast<WNDPROC>(SetWindowLongPtrW(
            GetDlgItem(window, button), GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(buttonWithPageKeys)));
}

LRESULT CALLBACK PreviewDialog::buttonWithPageKeys(HWND button, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const dialog = static_cast<PreviewDialog*>(objectOf(GetParent(button)));
    if (!dialog) return DefWindowProcW(button, message, wParam, lParam);
    // A key that turns pages stops here and doesn't reach the button.
    if (message == WM_KEYDOWN && dialog->onKey(wParam)) return 0;
    // The button's own flags must be kept, as the dialog manager tells the default button by them.
    const LRESULT usual = CallWindowProcW(dialog->usualButton, button, message, wParam, lParam);
    // Else arrows would lead from "Print" to "Cancel".
    return message == WM_GETDLGCODE ? usual | DLGC_WANTARROWS : usual;
}

bool PreviewDialog::onKey(WPARAM key) {
    // Left and right follow the reading direction: where it runs from right to left, the left
    // arrow leads to the next side.
    const int toTheRight = isRightToLeft(uiLanguage()) ? -1 : 1;
    switch (key) {
        case VK_LEFT:
            turnTo(shown - toTheRight);
            return true;
        case VK_RIGHT:
            turnTo(shown + toTheRight);
            return true;
        case VK_UP:
        case VK_PRIOR:
            turnTo(shown - 1);
            return true;
        case VK_DOWN:
        case VK_NEXT:
            turnTo(shown + 1);
            return true;
        case VK_HOME:
            turnTo(1);
            return true;
        case VK_END:
            turnTo(job.sheetCount);
            return true;
        default:
            return false;
    }
}

void PreviewDialog::turnTo(int side) {
    // A job without sheets still gets the range 1 to 1, since clamp needs a lower end that isn't
    // above the upper one.
    side = std::clamp(side, 1, std::max(1, job.sheetCount));
    // Pressing on at either end changes nothing, so the picture isn't read again.
    if (side == shown) return;
    shown = side;
    // When the last sheet comes first, the pictures are counted from the other end: of 5 sides,
    // side 1 is read from picture 5.
    picture = SheetPicture::read(job.job, job.lastSheetFirst ? job.sheetCount + 1 - side : side);
    // isReadAcross uses the picture's size, so it may be asked only when there is a picture.
    if (picture && isReadAcross()) picture->turn();
    SetDlgItemTextW(window, IDC_POSITION, position().c_str());
    enableTurning(IDC_NEXT, shown < job.sheetCount, IDC_PREVIOUS);
    enableTurning(IDC_PREVIOUS, shown > 1, IDC_NEXT);
    // The background needn't be erased, because paint fills the whole area; erasing it would only
    // flicker.
    InvalidateRect(GetDlgItem(window, IDC_SHEET), nullptr, FALSE);
}

/// Some layouts lie across their sheet. The job describes those as they are read, not as they are printed.
bool PreviewDialog::isReadAcross() const {
    // The second condition holds for a job without sheets, where side 1 is shown but has no entry.
    if (!job.entries || shown > job.sheetCount) return false;
    const PreviewPageEntry& sheet = job.entries[shown - 1];
    const auto [width, height] = picture->size();
    // An entry of 3000 by 2000 with a picture of 2000 by 3000 has to be turned. A square picture
    // has no direction and stays.
    return width != height && (sheet.bitmapWidth > sheet.bitmapHeight) != (width > height);
}

/// At an end, the keyboard goes to the button that leads back: who presses once too often must not print.
void PreviewDialog::enableTurning(int button, bool enabled, int back) const {
    const HWND control = GetDlgItem(window, button), other = GetDlgItem(window, back);
    if (!enabled && GetFocus() == control) {
        // The other button may still be disabled from the opposite end, and a disabled window
        // can't take the keyboard.
        EnableWindow(other, TRUE);
        // Unlike SetFocus, this message also moves the mark of the default button. It has to come
        // before the button is disabled, or the focus would stay on a control that takes no keys.
        SendMessageW(window, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(other), TRUE);
    }
    EnableWindow(control, enabled);
}

PreviewDialog::SheetSide PreviewDialog::sheetSide(int side) const {
    // Walks from the first side, as each place depends on the one before. With three sides on A4
    // and a fourth on A3, side 2 is the back of sheet 1, side 3 the front of sheet 2, and side 4
    // begins sheet 3. Without entries, fronts and backs simply alternate.
    SheetSide place{1, false};
    for (int i = 1; i < side; ++i) {
        place.isBack = !place.isBack && (!job.entries || isSamePaper(job.entries[i - 1], job.entries[i]));
        if (!place.isBack) ++place.sheet;
    }
    return place;
}

std::u16string PreviewDialog::position() const {
    if (job.duplex != DMDUP_HORIZONTAL && job.duplex != DMDUP_VERTICAL)
        return formatText(text(IDS_SHEET), {shown, std::max(1, job.sheetCount)});
    const auto [sheet, isBack] = sheetSide(shown);
    // The sheet on which the last side lies is also the number of sheets.
    return formatText(text(isBack ? IDS_BACK : IDS_FRONT), {sheet, sheetSide(job.sheetCount).sheet});
}

// --- the dialog

INT_PTR PreviewDialog::onMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_DRAWITEM) {
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        paint(item.hDC, item.rcItem);
        return TRUE;
    }
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return FALSE;
    onButton(LOWORD(wParam));
    return TRUE;
}

void PreviewDialog::onButton(int button) {
    if (button == IDC_PREVIOUS) turnTo(shown - 1);
    if (button == IDC_NEXT) turnTo(shown + 1);
    // The button's number becomes the result of the dialog, which run compares with IDOK.
    if (button == IDOK || button == IDCANCEL) EndDialog(window, button);
}

void PreviewDialog::paint(HDC context, const RECT& area) const {
    constexpr COLORREF kTable = RGB(0x8C, 0x92, 0x9A), kShadow = RGB(0x6A, 0x70, 0x78);
    fill(context, area, kTable);
    if (!picture) {
        RECT room = area;
        SetBkMode(context, TRANSPARENT);
        SetTextColor(context, RGB(255, 255, 255));
        DrawTextW(context, text(IDS_NO_PICTURE).c_str(), -1, &room, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
        return;
    }
    const RECT sheet = placeOf(picture->size(), area);
    constexpr int kDepth = 3;
    // Drawn before the sheet, which covers all of it but a strip of 3 dots at the right and the
    // bottom.
    fill(context, {sheet.left + kDepth, sheet.top + kDepth, sheet.right + kDepth, sheet.bottom + kDepth},
         kShadow);
    picture->draw(context, sheet);
}
