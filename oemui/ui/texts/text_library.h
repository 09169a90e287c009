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
    HMODULE get() const { return library.get(); }

    /// The text, else the English one.
    std::u16string text(int number) const;

private:
    Library library;
};
