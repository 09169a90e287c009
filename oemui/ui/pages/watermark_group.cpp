/*
 * Offers the choice of a watermark, its limit to the first page and a button to edit the
 * watermarks, described as a table of rows. They all work on the pool in sheet.watermarks and on
 * the sheet's working settings. When the group is activated, the pool is read again before an
 * unknown choice is dropped, since the choice has to be checked against the fresh entries. The
 * list is then filled from the same pool, and save() stores it.
 */
#include "pages/watermark_group.h"

#include "dialogs/watermark_dialog.h"
#include "printer/printer_queries.h"
#include "resources/effects_page.h"
#include "rules/feature_questions.h"
#include "rules/watermark_pool.h"
#include "settings/app_info.h"
#include "text.h"

namespace {
using Sheet = const CZVUiContext&;

/// The watermarks of another computer's printer are only changed where it is looked after.
bool canEdit(Sheet sheet) {
    return BIsWatermarkAvailable(sheet) &&
           (isLocalPrinter(sheet.core->hPrinter) || isCalledBy(kPrintersFolder));
}

// The list and the edit button share one lock name, while the check box has its own and is enabled
// as long as watermarkOn isn't 0.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_WATER_MARK, .text = 809, .kind = RowKind::Group},
    {.control = IDC_CBO_WATERMARKS,
     .read = [](Sheet sheet) { return std::optional(static_cast<int>(chosenWatermark(sheet))); },
     .choose = [](CZVUiContext& sheet,
                  int place) { chooseWatermark(sheet, static_cast<std::size_t>(place)); },
     .isShown = BIsWatermarkAvailable,
     .lock = u"Watermarks",
     .help = 14089},
    {.control = IDC_CHK_FIRST_PAGE_WM,
     .text = 810,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::firstPageOnly,
     .isShown = BIsWatermarkAvailable,
     .isEnabled = [](Sheet sheet) { return sheet.workingSettings.watermarkOn != 0; },
     .lock = u"WMFirstPageOnly",
     .help = 14024},
    {.control = IDC_BTN_EDIT_WM,
     .text = 811,
     .kind = RowKind::Button,
     .isShown = canEdit,
     .lock = u"Watermarks",
     .hasChanged = [](Sheet sheet) { return sheet.watermarks->hasChanged(); },
     .help = 14091},
};
}  // namespace

std::span<const SettingRow> WatermarkGroup::rows() const {
    return kRows;
}

void WatermarkGroup::onActivate() {
    sheet.watermarks->readAgain();
    dropUnknownWatermark(sheet);
}

void WatermarkGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_WATERMARKS) return;
    // The value is the length of the list before the entry goes in, so an empty list numbers them
    // 0, 1, 2 in the pool's order.
    for (const WatermarkPool::Entry& entry : sheet.watermarks->entries())
        entries.push_back({std::u16string(textIn(entry.watermark.name)), static_cast<int>(entries.size())});
}

void WatermarkGroup::onButton(int id) {
    if (id == IDC_BTN_EDIT_WM) WatermarkDialog(sheet).open(window());
}

bool WatermarkGroup::save() const {
    constexpr int kNotSaved = 9425, kWarning = 876;
    // The message appears only after storing failed. OK then gives true although nothing was
    // stored; Cancel gives false, and so does a message box that can't be shown, because it
    // returns 0.
    return sheet.watermarks->save() ||
           MessageBoxW(window(), sheet.text(kNotSaved).c_str(), sheet.text(kWarning).c_str(),
                       MB_OKCANCEL | MB_ICONWARNING) == IDOK;
}
