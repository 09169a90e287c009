// The numbers by which devices know the maker's paper types.
#pragma once

#include <optional>
#include <string_view>

/// By the driver's keyword, in any case of letters.
std::optional<int> mediaCodeOf(std::u16string_view keyword);
/// The first keyword with that number; empty for none.
std::u16string_view mediaKeywordOf(int code);
