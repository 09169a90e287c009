// The kinds of documents that the processor knows, in the order in which it lists them.
#pragma once

#include <windows.h>

#include <optional>
#include <string_view>

/// Which of the three ways to the printer a document takes.
enum class JobPath { Raw, Emf, Text };

struct Datatype {
    std::u16string_view name;
    std::optional<JobPath> path;  // none: listed, but no job of it is taken
};
inline constexpr Datatype kDatatypes[] = {
    {u"RAW", JobPath::Raw},           {u"RAW [FF appended]", JobPath::Raw},
    {u"RAW [FF auto]", JobPath::Raw}, {u"NT EMF 1.003", std::nullopt},
    {u"NT EMF 1.006", JobPath::Emf},  {u"NT EMF 1.007", JobPath::Emf},
    {u"NT EMF 1.008", JobPath::Emf},  {u"TEXT", JobPath::Text},
};

/// What to do about the form feed that ends a raw document. The values are places in the table.
enum class FormFeed { None = 0, Appended = 1, WhenMissing = 2 };

/// The place in the table of a datatype that jobs may have, whatever its case; nothing for any other.
std::optional<int> datatypeIndexOf(std::u16string_view name);
