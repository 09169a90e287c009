// A node of an XML document: the one reader under everything that takes its data from XML files.
#pragma once

#include <msxml.h>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class XmlNode;
using XmlNodes = std::vector<XmlNode>;

/// Empty nodes answer every question with nothing, so that a missing element needs no test of its own.
class XmlNode {
public:
    XmlNode() = default;
    /// Takes over the caller's reference.
    explicit XmlNode(IXMLDOMNode* taken) : node(taken) {}
    XmlNode(const XmlNode& other) : node(other.node) {
        if (node) node->AddRef();
    }
    XmlNode(XmlNode&& other) noexcept : node(std::exchange(other.node, nullptr)) {}
    XmlNode& operator=(XmlNode other) noexcept {
        std::swap(node, other.node);
        return *this;
    }
    ~XmlNode() {
        if (node) node->Release();
    }
    explicit operator bool() const { return node != nullptr; }
    /// For changes; still this object's.
    IXMLDOMNode* get() const { return node; }

    std::u16string name() const;
    /// All text below the node, without blanks around it.
    std::u16string text() const;
    /// What the node's first child holds, when that is a text.
    std::optional<std::u16string> value() const;
    /// The whole number that the text begins with; 0 without one.
    int number() const;
    std::optional<std::u16string> attribute(std::u16string_view name) const;

    /// The elements right below, without comments.
    XmlNodes children() const;
    XmlNodes children(std::u16string_view name) const;
    XmlNode child(std::u16string_view name) const;
    std::u16string childText(std::u16string_view name) const { return child(name).text(); }
    int childNumber(std::u16string_view name) const { return child(name).number(); }
    XmlNode parent() const;

    /// By one of the platform's patterns, which name elements exactly: "//macros/macro".
    XmlNodes query(std::u16string_view pattern) const;
    XmlNode first(std::u16string_view pattern) const;

private:
    IXMLDOMNode* node = nullptr;
};

/// The document in a file; an empty node when it can't be read. Needs a ComApartment on this thread.
XmlNode loadXml(std::u16string_view path);

/// Lets its thread use components of the system.
class ComApartment {
public:
    ComApartment() : result(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED)) {}
    ~ComApartment() {
        if (result >= 0) CoUninitialize();
    }
    ComApartment(const ComApartment&) = delete;
    ComApartment& operator=(const ComApartment&) = delete;
    /// Somebody may have opened it in the other threading model: that serves as well.
    bool isOpen() const { return result >= 0 || result == RPC_E_CHANGED_MODE; }

private:
    HRESULT result;
};
