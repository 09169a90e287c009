// What people read of a printer's options, and of those that exclude each other.
#pragma once

#include <string>

#include "drivercore/printer.h"

namespace platform::drivercore {

class ChoiceTexts {
public:
    /// Loads the driver's library of texts, if it has one.
    explicit ChoiceTexts(const Printer& printer);
    ~ChoiceTexts();
    ChoiceTexts(const ChoiceTexts&) = delete;
    ChoiceTexts& operator=(const ChoiceTexts&) = delete;

    HMODULE library() const { return library_; }
    std::u16string text(const DisplayName& name) const;

    /// The choices of a document, or of the printer itself, that exclude each other and have to give way: one
    /// a line, as in "Paper size: A4", with an empty line between two sets. Empty when there are none.
    std::u16string clashes(const Choices& now, bool printerWide = false) const;
    /// Asks whether conflicts may be settled so. Empty when nobody would see a difference.
    std::u16string question(const Choices& now, const Choices& settled, bool printerWide) const;

private:
    std::u16string lines(const Choices& choices, const std::vector<int>& features) const;

    HMODULE library_ = nullptr;
};

}  // namespace platform::drivercore
