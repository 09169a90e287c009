/*
 * Reads XML through the platform's COM interfaces and hands out strings, lists and nodes that free
 * themselves. loadXml() gives the document as the first node; from there children and queries lead
 * to others. A failed call or an empty node ends in an empty result, so calls can be chained
 * without tests. Nodes and strings received go to an owner, while node lists and attribute maps
 * are released by hand.
 */
#include "rules/description/xml_node.h"

#include <memory>

#include "text.h"

namespace {
struct FreeText {
    void operator()(WCHAR* text) const { SysFreeString(text); }
};
using CountedText = std::unique_ptr<WCHAR, FreeText>;

// COM wants a BSTR, which carries its length in front; the view's characters have none, and
// needn't end in a zero.
CountedText counted(std::u16string_view text) {
    return CountedText(SysAllocStringLen(text.data(), static_cast<UINT>(text.size())));
}
std::u16string taken(BSTR text) {
    const CountedText owner(text);
    return text ? std::u16string(text, SysStringLen(text)) : std::u16string();
}

// Uses up the list. Each node gets its owner before its type is tested, so that comments and
// texts, which are skipped, are released too.
XmlNodes elementsOf(IXMLDOMNodeList* list) {
    XmlNodes nodes;
    for (IXMLDOMNode* next = nullptr; list->nextNode(&next) == S_OK && next;) {
        XmlNode node(next);
        DOMNodeType type = NODE_INVALID;
        if (next->get_nodeType(&type) == S_OK && type == NODE_ELEMENT) nodes.push_back(std::move(node));
    }
    list->Release();
    return nodes;
}
}  // namespace

std::u16string XmlNode::name() const {
    BSTR result = nullptr;
    return node && node->get_nodeName(&result) == S_OK ? taken(result) : std::u16string();
}

std::u16string XmlNode::text() const {
    BSTR result = nullptr;
    return node && node->get_text(&result) == S_OK ? taken(result) : std::u16string();
}

// text() joins all below the node; this looks at the first child alone, so an element that begins
// with another element has no value here.
std::optional<std::u16string> XmlNode::value() const {
    IXMLDOMNode* child = nullptr;
    if (!node || node->get_firstChild(&child) != S_OK || !child) return {};
    const XmlNode owner(child);
    VARIANT result{};
    if (child->get_nodeValue(&result) != S_OK || result.vt != VT_BSTR) return {};
    return taken(result.bstrVal);
}

int XmlNode::number() const {
    return leadingNumber(text()).value_or(0);
}

std::optional<std::u16string> XmlNode::attribute(std::u16string_view name) const {
    IXMLDOMNamedNodeMap* attributes = nullptr;
    if (!node || node->get_attributes(&attributes) != S_OK || !attributes) return {};
    IXMLDOMNode* found = nullptr;
    const HRESULT result = attributes->getNamedItem(counted(name).get(), &found);
    attributes->Release();
    const XmlNode attribute(found);
    if (result != S_OK || !attribute) return {};
    return attribute.text();
}

XmlNodes XmlNode::children() const {
    IXMLDOMNodeList* list = nullptr;
    return node && node->get_childNodes(&list) == S_OK && list ? elementsOf(list) : XmlNodes();
}

XmlNodes XmlNode::children(std::u16string_view name) const {
    XmlNodes all = children();
    std::erase_if(all, [&](const XmlNode& child) { return child.name() != name; });
    return all;
}

// The name goes in as a pattern: a plain one finds the first such element right below, exact in
// case.
XmlNode XmlNode::child(std::u16string_view name) const {
    return first(name);
}

XmlNode XmlNode::parent() const {
    IXMLDOMNode* result = nullptr;
    if (node) node->get_parentNode(&result);
    return XmlNode(result);
}

XmlNodes XmlNode::query(std::u16string_view pattern) const {
    IXMLDOMNodeList* list = nullptr;
    return node && node->selectNodes(counted(pattern).get(), &list) == S_OK && list ? elementsOf(list)
                                                                                    : XmlNodes();
}

XmlNode XmlNode::first(std::u16string_view pattern) const {
    IXMLDOMNode* result = nullptr;
    if (node) node->selectSingleNode(counted(pattern).get(), &result);
    return XmlNode(result);
}

XmlNode loadXml(std::u16string_view path) {
    IXMLDOMDocument* document = nullptr;
    if (CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument,
                         reinterpret_cast<void**>(&document)) != S_OK)
        return {};
    const XmlNode owner(document);
    // Otherwise load() could return before the document is read, and the node would be handed out
    // unfinished.
    document->put_async(VARIANT_FALSE);
    const CountedText name = counted(path);
    VARIANT source{};
    source.vt = VT_BSTR;
    source.bstrVal = name.get();
    VARIANT_BOOL loaded = VARIANT_FALSE;
    // load() answers S_FALSE for a file that can't be read or parsed, hence the test for S_OK
    // alone.
    return document->load(source, &loaded) == S_OK ? owner : XmlNode();
}
