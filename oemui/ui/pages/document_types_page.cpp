#include "pages/document_types_page.h"

#include "components/product_help.h"
#include "resources/page_controls.h"
#include "resources/shortcut_pages.h"
#include "shortcuts/shortcuts.h"

namespace {
using Sheet = const CZVUiContext&;
constexpr int kCustomSettings = 4265;
constexpr int kCustomEntry = -10;  // says what other choices led to; choosing it does nothing

bool hasProductHelp(Sheet sheet) {
    return productHelpCommand(sheet.core, static_cast<int>(SheetPage::Shortcuts)).has_value();
}

/// By its place among the types.
void chooseType(CZVUiContext& sheet, int place) {
    sheet.shortcuts->choose(sheet.shortcuts->types()[static_cast<std::size_t>(place)]);
}

constexpr SettingRow kRows[] = {
    {.control = IDC_GB_DOCTYPE_SETTING, .text = 4256, .kind = RowKind::Group},
    {.control = IDC_CBO_DOCTYPE_SETTING,
     .choose = chooseType,
     .takesAgain = true,
     .choosesAll = true,
     .hasChanged = hasChangedSettings,
     .help = 15491},
    {.control = IDC_DOCUI_CUSTOM1, .text = 4282, .kind = RowKind::Text},
    {.control = IDC_DOCUI_CUSTOM2, .text = 4460, .kind = RowKind::Text},
    {.control = IDC_DOCUI_CUSTOM3, .text = 4461, .kind = RowKind::Text},
    {.control = IDC_BTN_PRINTINGHELP,
     .text = 4219,
     .kind = RowKind::Button,
     .isShown = hasProductHelp,
     .help = 15499},
};
}  // namespace

DialogTemplate DocumentTypesPage::dialogTemplate() const {
    return {IDD_DLG_DOC_CENTRIC_UI, IDD_DLG_DOC_CENTRIC_UI_RTL};
}
std::span<const SettingRow> DocumentTypesPage::rows() const {
    return kRows;
}

/// Only the type's choices close up.
std::vector<int> DocumentTypesPage::fixedControls() const {
    return templateControls();
}

/// Whatever is changed here belongs to the type; elsewhere it makes the settings something else.
void DocumentTypesPage::showType() {
    type = sheet.shortcuts->shownType();
    choices.show(type ? type->rows : std::vector<DocFeature>());
    InvalidateRect(control(IDC_DOCTYPE_HOLDER), nullptr, FALSE);
}

void DocumentTypesPage::onAccepted(const SettingRow& row) {
    if (row.control != IDC_CBO_DOCTYPE_SETTING) return;
    sheet.shortcuts->noteChoice(window);
    showType();
}

bool DocumentTypesPage::onLeave() {
    if (type) sheet.shortcuts->keepAs(*type);
    return true;
}

// --- what it shows

std::optional<int> DocumentTypesPage::ownValue(const SettingRow& row) const {
    if (row.control != IDC_CBO_DOCTYPE_SETTING) return {};
    return type ? static_cast<int>(type - sheet.shortcuts->types().data()) : kCustomEntry;
}

void DocumentTypesPage::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_DOCTYPE_SETTING) return;
    for (const DocumentType& each : sheet.shortcuts->types())
        entries.push_back({each.name, static_cast<int>(entries.size())});
    if (!type) entries.push_back({sheet.text(kCustomSettings), kCustomEntry});
}

bool DocumentTypesPage::isShown(const SettingRow& row) const {
    const bool isNote = row.control >= IDC_DOCUI_CUSTOM1 && row.control <= IDC_DOCUI_CUSTOM3;
    return !(isNote && type);
}

bool DocumentTypesPage::onDraw(const DRAWITEMSTRUCT& item) {
    constexpr int kOwnSettings = 141;
    if (item.CtlID != IDC_DOCTYPE_HOLDER) return Page::onDraw(item);
    paintBitmap(item.hDC, item.rcItem, sheet.pictures, type && type->picture ? type->picture : kOwnSettings,
                sheet.rightToLeft);
    return true;
}
