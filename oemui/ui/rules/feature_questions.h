// What the printer is and has, and its current options as codes. Everything is missing outside a call of the
// core, but functions that a driver can only do without (ZVN...) are there unless it says so.
#pragma once

#include "options/feature_tests.h"
#include "rules/ui_context.h"

bool BIsPlotvanePrinter(const CZVUiContext& sheet);  // for wide rolls
bool BIsPlotvaneSimplifiedUI(const CZVUiContext& sheet, const PrivateDevmode* settings);
/// Where people save printing shortcuts; other printers show types of documents.
bool hasSimplifiedShortcuts(const CZVUiContext& sheet);
bool BHasHueloom(const CZVUiContext& sheet);
bool BIsWatermarkAvailable(const CZVUiContext& sheet);
bool BIsBookletAvailable(const CZVUiContext& sheet);
bool BIsDiffFirstPageAvailable(const CZVUiContext& sheet);
bool BIsMediaTypeTreeviewPopupInstalled(const CZVUiContext& sheet);
bool BIsMirrorPrintSupported(const CZVUiContext& sheet);
bool BHasSeveralPaperSources(const CZVUiContext& sheet);
bool BHasPageExceptions(const CZVUiContext& sheet);
bool BHasPageExceptionsLowEnd(const CZVUiContext& sheet);
/// Something that staples, punches, folds or sorts.
bool BIsFinishingDevicePresent(const CZVUiContext& sheet);
/// One whose bins people name at the printer.
bool hasMailbox(const OptionItems& options);
/// A wide printer that takes single sheets alone.
bool hasNoRolls(const OptionItems& options);
bool BIsPrintProofEnabled(HANDLE printer);
bool BIsGrayscaleCheckbox(const CZVUiContext& sheet);
bool BIsMemoryItem(const OPTITEM& item);
/// Whether this user may change what the printer and the computer keep for everybody. Asked once.
bool mayWritePrinterData(const CZVUiContext& sheet);
/// What the printer's services can do. They belong to the printer, so the document's tree doesn't have them.
std::vector<std::u16string> offeredServices(const CZVUiContext& sheet);
/// Whether pages can show what will be printed first: on this computer, where the printer has its own pages
/// or the job is laid out here.
bool isPreviewOffered(const CZVUiContext& sheet);
// Sizes of the user's own are named in a dialog behind a button, or behind the last entry of the papers.
bool hasOwnSizeButton(const CZVUiContext& sheet);
bool hasOwnSizeEntry(const CZVUiContext& sheet);
/// By the administrator, in his words.
bool BIsSettingLocked(HANDLE printer, const WCHAR* name);

// How many of the last papers and media stand in front of their lists.
bool BIsNklPaperSizeTreeview(const CZVUiContext& sheet);
bool BIsPaperSizeTreeviewPopup(const CZVUiContext& sheet);
std::optional<NumberPair> VGetNklPaperSizeTreeviewSize(const CZVUiContext& sheet);
int IGetRecentPaperSizeCount(const CZVUiContext& sheet);
int IGetNklMediaTypeTreeviewCount(const CZVUiContext& sheet);

// Codes of the current options: finishing/finishing_codes.h names them.
int IGetStapleLocationCode(const CZVUiContext& sheet);
int IGetAccessoryOutputBinCode(const CZVUiContext& sheet);  // -1 for an unknown accessory
int IGetThriftmodeState(const CZVUiContext& sheet);         // 1 can't save toner, 2 doesn't, 3 does
int IGetPunchEdge(const CZVUiContext& sheet);
int IGetPunchUnitType(const CZVUiContext& sheet);  // -1 for an unknown unit
int IGetFoldCode(const CZVUiContext& sheet);
