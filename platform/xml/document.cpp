// The document's interfaces over a tree that each of its nodes keeps alive.
#include <msxml.h>

#include <fstream>
#include <iterator>
#include <memory>
#include <vector>

#include "com/classes.h"
#include "com/object.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "xml/query.h"
#include "xml/read.h"

using namespace platform;

namespace {

using Tree = std::shared_ptr<const pugi::xml_document>;

BSTR newText(std::string_view text) {
    const std::u16string wide = toUtf16(text);
    return SysAllocStringLen(wide.data(), static_cast<UINT>(wide.size()));
}

template <class Result, class Value>
HRESULT give(Result* result, Value value) {
    if (!result) return E_INVALIDARG;
    *result = static_cast<Result>(value);
    return S_OK;
}

/// An object for the caller, or S_FALSE for none.
template <class Interface>
HRESULT giveObject(Interface** result, Interface* object) {
    if (!result) {
        if (object) object->Release();
        return E_INVALIDARG;
    }
    *result = object;
    return object ? S_OK : S_FALSE;
}

IXMLDOMNode* newNode(const Tree& tree, const pugi::xml_node& node);

class NodeList final : public Counted<IXMLDOMNodeList> {
public:
    NodeList(Tree tree, std::vector<pugi::xml_node> nodes)
        : tree_(std::move(tree)), nodes_(std::move(nodes)) {}
    HRESULT get_item(LONG index, IXMLDOMNode** node) override {
        const bool inside = index >= 0 && static_cast<std::size_t>(index) < nodes_.size();
        return giveObject(node, inside ? newNode(tree_, nodes_[static_cast<std::size_t>(index)]) : nullptr);
    }
    HRESULT get_length(LONG* length) override { return give(length, nodes_.size()); }
    HRESULT nextNode(IXMLDOMNode** node) override {
        return giveObject(node, next_ < nodes_.size() ? newNode(tree_, nodes_[next_++]) : nullptr);
    }
    HRESULT reset() override {
        next_ = 0;
        return S_OK;
    }

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMNodeList; }

    Tree tree_;
    std::vector<pugi::xml_node> nodes_;
    std::size_t next_ = 0;
};

IXMLDOMNodeList* childrenOf(const Tree& tree, const pugi::xml_node& node) {
    return new NodeList(tree, std::vector<pugi::xml_node>(node.begin(), node.end()));
}

IXMLDOMNodeList* elementsNamed(const Tree& tree, const pugi::xml_node& from, BSTR name) {
    const std::string wanted = toUtf8(viewOf(name));
    std::vector<pugi::xml_node> found;
    // Next in the document's order, within the element.
    for (pugi::xml_node node = from.first_child(); node;) {
        if (node.type() == pugi::node_element && (wanted == "*" || wanted == node.name()))
            found.push_back(node);
        pugi::xml_node next = node.first_child();
        for (; !next && node != from; node = node.parent()) next = node.next_sibling();
        node = next;
    }
    return new NodeList(tree, std::move(found));
}

class Attribute final : public Counted<IXMLDOMNode> {
public:
    Attribute(Tree tree, pugi::xml_attribute attribute) : tree_(std::move(tree)), attribute_(attribute) {}
    HRESULT get_nodeName(BSTR* name) override { return give(name, newText(attribute_.name())); }
    HRESULT get_nodeValue(VARIANT* value) override {
        if (!value) return E_INVALIDARG;
        *value = {.vt = VT_BSTR};
        value->bstrVal = newText(attribute_.value());
        return S_OK;
    }
    HRESULT get_nodeType(DOMNodeType* type) override { return give(type, NODE_ATTRIBUTE); }
    HRESULT get_parentNode(IXMLDOMNode** node) override { return giveObject<IXMLDOMNode>(node, nullptr); }
    HRESULT get_childNodes(IXMLDOMNodeList** list) override {
        return giveObject(list, childrenOf(tree_, {}));
    }
    HRESULT get_firstChild(IXMLDOMNode** node) override { return giveObject<IXMLDOMNode>(node, nullptr); }
    HRESULT get_lastChild(IXMLDOMNode** node) override { return giveObject<IXMLDOMNode>(node, nullptr); }
    HRESULT get_previousSibling(IXMLDOMNode** node) override {
        return giveObject<IXMLDOMNode>(node, nullptr);
    }
    HRESULT get_nextSibling(IXMLDOMNode** node) override { return giveObject<IXMLDOMNode>(node, nullptr); }
    HRESULT get_attributes(IXMLDOMNamedNodeMap** attributes) override {
        return giveObject<IXMLDOMNamedNodeMap>(attributes, nullptr);
    }
    HRESULT hasChildNodes(VARIANT_BOOL* result) override { return give(result, VARIANT_FALSE); }
    HRESULT get_text(BSTR* text) override { return give(text, newText(attribute_.value())); }
    HRESULT selectNodes(BSTR, IXMLDOMNodeList** list) override { return get_childNodes(list); }
    HRESULT selectSingleNode(BSTR, IXMLDOMNode** node) override {
        return giveObject<IXMLDOMNode>(node, nullptr);
    }

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMNode; }

    Tree tree_;
    pugi::xml_attribute attribute_;
};

