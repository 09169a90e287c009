// The part of a page that lists what is wrong with the printer, with a button to ask it again.
#pragma once

#include "device/sheet_alerts.h"

class AlertArea {
public:
    /// Without alerts the area stays empty.
    explicit AlertArea(SheetAlerts* alerts) : alerts(alerts) {}
    ~AlertArea();
    AlertArea(const AlertArea&) = delete;
    AlertArea& operator=(const AlertArea&) = delete;

    /// Takes the place of the page's control for it and shows its button, or hides both.
    void open(HWND page);
    /// Once the page is ready.
    void fill();
    /// What the page gets; true when it was meant for the area.
    bool onCommand(int control);
    bool onMessage(UINT message, WPARAM wParam);

private:
    HWND page = nullptr;
    SheetAlerts* alerts;
    AlertWindowHost list;
};
