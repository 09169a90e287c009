// Takes what the printer answered about its rolls over: which are installed, and the paper on them.
#pragma once

struct CZVUiContext;

/// Does nothing while the printer hasn't answered.
void VUpdateRollInfo(const CZVUiContext& sheet);
