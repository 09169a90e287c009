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
#include "xml/tree.h"

using namespace platform;

namespace {

using Tree = std::shared_ptr<const pugi::xml_document>;

// The length is passed along, so a zero within the text survives and an empty text gives an empty
// string, not null. The receiver frees the result.
BSTR newString(std::string_view text) {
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
    // The object arrives with a reference meant for the caller. With nowhere to put the pointer
    // nobody could release it later, so it is released here.
    if (!result) {
        if (object) object->Release();
        return E_INVALIDARG;
    }
    *result = object;
    // S_FALSE passes SUCCEEDED, so that test doesn't tell whether there is an object; the pointer,
    // which is null then, does.
    return object ? S_OK : S_FALSE;
}

/// A name that may be missing.
HRESULT giveName(BSTR* result, std::string_view name) {
    if (!result) return E_INVALIDARG;
    *result = name.empty() ? nullptr : newString(name);
    return name.empty() ? S_FALSE : S_OK;
}

IXMLDOMNode* newNode(const Tree& tree, const pugi::xml_node& node);

// A snapshot: the handles are collected before the list is made, so nodes appended later don't
// show up in it. The handles stay good only while tree_ is held.
class NodeList final : public Counted<IXMLDOMNodeList> {
public:
    NodeList(Tree tree, std::vector<pugi::xml_node> nodes)
        : tree_(std::move(tree)), nodes_(std::move(nodes)) {}
    HRESULT get_item(LONG index, IXMLDOMNode** node) override {
        // With three nodes, 0 to 2 give a node, while -1 and 3 give null and S_FALSE. Each hit
        // makes a new object over the same data.
        const bool inside = index >= 0 && static_cast<std::size_t>(index) < nodes_.size();
        return giveObject(node, inside ? newNode(tree_, nodes_[static_cast<std::size_t>(index)]) : nullptr);
    }
    HRESULT get_length(LONG* length) override { return give(length, nodes_.size()); }
    HRESULT nextNode(IXMLDOMNode** node) override {
        // The cursor moves only when there is a node to give, so it stops at the size and later
        // calls go on giving null until reset.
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

// A null node has no children and gives an empty list, which is what Attribute relies on.
IXMLDOMNodeList* childrenOf(const Tree& tree, const pugi::xml_node& node) {
    std::vector<pugi::xml_node> children(node.begin(), node.end());
    // Only the last child is tested, so an aside node has to stay behind all its siblings;
    // get_lastChild counts on the same order.
    if (!children.empty() && isAside(children.back())) children.pop_back();
    return new NodeList(tree, std::move(children));
}

// Walks with a single handle and no recursion, so deep documents cost no stack. The element it
// starts from isn't tested, and names are compared as written, prefix and case included.
IXMLDOMNodeList* elementsNamed(const Tree& tree, const pugi::xml_node& from, BSTR name) {
    const std::string wanted = toUtf8(viewOf(name));
    std::vector<pugi::xml_node> found;
    // Next in the document's order, within the element.
    for (pugi::xml_node node = from.first_child(); node;) {
        if (node.type() == pugi::node_element && (wanted == "*" || wanted == node.name()))
            found.push_back(node);
        // Goes down first, else to the next sibling, else up until a parent has one. If from holds
        // b and d, and b holds c, the walk takes b, then c; c has no sibling, so it climbs to b
        // and finds d. After d it climbs to from and ends with a null node. An aside node isn't
        // entered.
        pugi::xml_node next = isAside(node) ? pugi::xml_node() : node.first_child();
        for (; !next && node != from; node = node.parent()) next = node.next_sibling();
        node = next;
    }
    return new NodeList(tree, std::move(found));
}

// Shows an attribute as a node without parent, siblings or children. Writes reach the tree
// although Tree points to a const document, since pugixml handles carry their own mutable pointer.
// element_ is kept for the namespace lookup, because an attribute handle has no way back to its
// element.
class Attribute final : public Counted<IXMLDOMNode> {
public:
    Attribute(Tree tree, pugi::xml_node element, pugi::xml_attribute attribute)
        : tree_(std::move(tree)), element_(element), attribute_(attribute) {}
    HRESULT get_nodeName(BSTR* name) override { return give(name, newString(attribute_.name())); }
    HRESULT get_nodeValue(VARIANT* value) override {
        if (!value) return E_INVALIDARG;
        *value = {.vt = VT_BSTR};
        value->bstrVal = newString(attribute_.value());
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
    HRESULT appendChild(IXMLDOMNode*, IXMLDOMNode**) override { return E_FAIL; }
    HRESULT removeChild(IXMLDOMNode*, IXMLDOMNode**) override { return E_FAIL; }
    HRESULT hasChildNodes(VARIANT_BOOL* result) override { return give(result, VARIANT_FALSE); }
    HRESULT get_text(BSTR* text) override { return give(text, newString(attribute_.value())); }
    HRESULT put_text(BSTR text) override {
        // pugixml copies the string, so the temporary may end with the statement. Attributes::one
        // has ruled out a null handle, which leaves lack of memory as the failure.
        return attribute_.set_value(toUtf8(viewOf(text)).c_str()) ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT get_namespaceURI(BSTR* space) override {
        return giveName(space, namespaceOf(element_, attribute_.name(), true));
    }
    HRESULT get_baseName(BSTR* name) override { return give(name, newString(baseNameOf(attribute_.name()))); }
    HRESULT get_xml(BSTR* text) override {
        return give(text, newString(std::string(attribute_.name()) + "=\"" + attribute_.value() + "\""));
    }
    HRESULT selectNodes(BSTR, IXMLDOMNodeList** list) override { return get_childNodes(list); }
    HRESULT selectSingleNode(BSTR, IXMLDOMNode** node) override {
        return giveObject<IXMLDOMNode>(node, nullptr);
    }

private:
    bool answersTo(REFIID id) const override { return id == IID_IXMLDOMNode; }

    Tree tree_;
    pugi::xml_node element_;
    pugi::xml_attribute attribute_;
};

// A live view, unlike NodeList: each call reads the element anew, so attributes added in the
// meantime are counted and found.
class Attributes final : public Counted<IXMLDOMNamedNodeMap> {
public:
    Attributes(Tree tree, pugi::xml_node node) : tree_(std::move(tree)), node_(node) {}
    HRESULT getNamedItem(BSTR name, IXMLDOMNode** node) override {
        return one(node_.attribute(toUtf8(viewOf(name)).c_str()), node);
    }
    HRESULT get_item(LONG index, IXMLDOMNode** node) override {
        // Attributes form a linked list, so index n takes n steps. A negative index starts at
        // null; with two attributes, index 5 reaches null after two steps and stops.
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
        return giveObject<IXMLDOMNode>(node, attribute ? new Attribute(tree_, node_, attribute) : nullptr);
    }

    Tree tree_;
    pugi::xml_node node_;
};

/// By it the document's own nodes are known among others.
struct Place {
    Tree tree_;
    // A handle into tree_, valid only as long as that tree lives, so the two must be changed
    // together, as Document::take does.
    pugi::xml_node node_;

protected:
    Place(Tree tree, pugi::xml_node node) : tree_(std::move(tree)), node_(node) {}
    ~Place() = default;
};

/// What elements, texts and the document have in common.
template <class Interface>
class Node : public Counted<Interface>, public Place {
public:
    Node(Tree tree, pugi::xml_node node) : Place(std::move(tree), node) {}

    HRESULT get_nodeName(BSTR* name) override {
        switch (node_.type()) {
            case pugi::node_element:
                return give(name, newString(node_.name()));
            case pugi::node_cdata:
                return give(name, newString("#cdata-section"));
            case pugi::node_pcdata:
                return give(name, newString("#text"));
            default:
                return give(name, newString("#document"));
        }
    }
    HRESULT get_nodeValue(VARIANT* value) override {
        if (!value) return E_INVALIDARG;
        const bool text = node_.type() == pugi::node_pcdata || node_.type() == pugi::node_cdata;
        *value = {.vt = text ? VT_BSTR : VT_NULL};
        if (text) value->bstrVal = newString(node_.value());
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
    HRESULT get_lastChild(IXMLDOMNode** node) override {
        const pugi::xml_node last = node_.last_child();
        // one() would turn an aside last child into null; stepping back first gives the last child
        // that callers may see, or null if there is no other.
        return one(isAside(last) ? last.previous_sibling() : last, node);
    }
    HRESULT get_previousSibling(IXMLDOMNode** node) override {
        // An aside parent is hidden, so the neighbours it holds mustn't show as siblings either.
        return one(isAside(node_.parent()) ? pugi::xml_node() : node_.previous_sibling(), node);
    }
    HRESULT get_nextSibling(IXMLDOMNode** node) override {
        return one(isAside(node_.parent()) ? pugi::xml_node() : node_.next_sibling(), node);
    }
    HRESULT get_attributes(IXMLDOMNamedNodeMap** attributes) override {
        const bool element = node_.type() == pugi::node_element;
        return giveObject<IXMLDOMNamedNodeMap>(attributes, element ? new Attributes(tree_, node_) : nullptr);
    }
    HRESULT appendChild(IXMLDOMNode* child, IXMLDOMNode** appended) override {
        return move(child, appended, [&](const pugi::xml_node& its) { return appendNode(node_, its); });
    }
    HRESULT removeChild(IXMLDOMNode* child, IXMLDOMNode** removed) override {
        return move(child, removed, [&](const pugi::xml_node& its) { return removeNode(node_, its); });
    }
    HRESULT hasChildNodes(VARIANT_BOOL* result) override {
        const pugi::xml_node first = node_.first_child();
        return give(result, first && !isAside(first) ? VARIANT_TRUE : VARIANT_FALSE);
    }
    HRESULT get_text(BSTR* text) override { return give(text, newString(textBelow(node_))); }
    HRESULT put_text(BSTR text) override {
        if (node_.type() == pugi::node_document) return E_FAIL;
        if (node_.type() != pugi::node_element)
            return node_.set_value(toUtf8(viewOf(text)).c_str()) ? S_OK : E_OUTOFMEMORY;
        // Others may still hold the children.
        while (const pugi::xml_node child = node_.first_child())
            if (!removeNode(node_, child)) return E_OUTOFMEMORY;
        // By now the element is empty, so the new text becomes its only child. Even an empty
        // string leaves a text child, one without content.
        return appendNode(node_, newText(node_, toUtf8(viewOf(text)))) ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT get_namespaceURI(BSTR* space) override {
        const bool element = node_.type() == pugi::node_element;
        return giveName(space, element ? namespaceOf(node_, node_.name()) : std::string_view());
    }
    HRESULT get_baseName(BSTR* name) override { return giveName(name, baseNameOf(node_.name())); }
    HRESULT get_xml(BSTR* text) override { return give(text, newString(toXml(node_))); }

    HRESULT selectNodes(BSTR query, IXMLDOMNodeList** list) override {
        std::vector<pugi::xml_node> found;
        // Returning true keeps the walk going to the last match; selectSingleNode returns false to
        // end it at the first.
        const HRESULT result = select(query, [&](const pugi::xml_node& node) {
            found.push_back(node);
            return true;
        });
        // A bad pattern leaves the caller's pointer untouched. A good one without a match gives an
        // empty list and S_OK, where selectSingleNode gives null and S_FALSE.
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
        return giveObject<IXMLDOMNode>(node, found && !isAside(found) ? newNode(tree_, found) : nullptr);
    }

private:
    template <class Move>
    static HRESULT move(IXMLDOMNode* child, IXMLDOMNode** result, Move move) {
        // IXMLDOMNode isn't derived from Place, so it takes a dynamic cast to get across. It
        // yields null for a null child, an Attribute or another implementation's node, and these
        // are refused.
        const auto* const place = dynamic_cast<Place*>(child);
        if (!place || !move(place->node_)) return E_INVALIDARG;
        if (!result) return S_OK;
        // The result is the very object passed in, so the caller's second pointer needs a
        // reference of its own. Its handle isn't updated and has to stay valid across the move.
        child->AddRef();
        return give(result, child);
    }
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
        // A missing attribute gives VT_NULL and S_FALSE, an empty one an empty string and S_OK, so
        // callers can tell them apart.
        const pugi::xml_attribute attribute = node_.attribute(toUtf8(viewOf(name)).c_str());
        *value = {.vt = attribute ? VT_BSTR : VT_NULL};
        if (attribute) value->bstrVal = newString(attribute.value());
        return attribute ? S_OK : S_FALSE;
    }
    HRESULT setAttribute(BSTR name, VARIANT value) override {
        if (value.vt != VT_BSTR || viewOf(name).empty()) return E_INVALIDARG;
        const std::string named = toUtf8(viewOf(name));
        pugi::xml_attribute attribute = node_.attribute(named.c_str());
        // Appended only if absent, so setting a name again replaces its value in place. If
        // appending fails the handle stays null, and set_value on a null handle returns false.
        if (!attribute) attribute = node_.append_attribute(named.c_str());
        return attribute.set_value(toUtf8(viewOf(value.bstrVal)).c_str()) ? S_OK : E_OUTOFMEMORY;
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
        // This getter makes an Element directly and bypasses one(), so it has to rule out the
        // aside node itself.
        const pugi::xml_node root = tree_->document_element();
        return giveObject<IXMLDOMElement>(element,
                                          root && !isAside(root) ? new Element(tree_, root) : nullptr);
    }
    HRESULT getElementsByTagName(BSTR name, IXMLDOMNodeList** list) override {
        return giveObject(list, elementsNamed(tree_, node_, name));
    }

    HRESULT createNode(VARIANT type, BSTR name, BSTR space, IXMLDOMNode** node) override {
        // vt comes first because lVal means something only for VT_I4. An element needs a name; a
        // text ignores name and space.
        if (type.vt != VT_I4 || (type.lVal == NODE_ELEMENT && viewOf(name).empty())) return E_INVALIDARG;
        if (type.lVal == NODE_ELEMENT)
            return one(newElement(node_, toUtf8(viewOf(name)), toUtf8(viewOf(space))), node);
        return type.lVal == NODE_TEXT ? one(newText(node_, ""), node) : E_INVALIDARG;
    }

    HRESULT load(VARIANT source, VARIANT_BOOL* loaded) override {
        if (source.vt != VT_BSTR || !source.bstrVal) return E_INVALIDARG;
        std::ifstream file(hostPath(source.bstrVal), std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        // Reading through istreambuf_iterator leaves the stream's state alone, so file is false
        // here only if it couldn't be opened. An empty file still goes to readXml.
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
            // message_ is empty when the file couldn't be opened, since readXml didn't run and the
            // previous load cleared it.
            const std::string what = message_.empty() ? ": can't be read" : ":" + message_;
            OutputDebugStringW((std::u16string(name) + toUtf16(what)).c_str());
        }
        const HRESULT result = read ? S_OK : S_FALSE;
        // After a failure the document is empty, rather than still showing what it held before.
        if (!read) read = std::make_shared<pugi::xml_document>();
        // Taken before the move, as read is null afterwards. Assigning tree_ then drops this
        // object's hold on the old tree, which is freed unless other objects still share it.
        node_ = *read;
        tree_ = std::move(read);
        message_.clear();
        return result;
    }

    std::string message_;
};

// The node must not be null, which callers check first. The class chosen here fixes which
// interfaces the object answers to.
IXMLDOMNode* newNode(const Tree& tree, const pugi::xml_node& node) {
    if (node.type() == pugi::node_element) return new Element(tree, node);
    return new Text(tree, node);
}

// Initializing this constant is what registers the class. The new document starts with one
// reference and QueryInterface adds the caller's. Release then drops the first, so a refused
// interface destroys the document at once and an accepted one leaves the caller as sole owner.
const bool offered = offerClass(CLSID_DOMDocument, [](REFIID id, void** object) {
    auto* const document = new Document(std::make_shared<pugi::xml_document>());
    const HRESULT result = document->QueryInterface(id, object);
    document->Release();
    return result;
});

}  // namespace
