// Covers, inserted sheets and chapters: which exceptions the printer knows, and which of them go with the
// rest of the settings.
#pragma once

#include "page_exceptions_call.h"
#include "rules/ui_context.h"

struct PageException {
    std::u16string name;
    int code = 0;           // PageExceptionCode; 0 for one that nobody knows
    bool possible = false;  // with the layout that is chosen
    bool inUse = false;
};
/// In the order of the driver's options.
std::vector<PageException> pageExceptions(const CZVUiContext& sheet);

/// What the exceptions in use leave possible.
struct LayoutBesideExceptions {
    bool bothSides = true, booklet = true, severalPages = true;
};
LayoutBesideExceptions layoutBesideExceptions(const CZVUiContext& sheet);

/// Since the sheet was opened or applied.
bool havePageExceptionsChanged(const CZVUiContext& sheet);
/// Lets the driver's own library edit them. Whether the user changed anything: the working settings hold it.
bool editPageExceptions(CZVUiContext& sheet, const OEMUIPSPARAM* parameters, HWND page, int code);
