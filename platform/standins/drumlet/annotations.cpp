// The manager of tickets may be told which settings of a ticket a printer could take. It notes them in the
// ticket.
#include <memory>
#include <vector>

#include "files.h"
#include "kfg_exports.h"
#include "own_module.h"
#include "owned.h"
#include "text.h"

#include <pugixml.hpp>
#include <sstream>

namespace {
struct Notes {
    pugi::xml_document document;
    pugi::xml_node settings;
    // Callers free the library between the calls.
    Library kept;
};
std::unique_ptr<Notes> notes;

std::string utf8(const WCHAR* text) {
    return narrow(textAt(text), CP_UTF8).value_or(std::string());
}
}  // namespace

PLATFORM_EXPORT int StartAnnotation(const WCHAR*, const WCHAR* printerName) {
    WCHAR path[MAX_PATH];
    notes = std::make_unique<Notes>();
    if (GetModuleFileNameW(ownModule(), path, MAX_PATH)) notes->kept = Library(LoadLibraryW(path));
    notes->settings = notes->document.append_child("applied");
    notes->settings.append_attribute("printer") = utf8(printerName).c_str();
    return 1;
}

PLATFORM_EXPORT int Annotate(const WCHAR* feature, const WCHAR* option, int result) {
    if (!notes) return 0;
    pugi::xml_node setting = notes->settings.append_child("setting");
    setting.append_attribute("feature") = utf8(feature).c_str();
    setting.append_attribute("option") = utf8(option).c_str();
    setting.append_attribute("applied") = result == 0;
    return 1;
}

PLATFORM_EXPORT int EndAnnotation(const WCHAR* ticket) {
    const std::unique_ptr<Notes> finished = std::move(notes);
    const std::u16string path(textAt(ticket));
    const std::string bytes = readFile(path);
    pugi::xml_document document;
    if (!finished || !document.load_buffer(bytes.data(), bytes.size())) return 0;
    pugi::xml_node root = document.document_element();
    root.remove_child("applied");
    root.append_copy(finished->settings);
    std::ostringstream text;
    document.save(text, "  ");
    return writeFile(path, text.str());
}
