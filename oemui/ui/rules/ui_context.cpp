#include "rules/ui_context.h"

OptionItems CZVUiContext::options() const {
    const PrivateDevmode* const stored = storedSettings();
    return OptionItems(core,
                       workingSettings.pdl     ? workingSettings.pdl
                       : stored && stored->pdl ? stored->pdl
                                               : pdlType,
                       &keywords);
}

int pdlOf(const CZVUiContext& sheet) {
    return sheet.options().pdl();
}
