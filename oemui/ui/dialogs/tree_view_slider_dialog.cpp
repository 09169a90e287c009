/*
 * Shows one feature as a slider, with the names of its outermost options at the ends. The
 * constructor builds the rows around the feature it is given, so one class serves them all; the
 * title and the end labels come from the driver's option item.
 */
#include "dialogs/tree_view_slider_dialog.h"

#include <commctrl.h>

#include "resources/option_dialogs.h"

CZVTreeViewSliderDlg::CZVTreeViewSliderDlg(CZVUiContext& shared, Feature adjusted)
    : OptionDialog(shared),
      feature(adjusted),
      table{{{.control = IDC_GB_TREEVIEWSLIDER,
              .text = RowText::ofFeature(),
              .kind = RowKind::Group,
              .feature = adjusted},
             {.control = IDC_SLIDER_TREEVIEWSLIDER, .kind = RowKind::Slider, .feature = adjusted},
             {.control = IDC_STA_LESS, .kind = RowKind::Text, .feature = adjusted},
             {.control = IDC_STA_MORE, .kind = RowKind::Text, .feature = adjusted},
             kOkButton,
             kCancelButton}} {}

DialogTemplate CZVTreeViewSliderDlg::dialogTemplate() const {
    return {IDD_DLG_TREEVIEWSLIDER, IDD_DLG_TREEVIEWSLIDER_RTL};
}

void CZVTreeViewSliderDlg::onOpen() {
    // Replaces the base's onOpen(), since title() is 0 here.
    if (const OPTITEM* const item = sheet.options().find(feature)) SetWindowTextW(window, item->pName);
}

/// What the ends stand for.
void CZVTreeViewSliderDlg::onShow() {
    const OPTITEM* const item = sheet.options().find(feature);
    for (const auto& [text, end] :
         {std::pair{IDC_STA_LESS, TBM_GETRANGEMIN}, {IDC_STA_MORE, TBM_GETRANGEMAX}}) {
        // Positions of the slider are places of options: a range of 0 to 4 is labelled with the
        // names of options 0 and 4. The range must be set before this runs.
        const LRESULT place = SendMessageW(control(IDC_SLIDER_TREEVIEWSLIDER), end, 0, 0);
        const OPTPARAM* const option = item ? optionAt(*item, static_cast<LONG>(place)) : nullptr;
        // An end without an option keeps its label.
        if (option) SetWindowTextW(control(text), nameOf(*option));
    }
}
