// Paper types that people named. The driver's free options take the names in the list's order, so that a type
// gets another number when an earlier one is deleted. What settings chose stays the type of that name.
#pragma once

#include <span>

#include "printer/install_records.h"
#include "private_devmode.h"

/// Every paper that pages and covers of a document may have. PrivateDevmode::namedMedia is stored in this
/// order.
inline constexpr SourceAndMedia PrivateDevmode::*kPapersOfDocument[] = {
    &PrivateDevmode::otherPages,       &PrivateDevmode::firstPage,  &PrivateDevmode::lastPage,
    &PrivateDevmode::backCover,        &PrivateDevmode::frontCover, &PrivateDevmode::backFeederCover,
    &PrivateDevmode::frontFeederCover,
};

/// Keeps the names of the types that the settings use. Those are all that there are now.
void noteNamedMedia(PrivateDevmode& settings, std::span<const ListedName> named);
/// The same for one that a program chose for the document, past the settings.
void noteNamedMedium(PrivateDevmode& settings, DWORD medium, std::span<const ListedName> named);
/// The number that a type has now, by the name that was noted with it; nothing for a deleted one. Numbers
/// without a noted name stay.
std::optional<DWORD> currentNumber(const PrivateDevmode& settings, DWORD medium,
                                   std::span<const ListedName> named);
/// The same for all papers of the settings. The usual type takes a deleted one's place.
void followNamedMedia(PrivateDevmode& settings, std::span<const ListedName> named, DWORD usual);
