// What is wrong with the printer of an open sheet, on every page that lists it. The printer is asked once for
// all pages, and then when somebody wants to know. Nobody waits for it: the lists are filled when it answers.
#pragma once

#include <memory>
#include <vector>

#include "device/alert_window.h"
#include "device/alerts.h"

struct CZVUiContext;

/// What the line says; empty when a text lacks. The last of several texts is a pattern for the others.
std::u16string lineOf(const AlertResult& result, const CZVUiContext& sheet);

/// Tells the page that asked to call `showAnswers`.
inline constexpr UINT kAlertsAnswered = 0x7401;

class SheetAlerts {
public:
    explicit SheetAlerts(CZVUiContext& sheet) : sheet(sheet) {}

    /// Reads the description that the driver may have of its alerts.
    void load();
    bool areDescribed() const { return isOn; }

    /// A page's list, until the page takes it back.
    void add(AlertWindowHost& list);
    void remove(AlertWindowHost& list);

    /// A page with a list has opened. After a few pages the lists stay as they are.
    void refreshOnce(HWND page);
    /// Asks the printer anew.
    void refresh(HWND page);
    void showAnswers();

    /// On the button that asks anew; null when the library of pictures lacks it.
    HICON icon() const;

private:
    AlertQuery question() const;
    void ask(HWND page);
    void show() const;

    CZVUiContext& sheet;
    DeviceAlertSet description;
    std::vector<AlertResult> results;
    std::vector<AlertWindowHost*> lists;
    bool isOn = false;
    int openedPages = 0;

    struct Conversation;
    std::shared_ptr<Conversation> conversation;  // while the printer is being asked
};