class Attributes final : public Counted<IXMLDOMNamedNodeMap> {
public:
    Attributes(Tree tree, pugi::xml_node node) : tree_(std::move(tree)), node_(node) {}
    HRESULT getNamedItem(BSTR name, IXMLDOMNode** node) override {
        return one(node_.attribute(toUtf8(viewOf(name)).c_str()), node);
    }
    HRESULT get_item(LONG index, IXMLDOMNode** node) override {
        pugi::xml_attribute attribute = index < 0 ? pugi::xml_attribute() : node_.first_attribute();
        for (; attribute && index > 0; --index) attribute = attribute.next_attribute();
        return one(attribute, node);
    }
    HRESULT get_length(LONG* length) override {
        return give(length, std::distance(node_.attributes_begin(), node_.attributes_end()));
    }

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMNamedNodeMap; }
    HRESULT one(const pugi::xml_attribute& attribute, IXMLDOMNode** node) const {
        return giveObject<IXMLDOMNode>(node, attribute ? new Attribute(tree_, attribute) : nullptr);
    }

    Tree tree_;
    pugi::xml_node node_;
};

/// What elements, texts and the document have in common.
template <class Interface>
class Node : public Counted<Interface> {
public:
    Node(Tree tree, pugi::xml_node node) : tree_(std::move(tree)), node_(node) {}

    HRESULT get_nodeName(BSTR* name) override {
        switch (node_.type()) {
            case pugi::node_element:
                return give(name, newText(node_.name()));
            case pugi::node_cdata:
                return give(name, newText("#cdata-section"));
            case pugi::node_pcdata:
                return give(name, newText("#text"));
            default:
                return give(name, newText("#document"));
        }
    }
    HRESULT get_nodeValue(VARIANT* value) override {
        if (!value) return E_INVALIDARG;
        const bool text = node_.type() == pugi::node_pcdata || node_.type() == pugi::node_cdata;
        *value = {.vt = text ? VT_BSTR : VT_NULL};
        if (text) value->bstrVal = newText(node_.value());
        return text ? S_OK : S_FALSE;
    }
    HRESULT get_nodeType(DOMNodeType* type) override {
        switch (node_.type()) {
            case pugi::node_element:
                return give(type, NODE_ELEMENT);
            case pugi::node_cdata:
                return give(type, NODE_CDATA_SECTION);
            case pugi::node_pcdata:
                return give(type, NODE_TEXT);
            default:
                return give(type, NODE_DOCUMENT);
        }
    }
    HRESULT get_parentNode(IXMLDOMNode** node) override { return one(node_.parent(), node); }
    HRESULT get_childNodes(IXMLDOMNodeList** list) override {
        return giveObject(list, childrenOf(tree_, node_));
    }
    HRESULT get_firstChild(IXMLDOMNode** node) override { return one(node_.first_child(), node); }
    HRESULT get_lastChild(IXMLDOMNode** node) override { return one(node_.last_child(), node); }
    HRESULT get_previousSibling(IXMLDOMNode** node) override { return one(node_.previous_sibling(), node); }
    HRESULT get_nextSibling(IXMLDOMNode** node) override { return one(node_.next_sibling(), node); }
    HRESULT get_attributes(IXMLDOMNamedNodeMap** attributes) override {
        const bool element = node_.type() == pugi::node_element;
        return giveObject<IXMLDOMNamedNodeMap>(attributes, element ? new Attributes(tree_, node_) : nullptr);
    }
    HRESULT hasChildNodes(VARIANT_BOOL* result) override {
        return give(result, node_.first_child() ? VARIANT_TRUE : VARIANT_FALSE);
    }
    HRESULT get_text(BSTR* text) override { return give(text, newText(textBelow(node_))); }

