/*
 * Creates, moves and prints nodes of a pugixml tree and finds the namespace of a name. New and
 * removed nodes hang under a nameless element, made on first need as the document's last child,
 * and appendNode moves them from there to their place. That element is looked for only at the end,
 * so whatever is appended to the document goes in before it.
 */
#include "xml/tree.h"

#include <sstream>

namespace platform {
namespace {

pugi::xml_node asideOf(const pugi::xml_node& node) {
    pugi::xml_node document = node.root();
    const pugi::xml_node last = document.last_child();
    return isAside(last) ? last : document.append_child(pugi::node_element);
}

std::string_view prefixOf(std::string_view name) {
    const std::size_t colon = name.find(':');
    return colon == name.npos ? std::string_view() : name.substr(0, colon);
}

std::string declarationOf(std::string_view prefix) {
    return prefix.empty() ? "xmlns" : "xmlns:" + std::string(prefix);
}

/// What a prefix stands for at this element, or an empty one for names without.
std::string_view namespaceAt(pugi::xml_node element, std::string_view prefix) {
    const std::string declaration = declarationOf(prefix);
    // The nearest declaration wins, even an empty one: xmlns="" ends the search and gives no
    // namespace.
    for (; element; element = element.parent())
        if (const pugi::xml_attribute found = element.attribute(declaration.c_str())) return found.value();
    return {};
}

}  // namespace

pugi::xml_node newElement(const pugi::xml_node& document, std::string_view name, std::string_view space) {
    pugi::xml_node made = asideOf(document).append_child(std::string(name).c_str());
    if (!space.empty())
        made.append_attribute(declarationOf(prefixOf(name)).c_str()) = std::string(space).c_str();
    return made;
}

pugi::xml_node newText(const pugi::xml_node& document, std::string_view text) {
    pugi::xml_node made = asideOf(document).append_child(pugi::node_pcdata);
    made.set_value(std::string(text).c_str());
    return made;
}

bool appendNode(pugi::xml_node parent, pugi::xml_node child) {
    // The walk starts at the parent itself, so a node can't be put into itself either.
    for (pugi::xml_node above = parent; above; above = above.parent())
        if (above == child) return false;
    const pugi::xml_node last = parent.last_child();
    const pugi::xml_node moved =
        isAside(last) ? parent.insert_move_before(child, last) : parent.append_move(child);
    if (!moved) return false;
    // What is declared around it needn't be said again.
    const std::string declaration = declarationOf(prefixOf(child.name()));
    // The search starts at the parent, since from the child it would find the child's own
    // declaration. One that differs from the surroundings stays.
    if (const auto own = child.attribute(declaration.c_str());
        own && namespaceAt(parent, prefixOf(child.name())) == own.value())
        child.remove_attribute(own);
    return true;
}

bool removeNode(const pugi::xml_node& parent, pugi::xml_node child) {
    return child && child.parent() == parent && asideOf(parent).append_move(child);
}

std::string_view baseNameOf(std::string_view name) {
    // Without a colon, npos + 1 wraps round to 0 and the whole name is returned.
    return name.substr(name.find(':') + 1);
}

std::string_view namespaceOf(const pugi::xml_node& element, std::string_view name, bool isAttribute) {
    const std::string_view prefix = prefixOf(name);
    if (prefix == "xml") return "http://www.w3.org/XML/1998/namespace";
    // A default namespace covers elements but not attributes, so an attribute without a prefix has
    // none.
    return isAttribute && prefix.empty() ? std::string_view() : namespaceAt(element, prefix);
}

std::string toXml(const pugi::xml_node& node) {
    std::ostringstream text;
    const auto print = [&](const pugi::xml_node& one) {
        one.print(text, "", pugi::format_raw | pugi::format_no_declaration);
    };
    if (node.type() != pugi::node_document) {
        print(node);
        return text.str();
    }
    for (const pugi::xml_node& child : node.children())
        if (!isAside(child)) print(child);
    return text.str();
}

}  // namespace platform
