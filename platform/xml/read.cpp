/*
 * Turns the bytes of an XML document into a pugixml tree, or into a message that begins with a
 * line and column. The text is first brought to UTF-8 where its opening bytes or its declaration
 * tell how, then parsed leniently, and the finished tree is walked for faults that the parser
 * tolerates. Places in messages are looked up in the text that was handed to the parser, so
 * conversion has to come before parsing.
 */
#include "xml/read.h"

#include <iconv.h>
#include <algorithm>
#include <optional>
#include <vector>

#include "kernel/text.h"

namespace platform {
namespace {

// Keeps every later walk over the tree within the stack.
constexpr int kDeepest = 256;

/// UTF-16 text, told by its mark or by the zero beside the first "<", in UTF-8; anything else as it is.
std::string narrowed(std::string_view bytes) {
    // Past the end this gives a blank, which none of the tests below look for, so an input of no
    // byte or one byte comes back as it is.
    const auto at = [&](std::size_t place) {
        return place < bytes.size() ? static_cast<unsigned char>(bytes[place]) : 0x20u;
    };
    const bool low = (at(0) == 0xFF && at(1) == 0xFE) || (at(0) == '<' && at(1) == 0);
    const bool high = (at(0) == 0xFE && at(1) == 0xFF) || (at(0) == 0 && at(1) == '<');
    if (!low && !high) return std::string(bytes);
    std::u16string wide;
    // For low order the second byte of a pair is the upper half: 3C 00 becomes 0x003C. An odd byte
    // at the end is dropped.
    for (std::size_t place = 0; place + 1 < bytes.size(); place += 2)
        wide += static_cast<char16_t>(at(place + (low ? 1 : 0)) << 8 | at(place + (low ? 0 : 1)));
    return toUtf8(wide);
}

/// What the document's first line says, as "windows-1250".
std::string namedEncoding(std::string_view bytes) {
    if (!bytes.starts_with("<?xml")) return {};
    const std::string_view line = bytes.substr(0, bytes.find("?>"));
    // Without the word "encoding" the inner search gives npos, the outer one then finds nothing
    // either, and the result is empty.
    const std::size_t begin = line.find_first_of("'\"", line.find("encoding"));
    if (begin == line.npos) return {};
    return std::string(line.substr(begin + 1, line.find(line[begin], begin + 1) - begin - 1));
}

/// Text in an encoding of the host's, in UTF-8; none when it can't be that.
std::optional<std::string> converted(std::string_view bytes, const std::string& encoding) {
    // Whoever names a UTF may have changed the text's form and left the name.
    if (encoding.empty() || equalNoCase(toUtf16(encoding.substr(0, 3)), u"utf")) return std::nullopt;
    const iconv_t state = iconv_open("UTF-8", encoding.c_str());
    if (state == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
    // A UTF-8 character takes at most four bytes, hence the factor. If the room ran out all the
    // same, iconv would fail and the text would be refused.
    std::string source(bytes), text(bytes.size() * 4, '\0');
    char *from = source.data(), *to = text.data();
    std::size_t left = source.size(), room = text.size();
    const bool whole = iconv(state, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
    iconv_close(state);
    text.resize(text.size() - room);
    // The name was read from single bytes, so an encoding in which those bytes no longer spell the
    // declaration can't be the right one.
    if (!whole || !text.starts_with("<?xml")) return std::nullopt;
    return text;
}

// Both numbers count from 1, the column in bytes: offset 5 in "<a>\n<b" gives "2:2: ". A negative
// offset counts as 0 and gives "1:1: ".
std::string placeIn(std::string_view text, std::ptrdiff_t offset) {
    const std::string_view before =
        text.substr(0, static_cast<std::size_t>(std::max<std::ptrdiff_t>(offset, 0)));
    const std::size_t line = before.rfind('\n');
    return std::to_string(std::count(before.begin(), before.end(), '\n') + 1) + ":" +
           std::to_string(before.size() - (line == std::string_view::npos ? 0 : line + 1) + 1) + ": ";
}

struct Fault {
    pugi::xml_node node;
    const char* what = nullptr;
};

// Names are compared as written, prefix included. Sorting brings equal ones side by side.
bool hasTwins(const pugi::xml_node& node) {
    const pugi::xml_attribute first = node.first_attribute();
    if (!first || !first.next_attribute()) return false;
    std::vector<std::string_view> names;
    for (const pugi::xml_attribute& attribute : node.attributes()) names.push_back(attribute.name());
    std::sort(names.begin(), names.end());
    return std::adjacent_find(names.begin(), names.end()) != names.end();
}

/// What the parser lets pass although it makes a document ill-formed.
Fault faultBelow(const pugi::xml_node& node, int depth) {
    for (const pugi::xml_node& child : node.children()) {
        // The outermost element has depth 1, so a node at depth 257 is refused. Testing before the
        // descent also bounds this recursion.
        if (depth > kDeepest) return {child, "elements are nested too deep"};
        if (hasTwins(child)) return {child, "an attribute is given twice"};
        if (const Fault fault = faultBelow(child, depth + 1); fault.what) return fault;
    }
    return {};
}

// parse_default keeps no comments, declaration or doctype in the tree, so a child here that is no
// element is text.
Fault faultOf(const pugi::xml_document& document) {
    pugi::xml_node root;
    for (const pugi::xml_node& child : document.children()) {
        if (child.type() != pugi::node_element)
            return {child, "there is text outside the document's element"};
        if (root) return {child, "a document has one outermost element"};
        root = child;
    }
    return root ? faultBelow(document, 1) : Fault{document, "the document has no element"};
}

}  // namespace

std::shared_ptr<pugi::xml_document> readXml(std::string_view bytes, std::string& message, bool isUtf8) {
    std::string text = isUtf8 ? std::string(bytes) : narrowed(bytes);
    isUtf8 |= text.size() != bytes.size();
    if (!isUtf8)
        if (auto known = converted(bytes, namedEncoding(bytes))) {
            text = std::move(*known);
            isUtf8 = true;
        }
    auto document = std::make_shared<pugi::xml_document>();
    // As a fragment, input with no element or with several passes the parser and faultOf can name
    // the trouble. load_buffer works on its own copy, so text is still intact for placeIn.
    const pugi::xml_parse_result result =
        document->load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_fragment,
                              isUtf8 ? pugi::encoding_utf8 : pugi::encoding_auto);
    if (!result) {
        message = placeIn(text, result.offset) + result.description();
        return nullptr;
    }
    const Fault fault = faultOf(*document);
    if (!fault.what) return document;
    message = placeIn(text, fault.node.offset_debug()) + fault.what;
    return nullptr;
}

}  // namespace platform
