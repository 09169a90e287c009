// What kind of paper is selected, and the device's numbers for it.
#pragma once

#include "rules/ui_context.h"

/// In tenths of a millimetre, by the device's number; empty for a paper that it doesn't list.
SIZE paperSize(const CZVUiContext& sheet, int paper);
SIZE documentSize(const CZVUiContext& sheet);

/// That of the document's paper reaches the DEVMODE and the settings.
void notePaperSize(CZVUiContext& sheet);
/// The driver's paper whose size a program tells, by keyword. Sizes that people named have it as well.
bool isOfAnySize(std::u16string_view paper);
/// What a program told of it, in tenths of a millimetre; nothing while another paper is chosen.
std::optional<SIZE> askedMeasures(const CZVUiContext& sheet);
void askForMeasures(CZVUiContext& sheet, SIZE measures);
/// A size that somebody named, see settings/user_forms.h.
bool isUsersForm(const CZVUiContext& sheet, std::u16string_view name);
/// How its name is kept where papers go by the driver's keywords, one of which it may be, too.
std::u16string wordOfOwnSize(const CZVUiContext& sheet, std::u16string_view name, bool isTaken = false);
/// Its name by that, in any case of letters; nothing for a paper of the driver and a size that was deleted.
std::optional<std::u16string> ownSizeOfWord(const CZVUiContext& sheet, std::u16string_view word);
/// The place of any paper by its word.
std::optional<int> paperOfWord(const CZVUiContext& sheet, std::u16string_view word);
bool BIsEnvelopeSelected(const CZVUiContext& sheet);
bool isOwnSizeSelected(const CZVUiContext& sheet);
bool BIsBannerPaperSelected(const CZVUiContext& sheet);
/// A banner paper of the driver that serves a size which the user added.
bool BIsNonStandardBannerName(const CZVUiContext& sheet, std::u16string_view paper, std::u16string_view name);
bool BIsBorderlessPaperSelected(const CZVUiContext& sheet);
/// The core found sizes that other programs added or deleted since the lists were read.
void learnPapers(CZVUiContext& sheet);
void VSyncPaperSizeWithDeviceList(CZVUiContext& sheet);
/// The paper item's option for what the document is brought to, since that is printed on. Nothing for the
/// document's own, by which the core judges all choices.
std::optional<int> printedPaper(const CZVUiContext& sheet);
/// Options of these items that can't be had beside choices elsewhere, or on the paper that is printed on.
std::set<const OPTPARAM*> impossibleOptions(const CZVUiContext& sheet, std::span<const OPTITEM* const> items);
void VUpdateMediaWidthSensor(CZVUiContext& sheet, std::u16string_view paper);

// The device's number for an option keyword; the first of the list for an unknown one, nothing for an empty
// list.
std::optional<DWORD> BMapMediaTypeName(const CZVUiContext& sheet, std::u16string_view medium,
                                       const PaperListCache& lists);
std::optional<DWORD> BMapPaperSourceName(const CZVUiContext& sheet, std::u16string_view source,
                                         const PaperListCache& lists);
std::optional<DWORD> BMapPaperSizeName(const CZVUiContext& sheet, std::u16string_view paper,
                                       const PaperListCache& lists);

// Tables of what can't be combined, for the driver's rendering side.
bool BStorePaperSizeAlmConstraints(const CZVUiContext& sheet);
bool BStorePaperSizeDuplexConstraints(const CZVUiContext& sheet);
bool BStoreMediaTypeDuplexConstraints(const CZVUiContext& sheet);
