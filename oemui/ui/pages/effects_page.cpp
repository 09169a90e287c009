#include "pages/effects_page.h"

#include "resources/effects_page.h"
#include "rules/layout/two_sided.h"

namespace {
constexpr SettingRow kRows[] = {
    {.control = IDC_GB_PRINT_DOC, .text = 3038, .kind = RowKind::Group},
    {.control = IDC_GB_MARGIN, .text = 4717, .kind = RowKind::Group},
};
}  // namespace

DialogTemplate EffectsPage::dialogTemplate() const {
    return {IDD_DLG_EFFECTSPAGE, IDD_DLG_EFFECTSPAGE_RTL};
}
std::span<const SettingRow> EffectsPage::rows() const {
    return kRows;
}

void EffectsPage::onActivate() {
    BSyncDuplexItem(sheet);
}

bool EffectsPage::onApply() {
    return watermark.save();
}
