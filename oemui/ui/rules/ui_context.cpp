#include "rules/ui_context.h"

static int knownPdl(const CZVUiContext& sheet) {
    if (sheet.workingSettings.pdl) return sheet.workingSettings.pdl;
    const PrivateDevmode* const stored = sheet.storedSettings();
    return stored && stored->pdl ? stored->pdl : sheet.pdlType;
}

OptionItems CZVUiContext::options() const {
    return OptionItems(core, knownPdl(*this), &keywords);
}
ChangeableItems CZVUiContext::options() {
    return ChangeableItems(core, knownPdl(*this), &keywords);
}

int pdlOf(const CZVUiContext& sheet) {
    return sheet.options().pdl();
}
