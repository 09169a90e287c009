// Property sheets as our own code opens them.
#pragma once

#include <prsht.h>

#include <functional>
#include <vector>

namespace platform::sheets {

/// An apply as a whole: the pages only do their own parts of it.
struct ApplySteps {
    /// The active page lets go and no page has applied yet. False: everything stays as it is.
    std::function<bool(HWND sheet)> begin;
    /// No page refused. Without a change the user only closed the sheet. False: it can't be kept, so the
    /// sheet stays open.
    std::function<bool(HWND sheet, bool hasChanged)> end;
};

/// PropertySheetW, with something done around each apply.
INT_PTR showPropertySheet(const PROPSHEETHEADERW& header, const std::vector<ApplySteps>& steps);

/// Takes part in what a common property sheet applies: `sheet` is the handle that its callback was given.
void joinApply(HANDLE sheet, ApplySteps steps);

}  // namespace platform::sheets
