// Property sheets as our own code opens them.
#pragma once

#include <prsht.h>

#include <functional>
#include <vector>

namespace platform::sheets {

/// What is done around the pages. Of an apply they only do their own parts.
struct SheetSteps {
    /// The active page lets go and no page has applied yet. False: everything stays as it is.
    std::function<bool(HWND sheet)> begin;
    /// No page refused. Without a change the user only closed the sheet. False: it can't be kept, so the
    /// sheet stays open.
    std::function<bool(HWND sheet, bool hasChanged)> end;
    /// Another page is about to come to the front.
    std::function<void()> turn;
};

/// PropertySheetW, with something done around its pages.
INT_PTR showPropertySheet(const PROPSHEETHEADERW& header, const std::vector<SheetSteps>& steps);

/// Takes part in a common property sheet: `sheet` is the handle that its callback was given.
void joinSheet(HANDLE sheet, SheetSteps steps);

}  // namespace platform::sheets
