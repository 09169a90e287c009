// Shows the settings of a printer: in a window, or page by page as pictures.
#pragma once

#include <string>
#include <vector>

namespace printdesk {

int showPreferences(const std::vector<std::string>& words);  // those of a user's documents
int showProperties(const std::vector<std::string>& words);   // those of the device

}  // namespace printdesk
