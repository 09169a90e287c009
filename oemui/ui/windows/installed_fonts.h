// The typefaces that can be had in any size.
#pragma once

#include <string>
#include <vector>

std::vector<std::u16string> installedFonts();
