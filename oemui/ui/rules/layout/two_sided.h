// Printing on both sides: by the printer's unit, or by turning the paper by hand.
#pragma once

#include "rules/ui_context.h"
#include "settings/settings_codes.h"

inline bool hasBothSides(const CZVUiContext& sheet) {
    return hasBothSides(sheet.workingSettings);
}
inline bool usesUnit(const CZVUiContext& sheet) {
    return hasBothSides(sheet) && !sheet.workingSettings.manualTwoSided;
}

/// Decided once for each sheet.
bool BIsDuplexUnitInstalled(const CZVUiContext& sheet);
/// For printers whose data ask for it, the device's item follows what was decided.
void showDuplexUnit(CZVUiContext& sheet);
bool BIsManualDuplexAvailable(const CZVUiContext& sheet);
int IGetUseAutoDuplexUnit(const CZVUiContext& sheet);  // 0 can't choose, 1 yes, 2 no
/// By the DEVMODE's number. False without such an item.
bool BSetDuplexItemFromDevmode(CZVUiContext& sheet, short duplex);
/// Whether the paper can have an option of one way to print both sides. The ways exclude each other, which
/// says nothing about it.
bool paperAllows(const CZVUiContext& sheet, const OPTITEM* way, int option, const OPTITEM* otherWay);
/// Whether the unit turns the paper that is really printed, as far as people let it.
bool canUnitTurn(const CZVUiContext& sheet);
/// The driver's items follow the settings' choice, by unit or by hand.
void BSyncDuplexItem(CZVUiContext& sheet);
void VSetPrintOnBothSidesManually(CZVUiContext& sheet, bool on);
/// The edge at which both sides meet follows from how pages lie on the sheet, after each choice about that.
void settleBinding(CZVUiContext& sheet);
/// As the sheet opens: what nobody can print isn't asked for, in the DEVMODE's settings either.
void VClearDuplexWithoutDuplexer(CZVUiContext& sheet);

// --- what other paper of the document leaves, see two_sided_conflicts.cpp
/// When the sheet is confirmed.
void VResolveManualDuplexChange(CZVUiContext& sheet);
/// Covers and single pages may have paper of their own, which goes through the unit as well. True when that
/// left one side.
bool dropSidesForOwnPapers(CZVUiContext& sheet);
