/*
 * Offers a preview box and a button for the printer's services. The box's text comes from the
 * caller, so the rows are built for each group. On opening, a preview that isn't offered is
 * switched off, so that an earlier choice doesn't stay selected.
 */
#include "groups/preview_group.h"

#include "device/outside_programs.h"
#include "printer/printer_facts.h"
#include "resources/group_controls.h"
#include "rules/earlier_choices.h"
#include "rules/feature_questions.h"
#include "settings/maker_records.h"

namespace {
/// A page of the sheet has them where the support tools are installed.
bool areServicesOffered(const CZVUiContext& sheet) {
    if (!sheet.core) return false;
    if (BIsPlotvanePrinter(sheet)) return exists(sheet.options(), Feature::PrinterServices);
    const HANDLE printer = sheet.core->hPrinter;
    // With Feature::Tarnwick present and the printer set up, the button stays away even where a
    // toolbox path is found.
    return !(exists(sheet.options(), Feature::Tarnwick) && isSetUp(printer)) && toolboxPath(printer);
}
}  // namespace

PreviewGroup::PreviewGroup(SettingsDialog& owner, RowText text)
    : SettingsGroup(owner),
      table{{.control = IDC_CHK_SHOW_PREVIEW_FIN,
             .text = text,
             .kind = RowKind::Check,
             .feature = Feature::PrintPreview,
             .applies = isPreviewOffered},
            {.control = IDC_BTN_PRINTER_SERVICES,
             .text = 5158,
             .kind = RowKind::Button,
             .isShown = areServicesOffered,
             .help = 15580}} {}

void PreviewGroup::onOpen() {
    doWithinLocks(sheet, [](CZVUiContext& context) {
        if (!isPreviewOffered(context)) context.options().select(Feature::PrintPreview, 0);
    });
}

void PreviewGroup::onButton(int id) {
    if (id == IDC_BTN_PRINTER_SERVICES) BLaunchToolbox(sheet);
}
