// What the system itself says to people, in their language.
#pragma once

#include <windows.h>

#include <initializer_list>
#include <string>
#include <string_view>

namespace platform {

/// The English text in the user's language; itself where there is no translation.
LPCWSTR systemText(LPCWSTR english);
/// With the values put in for "%1", "%2" and so on.
std::u16string systemText(LPCWSTR english, std::initializer_list<std::u16string_view> values);

/// Whether people read that language from the right.
bool readsRightToLeft();

}  // namespace platform
