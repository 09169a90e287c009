// `printdesk capabilities`: what a printer can do, as it tells programs.
#pragma once

#include <string>
#include <vector>

namespace printdesk {

int showCapabilities(const std::vector<std::string>& words);

}  // namespace printdesk
