// Languages by the names that the host gives them.
#pragma once

#include <windows.h>

#include <string_view>

namespace platform {

/// The language of "de_AT" or "de", or of another country where they speak the same; 0 when the platform
/// doesn't know it.
LANGID languageNamed(std::string_view name);

/// What the environment of the person at the host says: the language of texts, and the one of numbers, dates
/// and units.
struct HostLanguages {
    LANGID texts = 0;
    LANGID formats = 0;
};
HostLanguages hostLanguages();
/// The platform's settings follow it. For programs that a person starts.
void speakThePersonsLanguage();

}  // namespace platform
