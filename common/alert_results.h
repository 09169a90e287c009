// What a printer complains about, on its way from the device's answers to the lines that a page shows.
#pragma once

#include <windows.h>
#include <string>
#include <vector>

enum class AlertSeverity {
    Error = 1,
    Warning = 2,
    ErrorWithLink = 3,
    WarningWithLink = 4,
    None = 5,  // shown like a warning
};

/// One line. The last of several texts is a pattern for the others.
struct AlertResult {
    AlertSeverity severity = AlertSeverity::None;
    std::u16string commandLine;  // what a click on the line starts; empty for none
    std::vector<int> texts;      // numbers of user-interface texts
};

/// What the alerts depend on, and the alerts. The sheet fills in everything but the results; texts that it
/// doesn't know stay empty.
struct AlertQuery {
    std::u16string printerName;
    int portClass = 0;      // a PortClass
    std::u16string medium;  // the paper type as the device numbers it, else its identifier in the paper list
    POINT paper{};          // width and length, in tenths of a millimetre
    std::u16string locale;  // "de-DE"
    std::vector<AlertResult> results;
};
