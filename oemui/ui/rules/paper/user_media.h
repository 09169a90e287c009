// Paper types that people named, for which the driver has free options: at the printer, or in the maker's
// colour utility, which derives them from others, on large printers for one printer, else for all of them.
#pragma once

#include "printer/install_records.h"
#include "rules/ui_context.h"

// --- their names. Options that have none yet take them in this order.
/// Those given at the printer. Answers the names that found an option.
std::vector<std::u16string> BAddBidiMediaTypes(CZVUiContext& sheet);
/// Those that the caller knows.
void BSetMediaTypeOptionTexts(CZVUiContext& sheet, std::span<const std::u16string> names);
/// Those that the colour utility has made since the sheet was opened. Answers them.
std::vector<std::u16string> nameNewPapers(CZVUiContext& sheet);
/// Whether the printer takes those that the user has on all printers.
bool takesOwnMedia(const CZVUiContext& sheet);
/// Each has an option of its own. Answers those that had no name yet.
std::vector<std::u16string> nameOwnMedia(CZVUiContext& sheet);
/// All types that people named, with the numbers of the options that they have in this sheet.
std::vector<ListedName> namedMedia(const CZVUiContext& sheet);
/// A ticket is kept while types come and go: it tells one that people named by that name. Other keywords
/// stay.
std::u16string nameForTicket(const CZVUiContext& sheet, const std::u16string& keyword);
/// The keyword that a ticket's type has now.
std::u16string keywordFromTicket(const CZVUiContext& sheet, const std::u16string& medium);
/// An option that nothing has named: nobody can choose it.
bool isPlaceForMedium(const OPTPARAM& option);
/// Once all have their names. A type that was deleted since it was chosen gives way to the printer's usual
/// one.
void replaceDeletedMedium(CZVUiContext& sheet);

/// The colour profile that the user has for the chosen type; nothing for the driver's own types.
std::optional<std::u16string> profileOfOwnMedium(const OptionItems& options);

// --- what holds for a derived paper. Nothing for other options, and where nobody knows the paper.
/// The driver's keyword for what it was derived from.
std::optional<std::u16string> BMapUserDefinedMediaType(const CZVUiContext& sheet, std::u16string_view medium);
/// The utility's own name for it.
std::optional<std::u16string> BGetPaperListIdForMedia(const CZVUiContext& sheet, std::u16string_view medium);
/// After the choice of a paper type: quality, cutter and passes follow what a derived one can do.
void applyDerivedPaper(CZVUiContext& sheet);
/// For the settings, when the page is left.
void noteDerivedPaper(CZVUiContext& sheet);
