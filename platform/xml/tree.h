// Changes to a document's tree, and its namespaces. A node belongs to its document from the start; until it
// is appended somewhere, and once it is removed, it lies beside the document where no walk over it comes.
#pragma once

#include <pugixml.hpp>

#include <string>
#include <string_view>

namespace platform {

/// The place beside the document: an element without a name.
inline bool isAside(const pugi::xml_node& node) {
    return node.type() == pugi::node_element && *node.name() == '\0';
}

/// An element with a name such as "p:Option"; its prefix, or its lack of one, stands for the namespace.
pugi::xml_node newElement(const pugi::xml_node& document, std::string_view name, std::string_view space);
pugi::xml_node newText(const pugi::xml_node& document, std::string_view text);
/// Takes it from where it was. False when the parent lies within it, or in another document.
bool appendNode(pugi::xml_node parent, pugi::xml_node child);
bool removeNode(const pugi::xml_node& parent, pugi::xml_node child);

/// The name without its prefix.
std::string_view baseNameOf(std::string_view name);
/// The namespace that the name of an element, or of one of its attributes, belongs to; empty for none.
std::string_view namespaceOf(const pugi::xml_node& element, std::string_view name, bool isAttribute = false);

std::string toXml(const pugi::xml_node& node);

}  // namespace platform
