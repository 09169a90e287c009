#include "exchange/print_schema.h"

#include <algorithm>

namespace {
constexpr WCHAR kFramework[] = u"http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework";
constexpr WCHAR kKeywords[] = u"http://schemas.microsoft.com/windows/2003/08/printing/printschemakeywords";

class CountedText {
public:
    CountedText() = default;
    explicit CountedText(std::u16string_view from)
        : text(SysAllocStringLen(from.data(), static_cast<UINT>(from.size()))) {}
    ~CountedText() { SysFreeString(text); }
    CountedText(const CountedText&) = delete;
    CountedText& operator=(const CountedText&) = delete;
    operator BSTR() const { return text; }
    BSTR* receive() { return &text; }
    std::u16string_view view() const {
        return text ? std::u16string_view(text, SysStringLen(text)) : std::u16string_view();
    }

private:
    BSTR text = nullptr;
};

bool isElement(const XmlNode& node, std::u16string_view kind) {
    CountedText space, name;
    node.get()->get_namespaceURI(space.receive());
    node.get()->get_baseName(name.receive());
    return name.view() == kind && space.view() == kFramework;
}

std::u16string namespaceAt(XmlNode node, std::u16string_view prefix) {
    const std::u16string declaration = u"xmlns:" + std::u16string(prefix);
    for (; node; node = node.parent())
        if (auto found = node.attribute(declaration)) return *std::move(found);
    return {};
}

/// Whether the node's attribute "name" says so; any namespace will do when none is asked for.
bool isNamed(const XmlNode& node, std::u16string_view name, std::u16string_view space = {}) {
    const std::u16string full = node.attribute(u"name").value_or(u"");
    const std::size_t colon = std::min(full.find(u':'), full.size());
    const std::u16string_view local = std::u16string_view(full).substr(colon == full.size() ? 0 : colon + 1);
    return local == name &&
           (space.empty() || namespaceAt(node, std::u16string_view(full).substr(0, colon)) == space);
}

XmlNode childOf(const XmlNode& parent, std::u16string_view kind, std::u16string_view name,
                std::u16string_view space = {}) {
    for (const XmlNode& child : parent.children())
        if (isElement(child, kind) && isNamed(child, name, space)) return child;
    return {};
}

void setAttribute(const XmlNode& node, std::u16string_view name, std::u16string_view value) {
    void* element = nullptr;
    if (node.get()->QueryInterface(IID_IXMLDOMElement, &element) != S_OK) return;
    const CountedText text(value);
    VARIANT variant{.vt = VT_BSTR};
    variant.bstrVal = text;
    static_cast<IXMLDOMElement*>(element)->setAttribute(CountedText(name), variant);
    static_cast<IXMLDOMElement*>(element)->Release();
}

/// A prefix for values, declared here unless it is around.
void declare(const XmlNode& node, std::u16string_view prefix, std::u16string_view space) {
    if (namespaceAt(node, prefix) != space) setAttribute(node, u"xmlns:" + std::u16string(prefix), space);
}
}  // namespace

XmlNode PrintSchemaHelper::feature(std::u16string_view name) const {
    IXMLDOMElement* root = nullptr;
    return document.get_documentElement(&root) == S_OK ? childOf(XmlNode(root), u"Feature", name, kKeywords)
                                                       : XmlNode();
}

XmlNode PrintSchemaHelper::option(std::u16string_view wanted, std::u16string_view name) const {
    return childOf(feature(wanted), u"Option", name, kMakerSchema);
}

void PrintSchemaHelper::remove(const XmlNode& node) const {
    if (const XmlNode parent = node.parent()) parent.get()->removeChild(node.get(), nullptr);
}

/// With the prefix that the parent has.
XmlNode PrintSchemaHelper::make(const XmlNode& parent, std::u16string_view kind) const {
    const std::u16string around = parent.name();
    const std::size_t colon = around.find(u':');
    const std::u16string name =
        (colon == around.npos ? u"" : around.substr(0, colon + 1)) + std::u16string(kind);
    IXMLDOMNode* made = nullptr;
    if (document.createNode({.vt = VT_I4, .lVal = NODE_ELEMENT}, CountedText(name), CountedText(kFramework),
                            &made) != S_OK)
        return {};
    XmlNode node(made);
    parent.get()->appendChild(made, nullptr);
    return node;
}

void PrintSchemaHelper::setDisplayName(const XmlNode& option, std::u16string_view name) const {
    XmlNode property = childOf(option, u"Property", u"DisplayName", kKeywords);
    if (!property && (property = make(option, u"Property"))) {
        declare(property, u"psk", kKeywords);
        setAttribute(property, u"name", u"psk:DisplayName");
    }
    if (!property) return;
    const XmlNodes values = property.children();
    const auto found =
        std::ranges::find_if(values, [](const XmlNode& one) { return isElement(one, u"Value"); });
    const XmlNode value = found == values.end() ? make(property, u"Value") : *found;
    if (!value) return;
    declare(value, u"xsi", u"http://www.w3.org/2001/XMLSchema-instance");
    declare(value, u"xsd", u"http://www.w3.org/2001/XMLSchema");
    setAttribute(value, u"xsi:type", u"xsd:string");
    value.get()->put_text(CountedText(name));
}
