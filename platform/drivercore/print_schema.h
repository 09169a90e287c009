// What a printer can do and what a document asks for, as XML documents that programs read without knowing the
// printer: print capabilities and print tickets. What all printers have goes by the names that programs know,
// all else by the driver's own.
#pragma once

#include <string>

#include "drivercore/choice_texts.h"
#include "drivercore/settings.h"

namespace platform::drivercore {

/// Every option that the printer as it is fitted can give to a document, with the words that people read.
std::string printCapabilities(const Settings& settings, const ChoiceTexts& texts);
std::string printTicket(const Settings& settings);

}  // namespace platform::drivercore
