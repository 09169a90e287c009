// What the command line asks of a print, as the settings that the printing preferences would have made.
#pragma once

#include <string>
#include <vector>

#include "arguments.h"

namespace printdesk {

/// The options of printing that are settings; all of them may stand in one command.
extern const std::map<std::string, Takes> kPrintSettings;

/// The user's preferences for the printer with what the arguments change. Throws UsageError for values that
/// the printer doesn't have and for choices that exclude each other.
std::vector<unsigned char> printSettings(const std::u16string& printer, const Arguments& arguments);

/// Whether a person has to look at the job before it is printed.
bool previewComesFirst(const std::u16string& printer, const std::vector<unsigned char>& settings);

}  // namespace printdesk
