// Printing on both sides: by the printer's unit, or by turning the paper by hand.
#pragma once

#include "rules/ui_context.h"

/// update: the item follows what was decided.
bool BIsDuplexUnitInstalled(CZVUiContext& sheet, bool update);
bool BIsManualDuplexAvailable(const CZVUiContext& sheet);
int IGetUseAutoDuplexUnit(const CZVUiContext& sheet);  // 0 can't choose, 1 yes, 2 no
bool BSetDuplexItemFromDevmode(const CZVUiContext& sheet, short duplex);
/// The driver's items follow the settings' choice, by unit or by hand.
void BSyncDuplexItem(CZVUiContext& sheet);
void VSetPrintOnBothSidesManually(const CZVUiContext& sheet, bool on);
/// As a person decides: the edge follows from the layout. What doesn't go with it gives way.
void chooseBothSides(CZVUiContext& sheet, bool on);
/// The same for who named the edge: the settings have it already.
void settleBothSides(CZVUiContext& sheet);
/// The edge at which both sides meet follows from how pages lie on the sheet, after each choice about that.
void settleBinding(CZVUiContext& sheet);
/// As the sheet opens: what nobody can print isn't asked for, in the DEVMODE's settings either.
void VClearDuplexWithoutDuplexer(CZVUiContext& sheet);
void VSetStraightPaperPath(CZVUiContext& sheet, bool on);

// --- after a choice, see two_sided_conflicts.cpp
void VResolveManualDuplexChange(CZVUiContext& sheet);
/// The option for the device's number; the first one for an unknown number.
int BFindSourceOptionIndex(const CZVUiContext& sheet, int source, const PaperListCache& lists);
void VSelectItemOption(const CZVUiContext& sheet, BYTE item, int option);

// --- sizes that the user typed, see custom_size.cpp
int ICheckCustomSizeDuplexRange(const CZVUiContext& sheet);  // 0 no custom size, 1 fits both sides, 2 doesn't
void VCheckCustomSizeDuplex(CZVUiContext& sheet);
bool BStoreCustomDuplexRanges(const CZVUiContext& sheet);
