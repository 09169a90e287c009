// What both trees' events need.
#pragma once

#include <exception>

#include "frame/czv_ui_context.h"
#include "rules/trees/tree_callbacks.h"

/// Answers an event with the context that the core keeps for us. Nothing thrown reaches the core.
template <class Tree>
LONG answerTreeEvent(CPSUICBPARAM* event, OEMCUIPPARAM* block) {
    auto* const context = block ? static_cast<CZVUiContext*>(block->pOEMUserData) : nullptr;
    if (!event || !context) return CPSUICB_ACTION_NONE;
    context->block = block;
    context->publicPart = block->pPublicDM;
    try {
        return Tree(*context, *event).answer();
    } catch (const std::exception& error) {
        OutputDebugStringA(error.what());
        return CPSUICB_ACTION_NONE;
    }
}

/// Whether the event's item is that feature.
inline bool isFeature(const OPTITEM* item, std::u16string_view feature) {
    const auto keyword = item ? keywordOf(*item) : std::nullopt;
    return keyword && equalNoCase(*keyword, feature);
}
