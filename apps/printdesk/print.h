// Prints files to a printer's port, a PDF or pictures.
#pragma once

#include <string>
#include <vector>

namespace printdesk {

int print(const std::vector<std::string>& words);

}  // namespace printdesk
