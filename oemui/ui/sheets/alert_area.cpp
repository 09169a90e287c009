#include "sheets/alert_area.h"

#include "child_area.h"
#include "device/outside_programs.h"
#include "own_module.h"
#include "text.h"

namespace {
constexpr int kPlace = 990, kRefresh = 1989;
constexpr int kWarningIcon = 32515, kErrorIcon = 32513;  // the system's
}  // namespace

AlertArea::~AlertArea() {
    if (alerts) alerts->remove(list);
}

void AlertArea::open(HWND page) {
    const HWND place = GetDlgItem(page, kPlace), button = GetDlgItem(page, kRefresh);
    if (!place || !button) return;
    const bool isOn = alerts && alerts->areDescribed();
    const RECT area = childArea(page, place).value_or(RECT{});
    if (isOn && list.create(page, ownModule(), nullptr, kWarningIcon, kErrorIcon, area)) {
        DestroyWindow(place);
        alerts->add(list);
        SendMessageW(button, BM_SETIMAGE, IMAGE_ICON, reinterpret_cast<LPARAM>(alerts->icon()));
        ShowWindow(button, SW_SHOW);
        alerts->refreshOnce();
        return;
    }
    for (const HWND control : {place, button}) {
        EnableWindow(control, FALSE);
        ShowWindow(control, SW_HIDE);
    }
}

bool AlertArea::onCommand(int control) {
    if (control != kRefresh || !alerts) return false;
    alerts->refresh();
    return true;
}

bool AlertArea::onMessage(UINT message, LPARAM lParam) {
    if (message != kAlertClicked) return false;
    BLaunchProcess(textAt(reinterpret_cast<const WCHAR*>(lParam)));
    return true;
}
