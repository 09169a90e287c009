// The library of texts in the user's language, for as long as somebody shows them.
#pragma once

#include <string>

#include "owned.h"

class TextLibrary {
public:
    /// Also puts the language of the texts back to the user's.
    TextLibrary();

    /// The texts of the printer's driver, unless there are some already.
    void load(HANDLE printer);
    /// The same for a printer by name.
    void load(const WCHAR* printerName);
    HMODULE get() const { return library.get(); }

    /// The text, else the English one.
    std::u16string text(int number) const;
    /// The text, else the one given; at most 511 characters. -1 always means the one given.
    std::u16string textOr(int number, std::u16string_view english) const;

private:
    Library library;
};
