// How pages come onto the sheets: how many, in which order, which way round.
#pragma once

#include "rules/ui_context.h"

// The plug-in's own items, in the driver's place.
inline constexpr BYTE kOwnOrientation = 103;
inline constexpr BYTE kOwnPageOrder = 104;

void VReadLayoutSelection(CZVUiContext& sheet);
/// The place in the driver's item for pages per sheet that the settings ask for.
int pagesPerSheetOption(const CZVUiContext& sheet);
void VApplyPagesPerSheetRule(CZVUiContext& sheet);
void VSetPageOrder(CZVUiContext& sheet, int backToFront);
/// What follows from printing on one side or both.
void orderPagesForSides(CZVUiContext& sheet);
void VSyncFirstFeatureItem(CZVUiContext& sheet);
void VSyncPageOrderAndOrientation(CZVUiContext& sheet);
/// The one place for it: the settings, the driver's item and the plug-in's own say the same. DMORIENT_.
void setOrientation(CZVUiContext& sheet, short orientation);
/// As a click on its picture does.
void switchOrientation(CZVUiContext& sheet);

bool isMirroringOffered(const CZVUiContext& sheet);
bool BIsMirrorPrintOn(const CZVUiContext& sheet);
void mirrorPages(CZVUiContext& sheet, bool on);
/// The place of a PostScript driver's own item for mirrored pages among those without a standard id.
int IGetMirrorItemIndex(const CZVUiContext& sheet);

/// Of wide printers: as the person wants it, or because there is no roll.
bool takesSheets(const CZVUiContext& sheet);
/// Sheets are neither cut nor turned. After the choice of a source, and when a page comes to the front.
void settleRollOptions(CZVUiContext& sheet);

void VUpdateSendAsBitmapFlag(CZVUiContext& sheet);
bool BResetTransverseForBitmap(CZVUiContext& sheet);
/// Whether pages may be turned by 90 degrees: not what a program sends as it is to be printed, nor across a
/// roll that is too narrow, nor where the printer turns them as it likes.
bool canTurnByQuarter(const CZVUiContext& sheet);
void settleQuarterTurn(CZVUiContext& sheet);
/// Whether pages may be turned to save paper: on a roll whose width is known, and not when they are sent as
/// pictures.
bool canAutorotate(const CZVUiContext& sheet);
void syncAutorotation(CZVUiContext& sheet);
