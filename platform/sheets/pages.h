// The pages of property sheets: what a page handle names.
#pragma once

#include <prsht.h>

#include <optional>
#include <string>

#include "kernel/handles.h"
#include "window/dialog_template.h"

namespace platform::sheets {

struct Page final : Object {
    PROPSHEETPAGEW record{};  // the page's own copy; WM_INITDIALOG hands it on
    std::optional<window::DialogTemplate> layout;
    std::u16string title;
    HWND window = nullptr;  // made when the page is first shown
    bool changed = false;
};

/// A page whose dialog is made by our own code.
HPROPSHEETPAGE createPage(window::DialogTemplate layout, std::u16string title, DLGPROC procedure,
                          LPARAM parameter);
/// A text or a resource's number, as records of the sheet have them.
std::u16string textOf(HINSTANCE module, LPCWSTR textOrNumber);

}  // namespace platform::sheets
