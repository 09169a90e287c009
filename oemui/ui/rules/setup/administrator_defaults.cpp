/*
 * Puts the locks on the sheet: quality groups are hidden or shown again as the list says, while
 * turbo mode and photo paper printing are only ever disabled. Groups beyond the end of the list
 * keep their flags.
 */
#include "rules/setup/administrator_defaults.h"

#include "rules/description/macros.h"

void VApplyKfgQualityLocks(const CZVUiContext& sheet, const MacroScan& locks) {
    if (const OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup))
        for (std::size_t i = 0; i < locks.groupHidden.size(); ++i)
            if (OPTPARAM* const group = optionAt(*groups, static_cast<LONG>(i)))
                group->Flags = static_cast<BYTE>(locks.groupHidden[i] ? group->Flags | OPTPF_HIDE
                                                                      : group->Flags & ~OPTPF_HIDE);
    if (locks.turboMode == ScanState::Disabled) sheet.options().disable(Feature::TurboMode);
    if (locks.photoPaper == ScanState::Disabled) sheet.options().disable(Feature::PhotoPaperPrinting);
}
