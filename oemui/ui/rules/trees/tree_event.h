// What both trees' events need.
#pragma once

#include <exception>

#include "rules/trees/tree_callbacks.h"
#include "rules/ui_context.h"

/// Answers an event with the context that the core keeps for us. Nothing thrown reaches the core.
template <class Tree>
LONG answerTreeEvent(CPSUICBPARAM* event, OEMCUIPPARAM* core) {
    auto* const sheet = core ? static_cast<CZVUiContext*>(core->pOEMUserData) : nullptr;
    if (!event || !sheet) return CPSUICB_ACTION_NONE;
    sheet->core = core;
    sheet->publicPart = core->pPublicDM;
    try {
        return Tree(*sheet, *event).answer();
    } catch (const std::exception& error) {
        OutputDebugStringA(error.what());
        return CPSUICB_ACTION_NONE;
    }
}
