// Takes what the printer answered about its rolls over: which are installed, and the paper on them.
#pragma once

struct CZVUiContext;

/// Does nothing while the printer hasn't answered.
void VUpdateRollInfo(CZVUiContext& sheet);
/// Nobody knows any more what is loaded.
void VResetRollInfo(const CZVUiContext& sheet);
/// Where the printer's sheet is set to ask each time, asks now.
void VAutoConfigureRolls(CZVUiContext& sheet);
