/*
 * Describes a page by its two dialog templates, one of them for right-to-left layouts, and by a
 * table of rows. Four rows are plain group boxes; the fifth is a text field that reads and writes
 * workingSettings.accountId through the small functions above the table.
 */
#include "pages/wide_features_page.h"

#include "resources/wide_features_page.h"
#include "texts/typed_texts.h"

namespace {
std::u16string accountOf(const CZVUiContext& sheet) {
    return std::u16string(textIn(sheet.workingSettings.accountId));
}
void setAccount(CZVUiContext& sheet, const std::u16string& id) {
    copyText(sheet.workingSettings.accountId, id);
}
// The check works on a range of characters, so the single letter is handed over as one of length
// 1.
bool isInAccounts(WCHAR letter) {
    return isAlphaNumeric({&letter, 1});
}

// An account ID may be 31 characters long; isInAccounts decides about them one at a time.
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_PRINT_DOC_SUI, .text = 3038, .kind = RowKind::Group},
    {.control = IDC_GB_ROLLSAVINGOPT_SUI, .text = 5774, .kind = RowKind::Group},
    {.control = IDC_GB_PAPERSAVINGOPT_SUI, .text = 5154, .kind = RowKind::Group},
    {.control = IDC_GB_ACCOUNTING_SUI, .text = 5023, .kind = RowKind::Group},
    {.control = IDC_TXT_ACCOUNTID_SUI,
     .label = IDC_STA_ACCOUNTID_SUI,
     .text = 5025,
     .kind = RowKind::Words,
     .words = {.read = accountOf, .write = setAccount, .takes = isInAccounts, .longest = 31},
     .help = 15727},
};
}  // namespace

DialogTemplate WideFeaturesPage::dialogTemplate() const {
    return {IDD_DLG_FEATURESPAGENKL, IDD_DLG_FEATURESPAGENKL_RTL};
}
std::span<const SettingRow> WideFeaturesPage::rows() const {
    return kRows;
}
