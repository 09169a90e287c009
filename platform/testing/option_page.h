// The page of a sheet that shows all options as a tree, as a person reads and changes it. Entries are named
// by how their line begins, "Paper size" or "Paper size: A4".
#pragma once

#include <windows.h>

#include <functional>
#include <string>
#include <string_view>

#include "drivercore/devmode.h"

namespace platform::testing {

/// The printing preferences of one of the sample printers, on a machine where they are installed.
class Preferences {
public:
    explicit Preferences(std::u16string printerName);
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    /// Opens the sheet, turns to its page of options and acts on it. Answers IDOK or IDCANCEL, whichever
    /// closed it.
    LONG show(const std::function<void(HWND sheet, HWND page)>& act);

    const std::u16string name;
    HANDLE printer = nullptr;
    drivercore::DevmodeBlock devmode;  // the settings, as an application keeps them
};

/// The sheet's button, beside IDOK and IDCANCEL.
inline constexpr int kApplyButton = 0x3021;
/// The page that an open sheet shows.
HWND currentPage(HWND sheet);
/// Turns to the page of that title; null when there is none, or when the page in front won't let go.
HWND showPage(HWND sheet, std::u16string_view title);
/// Turns to the page of options, wherever it stands.
HWND showOptions(HWND sheet);

/// The whole line, "Paper size: A4"; empty when the tree doesn't show one.
std::u16string optionLine(HWND page, std::u16string_view start);
/// Whether the entry carries the sign of a conflict.
bool hasConflictSign(HWND page, std::u16string_view start);
/// Turns to the entry, so that the page shows its value.
bool selectOption(HWND page, std::u16string_view start);
bool chooseOption(HWND page, std::u16string_view feature, std::u16string_view option);
/// The button beside the entry's value, or in its place.
bool pressOptionButton(HWND page, std::u16string_view feature);
bool undoOptions(HWND page);

/// Opens the printer's own settings, chooses there and confirms. Whether that could be done.
bool fitPrinter(std::u16string printer, std::u16string_view feature, std::u16string_view option);

}  // namespace platform::testing
