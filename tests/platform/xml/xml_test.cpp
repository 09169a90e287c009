/*
 * Drives the DOM interfaces of msxml.h through COM, as a client program would, and checks loading,
 * patterns, tree edits, namespaces and error messages. Each test gets its own document from the
 * fixture, fills it from a file or a string, and then reads nodes and lists through raw
 * out-pointers. A reference received that way is handed to an Owned or released by the loop that
 * fetched it, while strings travel as Text. The document has to be released before COM is shut
 * down. The cases about error messages call readXml directly, since the message is what they
 * compare.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <msxml.h>

#include <fstream>
#include <memory>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "xml/read.h"

using namespace platform;
using ::testing::ElementsAre;

namespace {

// Gives back one COM reference where unique_ptr would otherwise call delete. unique_ptr doesn't
// call its deleter for a null pointer, so Release needs no check here.
template <class Interface>
struct Releaser {
    void operator()(Interface* object) const { object->Release(); }
};
// Takes over the reference an out-parameter already carries and adds none of its own, so a merely
// borrowed pointer must not be wrapped.
template <class Interface>
using Owned = std::unique_ptr<Interface, Releaser<Interface>>;

/// A counted text as an argument, or taken from a result.
class Text {
public:
    explicit Text(std::u16string_view text)
        : text_(SysAllocStringLen(text.data(), static_cast<UINT>(text.size()))) {}
    Text() = default;
    // A copy would free the same string a second time.
    Text(const Text&) = delete;
    ~Text() { SysFreeString(text_); }
    // Lends the string without giving it up. A temporary Text used as an argument lives until the
    // whole call expression ends, so the callee can read it throughout.
    operator BSTR() const { return text_; }
    // The callee overwrites the slot without freeing what was there, so hand it out only while the
    // Text is still empty.
    BSTR* out() { return &text_; }
    // The length comes from the BSTR itself, not from a terminator. Null reads "(none)" and an
    // allocated empty string reads "", which lets a test tell a missing value from an empty one.
    std::string get() const { return text_ ? toUtf8({text_, SysStringLen(text_)}) : "(none)"; }

private:
    BSTR text_ = nullptr;
};

std::string textOf(IXMLDOMNode* node) {
    Text text;
    return node && node->get_text(text.out()) == S_OK ? text.get() : "(none)";
}
std::string nameOf(IXMLDOMNode* node) {
    Text text;
    return node && node->get_nodeName(text.out()) == S_OK ? text.get() : "(none)";
}
// Reads from the list's current position to its end, so a second reading needs reset() first. Each
// node is released in the loop's step, after its text was taken.
std::vector<std::string> textsOf(IXMLDOMNodeList* list) {
    std::vector<std::string> texts;
    for (IXMLDOMNode* node = nullptr; list->nextNode(&node) == S_OK; node->Release())
        texts.push_back(textOf(node));
    return texts;
}

// The innermost name mixes text, an element, an entity and a CDATA section: "in", "n", "er & " and
// "<x>" have to join to "inner & <x>". The blanks around TELRO and the comment before it are there
// to be dropped.
constexpr std::u16string_view kHelper =
    uR"(<?xml version="1.0" encoding="UTF-8"?>
<!-- who speaks -->
<device>
  <software>
    <component><name>Other</name></component>
    <component kind="x" empty=""><!-- first --> <name> TELRO </name>
      <helper>
        <events><event>a</event><event>b</event></events>
        <group><name>outer</name><group><name>in<b>n</b>er &amp; <![CDATA[<x>]]></name></group></group>
      </helper>
    </component>
  </software>
</device>)";

class Xml : public ::testing::Test {
protected:
    void SetUp() override {
        // S_FALSE means COM was already initialized on this thread. That is a success too and also
        // needs its CoUninitialize, hence the comparison with 0 and not with S_OK.
        ASSERT_GE(CoInitialize(nullptr), 0);
        IXMLDOMDocument* made = nullptr;
        ASSERT_EQ(CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument,
                                   reinterpret_cast<void**>(&made)),
                  S_OK);
        document.reset(made);
    }
    void TearDown() override {
        // The member itself is destroyed only after TearDown, which would be too late: its Release
        // has to run while COM is still up.
        document.reset();
        CoUninitialize();
    }

    HRESULT load(const std::string& bytes) {
        // The temporary stream is closed at the end of this statement, so the bytes are on disk
        // before they are loaded. Loading then spells the name in capitals, which makes each load
        // check that case doesn't matter in paths.
        std::ofstream(hostPath(u"C:\\helper.xml"), std::ios::binary) << bytes;
        return loadPath(u"C:\\HELPER.xml");
    }
    HRESULT loadPath(std::u16string_view path) {
        const Text text(path);
        VARIANT source{.vt = VT_BSTR};
        // The VARIANT only borrows the string. Text frees it, so clearing the VARIANT as well
        // would free it twice.
        source.bstrVal = text;
        VARIANT_BOOL loaded = VARIANT_FALSE;
        const HRESULT result = document->load(source, &loaded);
        EXPECT_EQ(loaded == VARIANT_TRUE, result == S_OK);
        return result;
    }
    // No match has to be S_FALSE with a null node. A refused pattern returns an error instead and
    // fails the expectation, so it can't pass for "nothing found".
    static Owned<IXMLDOMNode> single(IXMLDOMNode* from, std::u16string_view query) {
        IXMLDOMNode* node = nullptr;
        const HRESULT result = from->selectSingleNode(Text(query), &node);
        EXPECT_EQ(result, node ? S_OK : S_FALSE);
        return Owned<IXMLDOMNode>(node);
    }
    // "(failed)" marks a refused pattern, whereas a valid one without matches gives an empty
    // vector.
    static std::vector<std::string> all(IXMLDOMNode* from, std::u16string_view query) {
        IXMLDOMNodeList* list = nullptr;
        if (from->selectNodes(Text(query), &list) != S_OK) return {"(failed)"};
        return textsOf(Owned<IXMLDOMNodeList>(list).get());
    }

    Owned<IXMLDOMDocument> document;
};

}  // namespace

TEST_F(Xml, PatternsSelectInTheDocumentsOrder) {
    std::filesystem::create_directories(hostPath(u"C:\\"));
    ASSERT_EQ(load(toUtf8(kHelper)), S_OK);
    // $ieq$ ignores case, so "Telro" finds TELRO once its blanks are trimmed. The plain = below
    // keeps case and finds nothing.
    const auto component = single(document.get(), u"device/software/component[name $ieq$ \"Telro\"]");
    ASSERT_TRUE(component);
    EXPECT_FALSE(single(document.get(), u"device/software/component[name = 'Telro']"));
    EXPECT_THAT(all(component.get(), u"//helper/events/event"), ElementsAre("a", "b"));
    EXPECT_THAT(all(component.get(), u"helper//name"), ElementsAre("outer", "inner & <x>"));
    // The inner name lies below both groups and can be reached through either, yet it must be
    // listed once.
    EXPECT_THAT(all(component.get(), u"helper//group//name"), ElementsAre("outer", "inner & <x>"));
    EXPECT_THAT(all(component.get(), u"name"), ElementsAre("TELRO"));
    EXPECT_THAT(all(component.get(), u"Name"), ElementsAre());
    for (const char16_t* bad : {u"", u"a[", u"a[b $ieq$ c]", u"a/", u"a|b", u"a()"})
        EXPECT_THAT(all(component.get(), bad), ElementsAre("(failed)")) << toUtf8(bad);
}

TEST_F(Xml, BlanksAndCommentsAreNoNodes) {
    ASSERT_EQ(load(toUtf8(kHelper)), S_OK);
    const auto component = single(document.get(), u"//component[name $ieq$ 'telro']");
    IXMLDOMNode* child = nullptr;
    ASSERT_EQ(component->get_firstChild(&child), S_OK);
    const Owned<IXMLDOMNode> name(child);
    EXPECT_EQ(nameOf(name.get()), "name");
    // Left uninitialized on purpose: the call has to write VT_NULL even though it answers S_FALSE.
    VARIANT value;
    EXPECT_EQ(name->get_nodeValue(&value), S_FALSE);
    EXPECT_EQ(value.vt, VT_NULL);
    ASSERT_EQ(name->get_nextSibling(&child), S_OK);
    const Owned<IXMLDOMNode> helper(child);
    EXPECT_EQ(nameOf(helper.get()), "helper");
    // child still holds the pointer to helper here, so the null expected next shows that the call
    // clears its result at the end of the siblings.
    EXPECT_EQ(helper->get_nextSibling(&child), S_FALSE);
    EXPECT_EQ(child, nullptr);

    IXMLDOMNamedNodeMap* map = nullptr;
    ASSERT_EQ(component->get_attributes(&map), S_OK);
    const Owned<IXMLDOMNamedNodeMap> attributes(map);
    ASSERT_EQ(attributes->getNamedItem(Text(u"kind"), &child), S_OK);
    EXPECT_EQ(textOf(Owned<IXMLDOMNode>(child).get()), "x");
    EXPECT_EQ(attributes->getNamedItem(Text(u"Kind"), &child), S_FALSE);
}

TEST_F(Xml, NodesOutliveTheirDocument) {
    ASSERT_EQ(load(toUtf8(kHelper)), S_OK);
    IXMLDOMElement* root = nullptr;
    ASSERT_EQ(document->get_documentElement(&root), S_OK);
    const Owned<IXMLDOMElement> device(root);
    IXMLDOMNodeList* list = nullptr;
    ASSERT_EQ(device->getElementsByTagName(Text(u"name"), &list), S_OK);
    const Owned<IXMLDOMNodeList> names(list);
    // The list was taken from the first tree. Loading another text and then dropping the document
    // must leave that tree readable through the list.
    ASSERT_EQ(load("<other/>"), S_OK);
    document.reset();
    EXPECT_THAT(textsOf(names.get()), ElementsAre("Other", "TELRO", "outer", "inner & <x>"));
    names->reset();
    EXPECT_EQ(textsOf(names.get()).size(), 4u);
}

TEST_F(Xml, NodesAreMadeMovedAndRemoved) {
    ASSERT_EQ(
        document->loadXML(
            Text(uR"(<p:Set xmlns:p="urn:print" xmlns="urn:own"><p:Option name="old"/><Other/></p:Set>)"),
            nullptr),
        S_OK);
    IXMLDOMElement* root = nullptr;
    ASSERT_EQ(document->get_documentElement(&root), S_OK);
    const Owned<IXMLDOMElement> set(root);
    const auto make = [&](const char16_t* name, const char16_t* space) {
        IXMLDOMNode* made = nullptr;
        EXPECT_EQ(document->createNode({.vt = VT_I4, .lVal = NODE_ELEMENT}, Text(name), Text(space), &made),
                  S_OK);
        return Owned<IXMLDOMNode>(made);
    };
    const auto xmlOf = [](IXMLDOMNode* node) {
        Text text;
        return node->get_xml(text.out()) == S_OK ? text.get() : "(none)";
    };
    const auto option = make(u"p:Option", u"urn:print"), value = make(u"v:Value", u"urn:value");
    EXPECT_EQ(xmlOf(document.get()).find("Value"), std::string::npos) << "it isn't in the document yet";
    IXMLDOMNode* none = nullptr;
    EXPECT_EQ(option->get_parentNode(&none), S_FALSE);
    EXPECT_EQ(option->get_nextSibling(&none), S_FALSE);
    EXPECT_EQ(option->appendChild(value.get(), nullptr), S_OK);
    EXPECT_EQ(value->put_text(Text(u"1 < 2")), S_OK);
    EXPECT_EQ(set->appendChild(option.get(), nullptr), S_OK);
    // By now value sits below option, which sits below set, so this would close a ring.
    EXPECT_TRUE(FAILED(value->appendChild(set.get(), nullptr)));

    IXMLDOMNode* first = nullptr;
    ASSERT_EQ(set->get_firstChild(&first), S_OK);
    const Owned<IXMLDOMNode> old(first);
    // old holds its own reference, so the node can still be written out after it left the tree.
    // Removing it again fails because it is no longer a child of set.
    EXPECT_EQ(set->removeChild(old.get(), nullptr), S_OK);
    EXPECT_TRUE(FAILED(set->removeChild(old.get(), nullptr)));
    EXPECT_EQ(xmlOf(old.get()), R"(<p:Option name="old"/>)");
    // p is already declared on the root and isn't repeated on the new Option, while v is unknown
    // there and is declared where it's first used. The text comes out escaped.
    EXPECT_EQ(
        xmlOf(document.get()),
        R"(<p:Set xmlns:p="urn:print" xmlns="urn:own"><Other/><p:Option><v:Value xmlns:v="urn:value">1 &lt; 2</v:Value></p:Option></p:Set>)");
    IXMLDOMNodeList* list = nullptr;
    ASSERT_EQ(document->selectNodes(Text(u"//p:Option"), &list), S_OK);
    EXPECT_THAT(textsOf(Owned<IXMLDOMNodeList>(list).get()), ElementsAre("1 < 2"));
}

TEST_F(Xml, NamesBelongToNamespaces) {
    ASSERT_EQ(document->loadXML(
                  Text(uR"(<a xmlns="urn:one" xmlns:p="urn:two"><p:b p:c="" d=""><e xmlns=""/></p:b></a>)"),
                  nullptr),
              S_OK);
    // The results needn't be checked: a name without a namespace leaves its Text null, which get()
    // shows as "(none)".
    const auto describe = [](IXMLDOMNode* node) {
        Text space, name;
        node->get_namespaceURI(space.out());
        node->get_baseName(name.out());
        return space.get() + " " + name.get();
    };
    std::vector<std::string> found;
    IXMLDOMNodeList* list = nullptr;
    ASSERT_EQ(document->getElementsByTagName(Text(u"*"), &list), S_OK);
    const Owned<IXMLDOMNodeList> elements(list);
    for (IXMLDOMNode* node = nullptr; elements->nextNode(&node) == S_OK; node->Release()) {
        found.push_back(describe(node));
        IXMLDOMNamedNodeMap* map = nullptr;
        ASSERT_EQ(node->get_attributes(&map), S_OK);
        const Owned<IXMLDOMNamedNodeMap> attributes(map);
        IXMLDOMNode* attribute = nullptr;
        for (const char16_t* const name : {u"p:c", u"d"})
            if (attributes->getNamedItem(Text(name), &attribute) == S_OK) {
                found.push_back(describe(attribute));
                attribute->Release();
            }
    }
    // A default namespace covers elements but not attributes, so d has none although it stands
    // below xmlns="urn:one". The empty xmlns takes the default away again for e.
    EXPECT_THAT(found, ElementsAre("urn:one a", "urn:two b", "urn:two c", "(none) d", "(none) e"));
}

TEST_F(Xml, OnlyWellFormedDocumentsLoad) {
    std::string wide = "\xFF\xFE";
    const std::u16string text = u"<?xml version=\"1.0\" encoding=\"UTF-16\"?><a>ü</a>";
    // The units are copied as they lie in memory, two bytes each, which matches the FF FE mark on
    // a little-endian host.
    wide.append(reinterpret_cast<const char*>(text.data()), text.size() * 2);
    ASSERT_EQ(load(wide), S_OK);
    EXPECT_THAT(all(document.get(), u"a"), ElementsAre("ü"));
    ASSERT_EQ(load("<?xml version='1.0' encoding='windows-1250'?><a>\xB9</a>"), S_OK);
    EXPECT_THAT(all(document.get(), u"a"), ElementsAre("ą"));
    ASSERT_EQ(load("<?xml version='1.0' encoding='Shift_JIS'?><a>\x8E\x86</a>"), S_OK);
    EXPECT_THAT(all(document.get(), u"a"), ElementsAre("紙"));
    // A missing file is S_FALSE, not an error code, and it leaves the document empty: the element
    // from the previous load is gone.
    EXPECT_EQ(loadPath(u"C:\\missing.xml"), S_FALSE);
    EXPECT_THAT(all(document.get(), u"a"), ElementsAre());

    // Well-formed but 100,000 levels deep: the reader has to refuse it with a message and not run
    // out of stack.
    std::string deep;
    for (int level = 0; level < 100'000; ++level) deep += "<a>";
    for (int level = 0; level < 100'000; ++level) deep += "</a>";
    const struct {
        std::string text;
        const char* message;
    } cases[] = {
        {"", "1:1: "},
        {"<a>\n <b></a>", "2:"},
        {"<a/>\n<b/>", "2:2: a document has one outermost element"},
        {"<a/> more", "there is text outside the document's element"},
        {"<a>\n<b x='1' x='2'/></a>", "2:2: an attribute is given twice"},
        {deep, "nested too deep"},
    };
    for (const auto& one : cases) {
        std::string message;
        // Only the start of the text is shown on failure, as the deep case is 700,000 characters
        // long.
        EXPECT_FALSE(readXml(one.text, message)) << one.text.substr(0, 40);
        EXPECT_THAT(message, ::testing::HasSubstr(one.message));
    }
    // Nothing is fetched or multiplied.
    std::string message;
    EXPECT_TRUE(readXml("<!DOCTYPE a [<!ENTITY x SYSTEM 'file:///etc/passwd'>]><a>&x;</a>", message));
}
