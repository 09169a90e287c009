/*
 * Runs the list of alerts on a page. The call to open comes first: it puts the list in the place
 * of the page's control and registers it with the sheet's alerts, after which fill has them asked.
 * The two handlers pass on the button, answers that arrive and clicks on lines. Without described
 * alerts, or when the list can't be created, the control and the button are hidden and disabled.
 */
#include "sheets/alert_area.h"

#include "child_area.h"
#include "device/outside_programs.h"
#include "own_module.h"
#include "resources/page_controls.h"

namespace {
constexpr int kWarningIcon = 32515, kErrorIcon = 32513;  // the system's
}  // namespace

AlertArea::~AlertArea() {
    // The alerts outlive this area and were given the list in open, so it is taken out before it
    // goes.
    if (alerts) alerts->remove(list);
}

void AlertArea::open(HWND created) {
    page = created;
    const HWND place = GetDlgItem(page, IDC_STATIC_ALERTWND),
               button = GetDlgItem(page, IDC_BUTTON_REFRESHALERTS);
    if (!place || !button) return;
    const bool isOn = alerts && alerts->areDescribed();
    const RECT area = childArea(page, place).value_or(RECT{});
    if (isOn && list.create(page, ownModule(), nullptr, kWarningIcon, kErrorIcon, area)) {
        DestroyWindow(place);
        // It takes over the number as well, by which the page leaves it where it is.
        SetWindowLongPtrW(GetWindow(button, GW_HWNDNEXT), GWLP_ID, IDC_STATIC_ALERTWND);
        alerts->add(list);
        SendMessageW(button, BM_SETIMAGE, IMAGE_ICON, reinterpret_cast<LPARAM>(alerts->icon()));
        ShowWindow(button, SW_SHOW);
        return;
    }
    for (const HWND control : {place, button}) {
        EnableWindow(control, FALSE);
        ShowWindow(control, SW_HIDE);
    }
}

void AlertArea::fill() {
    // Nothing is asked when open couldn't create the list.
    if (alerts && list.exists()) alerts->refreshOnce(page);
}

bool AlertArea::onCommand(int control) {
    if (control != IDC_BUTTON_REFRESHALERTS || !alerts) return false;
    alerts->refresh(page);
    return true;
}

bool AlertArea::onMessage(UINT message, WPARAM wParam) {
    if (message == kAlertsAnswered && alerts) {
        alerts->showAnswers();
        return true;
    }
    if (message != kAlertClicked) return false;
    // Anybody can send the message, so the list itself says what the line starts.
    const std::u16string command = list.commandOf(wParam);
    if (!command.empty()) BLaunchProcess(command);
    return true;
}