    HRESULT selectNodes(BSTR query, IXMLDOMNodeList** list) override {
        std::vector<pugi::xml_node> found;
        const HRESULT result = select(query, [&](const pugi::xml_node& node) {
            found.push_back(node);
            return true;
        });
        return FAILED(result) ? result
                              : giveObject<IXMLDOMNodeList>(list, new NodeList(tree_, std::move(found)));
    }
    HRESULT selectSingleNode(BSTR query, IXMLDOMNode** node) override {
        pugi::xml_node found;
        const HRESULT result = select(query, [&](const pugi::xml_node& first) {
            found = first;
            return false;
        });
        return FAILED(result) ? result : one(found, node);
    }

protected:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMNode; }
    HRESULT one(const pugi::xml_node& found, IXMLDOMNode** node) const {
        return giveObject<IXMLDOMNode>(node, found ? newNode(tree_, found) : nullptr);
    }

    Tree tree_;
    pugi::xml_node node_;

private:
    HRESULT select(BSTR query, const std::function<bool(const pugi::xml_node&)>& visit) const {
        const std::optional<XmlQuery> parsed = XmlQuery::parse(toUtf8(viewOf(query)));
        if (parsed) {
            parsed->select(node_, visit);
            return S_OK;
        }
        OutputDebugStringW((u"No pattern to select nodes: " + std::u16string(viewOf(query))).c_str());
        return E_FAIL;
    }
};

class Text final : public Node<IXMLDOMNode> {
public:
    using Node::Node;
};

class Element final : public Node<IXMLDOMElement> {
public:
    using Node::Node;
    HRESULT get_tagName(BSTR* name) override { return get_nodeName(name); }
    HRESULT getAttribute(BSTR name, VARIANT* value) override {
        if (!value) return E_INVALIDARG;
        const pugi::xml_attribute attribute = node_.attribute(toUtf8(viewOf(name)).c_str());
        *value = {.vt = attribute ? VT_BSTR : VT_NULL};
        if (attribute) value->bstrVal = newText(attribute.value());
        return attribute ? S_OK : S_FALSE;
    }
    HRESULT getElementsByTagName(BSTR name, IXMLDOMNodeList** list) override {
        return giveObject(list, elementsNamed(tree_, node_, name));
    }

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMElement || Node::answersTo(id); }
};

class Document final : public Node<IXMLDOMDocument> {
public:
    explicit Document(const std::shared_ptr<pugi::xml_document>& empty) : Node(empty, *empty) {}
    HRESULT get_documentElement(IXMLDOMElement** element) override {
        const pugi::xml_node root = tree_->document_element();
        return giveObject<IXMLDOMElement>(element, root ? new Element(tree_, root) : nullptr);
    }
    HRESULT getElementsByTagName(BSTR name, IXMLDOMNodeList** list) override {
        return giveObject(list, elementsNamed(tree_, node_, name));
    }

    HRESULT load(VARIANT source, VARIANT_BOOL* loaded) override {
        if (source.vt != VT_BSTR || !source.bstrVal) return E_INVALIDARG;
        std::ifstream file(hostPath(source.bstrVal), std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        return take(file ? readXml(bytes, message_) : nullptr, source.bstrVal, loaded);
    }
    HRESULT loadXML(BSTR text, VARIANT_BOOL* loaded) override {
        return take(readXml(toUtf8(viewOf(text)), message_, true), u"document", loaded);
    }
    HRESULT put_async(VARIANT_BOOL) override { return S_OK; }  // loading is over when load returns

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMDocument || Node::answersTo(id); }

    /// Nodes of what was loaded before live on in their own tree.
    HRESULT take(std::shared_ptr<pugi::xml_document> read, std::u16string_view name, VARIANT_BOOL* loaded) {
        if (loaded) *loaded = read ? VARIANT_TRUE : VARIANT_FALSE;
        if (!read) {
            const std::string what = message_.empty() ? ": can't be read" : ":" + message_;
            OutputDebugStringW((std::u16string(name) + toUtf16(what)).c_str());
        }
        const HRESULT result = read ? S_OK : S_FALSE;
        if (!read) read = std::make_shared<pugi::xml_document>();
        node_ = *read;
        tree_ = std::move(read);
        message_.clear();
        return result;
    }

    std::string message_;
};

IXMLDOMNode* newNode(const Tree& tree, const pugi::xml_node& node) {
    if (node.type() == pugi::node_element) return new Element(tree, node);
    return new Text(tree, node);
}

const bool offered = offerClass(CLSID_DOMDocument, [](REFIID id, void** object) {
    auto* const document = new Document(std::make_shared<pugi::xml_document>());
    const HRESULT result = document->QueryInterface(id, object);
    document->Release();
    return result;
});

}  // namespace
