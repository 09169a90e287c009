/*
 * Lists the features of a printer with their options and stars the option that the user's
 * preferences choose. The driver gives two XML documents, one of what is possible and one of what
 * is chosen. Features and options are matched between them by their name attribute, and the texts
 * shown come from the first.
 */
#include "capabilities.h"

#include <iostream>
#include <pugixml.hpp>

#include "arguments.h"
#include "drivercore/ticket_provider.h"
#include "kernel/text.h"
#include "printers.h"
#include "spooler/print_files.h"

namespace printdesk {
namespace {

std::string displayName(const pugi::xml_node& node) {
    return node.find_child_by_attribute("psf:Property", "name", "psk:DisplayName").child_value("psf:Value");
}
// A null `like` has an empty name and a null parent finds nothing, so a feature that the ticket
// lacks leaves no option starred instead of failing.
pugi::xml_node named(const pugi::xml_node& parent, const char* kind, const pugi::xml_node& like) {
    return parent.find_child_by_attribute(kind, "name", like.attribute("name").value());
}

/// A heading and what belongs to it, in lines of a readable length.
void printList(std::string line, const std::vector<std::string>& words) {
    constexpr std::size_t kWidth = 78;
    for (const std::string& word : words) {
        // The last word is known by its address, not its text, so an equal word before it still
        // gets its semicolon.
        const std::string next = " " + word + (&word == &words.back() ? "" : ";");
        // Counted in UTF-16 units, as the bytes of UTF-8 would make accented letters too wide. A
        // word that is too long by itself still goes out whole.
        if (platform::toUtf16(line + next).size() > kWidth) {
            std::cout << line << '\n';
            line = "   ";
        }
        line += next;
    }
    std::cout << line << '\n';
}

}  // namespace

int showCapabilities(const std::vector<std::string>& words) {
    const Arguments arguments(words, {{"--printer", Takes::Value}});
    if (!arguments.rest().empty()) throw UsageError("unexpected " + arguments.rest().front());
    const std::u16string name = OpenPrinter(arguments.value("--printer")).name();
    const auto preferences = platform::spooler::printingPreferences(name);
    const auto texts = platform::drivercore::printDocuments(
        name, preferences.empty() ? nullptr : reinterpret_cast<const DEVMODEW*>(preferences.data()));
    pugi::xml_document capabilities, ticket;
    capabilities.load_string(texts.capabilities.c_str());
    ticket.load_string(texts.ticket.c_str());

    for (const pugi::xml_node& feature : capabilities.document_element().children("psf:Feature")) {
        const pugi::xml_node chosen =
            named(ticket.document_element(), "psf:Feature", feature).child("psf:Option");
        // Goes back from the ticket's option to the node in the capabilities: `option == now`
        // compares nodes, not names, and nodes of two documents are never equal.
        const pugi::xml_node now = named(feature, "psf:Option", chosen);
        std::vector<std::string> options;
        for (const pugi::xml_node& option : feature.children("psf:Option"))
            options.push_back((option == now ? "*" : "") + displayName(option));
        if (!options.empty()) printList(displayName(feature) + ":", options);
    }
    return 0;
}

}  // namespace printdesk
