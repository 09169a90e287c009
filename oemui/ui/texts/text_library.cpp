/*
 * Loads the driver's library of texts once, purely for its resources, and looks texts up in it by
 * number.
 */
#include "texts/text_library.h"

#include "component_files.h"
#include "string_table.h"

TextLibrary::TextLibrary() {
    resetUiLanguage();
}

void TextLibrary::load(HANDLE printer) {
    if (library) return;
    const auto path = componentPath(printer, Component::Texts);
    if (!path) return;
    // Maps the file without running its entry point or loading what it imports. After a failure
    // the library stays empty, so the next call tries again.
    library = Library(LoadLibraryExW(path->c_str(), nullptr, DONT_RESOLVE_DLL_REFERENCES));
    if (library) pickResourceLanguage(get(), GetUserDefaultUILanguage());
}

std::u16string TextLibrary::text(int number) const {
    return uiText(get(), number);
}
