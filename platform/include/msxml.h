// The platform's XML documents. Blanks between elements are no nodes; queries are the platform's XSL
// patterns.
#pragma once

#include <oleauto.h>

enum DOMNodeType {
    NODE_INVALID = 0,
    NODE_ELEMENT = 1,
    NODE_ATTRIBUTE = 2,
    NODE_TEXT = 3,
    NODE_CDATA_SECTION = 4,
    NODE_PROCESSING_INSTRUCTION = 7,
    NODE_COMMENT = 8,
    NODE_DOCUMENT = 9
};

struct IXMLDOMNodeList;
struct IXMLDOMNamedNodeMap;
struct IXMLDOMDocument;
struct IXMLDOMElement;

inline constexpr CLSID CLSID_DOMDocument = {
    0x2933BF90, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
inline constexpr IID IID_IXMLDOMNode = {
    0x2933BF80, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
inline constexpr IID IID_IXMLDOMDocument = {
    0x2933BF81, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
inline constexpr IID IID_IXMLDOMNodeList = {
    0x2933BF82, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
inline constexpr IID IID_IXMLDOMNamedNodeMap = {
    0x2933BF83, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};
inline constexpr IID IID_IXMLDOMElement = {
    0x2933BF86, 0x7B36, 0x11D2, {0xB2, 0x0E, 0x00, 0xC0, 0x4F, 0x98, 0x3E, 0x60}};

struct IXMLDOMNode : IUnknown {
    virtual HRESULT get_nodeName(BSTR* name) = 0;
    virtual HRESULT get_nodeValue(VARIANT* value) = 0;
    virtual HRESULT get_nodeType(DOMNodeType* type) = 0;
    virtual HRESULT get_parentNode(IXMLDOMNode** node) = 0;
    virtual HRESULT get_childNodes(IXMLDOMNodeList** list) = 0;
    virtual HRESULT get_firstChild(IXMLDOMNode** node) = 0;
    virtual HRESULT get_lastChild(IXMLDOMNode** node) = 0;
    virtual HRESULT get_previousSibling(IXMLDOMNode** node) = 0;
    virtual HRESULT get_nextSibling(IXMLDOMNode** node) = 0;
    virtual HRESULT get_attributes(IXMLDOMNamedNodeMap** attributes) = 0;
    virtual HRESULT appendChild(IXMLDOMNode* child, IXMLDOMNode** appended) = 0;
    virtual HRESULT removeChild(IXMLDOMNode* child, IXMLDOMNode** removed) = 0;
    virtual HRESULT hasChildNodes(VARIANT_BOOL* result) = 0;
    virtual HRESULT get_text(BSTR* text) = 0;
    virtual HRESULT put_text(BSTR text) = 0;
    virtual HRESULT get_namespaceURI(BSTR* space) = 0;
    virtual HRESULT get_baseName(BSTR* name) = 0;
    virtual HRESULT get_xml(BSTR* text) = 0;
    virtual HRESULT selectNodes(BSTR query, IXMLDOMNodeList** list) = 0;
    virtual HRESULT selectSingleNode(BSTR query, IXMLDOMNode** node) = 0;

protected:
    ~IXMLDOMNode() = default;
};
struct IXMLDOMNodeList : IUnknown {
    virtual HRESULT get_item(LONG index, IXMLDOMNode** node) = 0;
    virtual HRESULT get_length(LONG* length) = 0;
    virtual HRESULT nextNode(IXMLDOMNode** node) = 0;
    virtual HRESULT reset() = 0;

protected:
    ~IXMLDOMNodeList() = default;
};
struct IXMLDOMNamedNodeMap : IUnknown {
    virtual HRESULT getNamedItem(BSTR name, IXMLDOMNode** node) = 0;
    virtual HRESULT get_item(LONG index, IXMLDOMNode** node) = 0;
    virtual HRESULT get_length(LONG* length) = 0;

protected:
    ~IXMLDOMNamedNodeMap() = default;
};
struct IXMLDOMElement : IXMLDOMNode {
    virtual HRESULT get_tagName(BSTR* name) = 0;
    virtual HRESULT getAttribute(BSTR name, VARIANT* value) = 0;
    virtual HRESULT setAttribute(BSTR name, VARIANT value) = 0;
    virtual HRESULT getElementsByTagName(BSTR name, IXMLDOMNodeList** list) = 0;

protected:
    ~IXMLDOMElement() = default;
};
struct IXMLDOMDocument : IXMLDOMNode {
    virtual HRESULT get_documentElement(IXMLDOMElement** element) = 0;
    virtual HRESULT getElementsByTagName(BSTR name, IXMLDOMNodeList** list) = 0;
    /// An element or a text, by its DOMNodeType.
    virtual HRESULT createNode(VARIANT type, BSTR name, BSTR space, IXMLDOMNode** node) = 0;
    virtual HRESULT load(VARIANT source, VARIANT_BOOL* loaded) = 0;
    virtual HRESULT loadXML(BSTR text, VARIANT_BOOL* loaded) = 0;
    virtual HRESULT put_async(VARIANT_BOOL async) = 0;

protected:
    ~IXMLDOMDocument() = default;
};
