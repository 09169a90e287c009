// Print capabilities and tickets: the XML documents in which programs read what a printer can do, and what a
// document asks for. Features hold options, both named by attributes whose prefixes stand for namespaces.
#pragma once

#include <msxml.h>
#include <string_view>

#include "rules/description/xml_node.h"

/// The namespace of the maker's own options.
inline constexpr WCHAR kMakerSchema[] = u"urn:quorvane:printing:keywords";

class PrintSchemaHelper {
public:
    /// The document stays the caller's.
    explicit PrintSchemaHelper(IXMLDOMDocument& document) : document(document) {}

    /// One that all printers have. Empty nodes stand for what the document doesn't have.
    XmlNode feature(std::u16string_view name) const;
    /// An option of the maker's.
    XmlNode option(std::u16string_view feature, std::u16string_view name) const;
    void remove(const XmlNode& node) const;
    /// What people read for it.
    void setDisplayName(const XmlNode& option, std::u16string_view name) const;

private:
    XmlNode make(const XmlNode& parent, std::u16string_view kind) const;

    IXMLDOMDocument& document;
};
