/*
 * Loads the configuration library at run time and wraps its C calls in strings, lists and
 * documents that close themselves. KfgLibrary::load checks the functions and fills a table of
 * pointers. A KfgDocument then registers the library and opens a document under a lock for the
 * whole process. While it is open, the reading methods ask about the library's current context,
 * which visit moves down and back up again. Texts come back through Answer buffers.
 */
#include "exchange/kfg_library.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "text.h"

namespace {
constexpr std::size_t kValueRoom = 4096, kListRoom = 32768, kMostListRoom = 1 << 23;
constexpr int kDeepest = 16;  // features inside features

/// Room for a text that the library writes. It reads the size from the place of the terminator, so that each
/// call needs a new one.
class Answer {
public:
    // With 4096 characters the string holds 4095 fillers, and its own terminator takes index 4095.
    // The fillers must not be zero, or the library would find the terminator too early and take
    // the buffer for a smaller one.
    explicit Answer(std::size_t characters) : text(characters - 1, u'\xFFFF') {}
    operator WCHAR*() { return text.data(); }
    // The string keeps its full length after the library has written, so the text is cut at the
    // first zero and the fillers behind it are dropped.
    std::u16string get() const { return text.substr(0, text.find(u'\0')); }

private:
    std::u16string text;
};

struct Function {
    const char* name;
    bool forExchange;           // needed to read and write configurations
    // Byte offset of the pointer in KfgExports. With -1 a function is only looked for, as a sign
    // that the library is complete, and its address isn't kept.
    std::ptrdiff_t place = -1;  // among those that are called here
};
#define CALLED(name, forExchange) \
    { #name, forExchange, offsetof(KfgExports, name) }
constexpr Function kFunctions[] = {
    CALLED(DllRegisterServer, true),
    CALLED(DllUnregisterServer, true),
    {"KFGGetLastCOMError", true},
    {"KFGCharToWide", false},
    {"KFGWideToChar", false},
    {"loadDOM", false},
    {"loadDOMLocal", false},
    {"saveDOM", true},
    CALLED(saveDOMLocal, false),
    {"unloadDOM", false},
    CALLED(KFGStartConfig, true),
    CALLED(KFGStartExport, true),
    CALLED(KFGEndConfig, true),
    CALLED(KFGEndExport, true),
    {"startServer", false},
    {"killServer", false},
    {"KFGConstraintCheck", false},
    CALLED(KFGCreateChildElement, true),
    {"KFGCountChildElements", false},
    CALLED(KFGRemoveElement, true),
    {"KFGRestoreDefaults", false},
    CALLED(KFGSetContext, true),
    CALLED(KFGSetContextPRV, true),
    CALLED(KFGSetContextRelative, true),
    {"KFGSetFlatContext", false},
    {"KFGFlatContextToContext", false},
    {"KFGGetContext", true},
    {"KFGGetContextPRV", true},
    CALLED(KFGGetFlatContext, true),
    CALLED(KFGContextToFlatContext, true),
    {"KFGSet", true},
    {"KFGSetAttribute", false},
    {"KFGSetFeatureAttribute", false},
    {"KFGSetOptionAttribute", false},
    {"KFGSetText", false},
    CALLED(KFGSetExport, true),
    {"KFGSetListSeparator", false},
    CALLED(KFGGet, true),
    {"KFGGetText", false},
    {"KFGGetPRV", false},
    {"KFGGetAttributes", false},
    {"KFGGetFeatureAttributes", false},
    {"KFGGetNamedAttribute", false},
    CALLED(KFGGetNamedFeatureAttribute, true),
    {"KFGGetOptionAttributes", false},
    {"KFGGetNamedOptionAttribute", false},
    {"KFGGetListSeparator", false},
    {"KFGEnumAttributes", false},
    {"KFGEnumFeatureAttributes", false},
    CALLED(KFGEnumFeatures, true),
    CALLED(KFGEnumOptions, true),
    {"KFGEnumOptionAttributes", false},
    CALLED(KFGEnumListToken, true),
    {"KFGEnumChildElements", false},
    {"KFGEnumChildElementText", false},
};
#undef CALLED
}  // namespace

std::unique_ptr<KfgLibrary> KfgLibrary::load(const std::u16string& path, Functions needed) {
    std::unique_ptr<KfgLibrary> library(new KfgLibrary);
    library->module = Library(LoadLibraryW(path.c_str()));
    if (!library->module) return nullptr;
    for (const Function& function : kFunctions) {
        const FARPROC found = GetProcAddress(library->module.get(), function.name);
        // With Functions::Exchange, a function not marked forExchange may be absent, and its
        // pointer in exports then stays null.
        if (!found && (needed == Functions::All || function.forExchange)) return nullptr;
        // The pointers in KfgExports have different types, so the address is copied as bytes to
        // its offset.
        if (function.place >= 0)
            std::memcpy(reinterpret_cast<BYTE*>(&library->exports) + function.place, &found, sizeof found);
    }
    return library;
}

// --- what the context holds

std::vector<std::u16string> KfgLibrary::namesIn(WCHAR* list) const {
    std::vector<std::u16string> names;
    if (textAt(list) == kKfgNoNames) return names;
    // The first call that returns zero ends the list. The name gets a new buffer each time because
    // the last one now holds an earlier terminator.
    for (Answer name(kValueRoom); exports.KFGEnumListToken(name, list); name = Answer(kValueRoom))
        names.push_back(name.get());
    return names;
}

// Tries room for 32768, 524288 and 8388608 characters; the last equals kMostListRoom, which the
// comparison still lets through. A real failure therefore costs three calls and ends as an empty
// list, which callers can't tell from a feature that has nothing below it.
std::vector<std::u16string> KfgLibrary::listOf(int (*enumerate)(const WCHAR*, WCHAR*),
                                               const std::u16string& of) const {
    // A list that doesn't fit looks like a failure.
    for (std::size_t room = kListRoom; room <= kMostListRoom; room *= 16) {
        Answer list(room);
        if (enumerate(of.c_str(), list)) return namesIn(list);
    }
    return {};
}

std::vector<std::u16string> KfgLibrary::features(const std::u16string& feature) const {
    return listOf(exports.KFGEnumFeatures, feature);
}

std::vector<std::u16string> KfgLibrary::options(const std::u16string& path) const {
    return listOf(exports.KFGEnumOptions, path);
}

std::optional<std::u16string> KfgLibrary::value(const std::u16string& feature) const {
    Answer option(kValueRoom);
    if (!exports.KFGGet(feature.c_str(), option)) return {};
    return option.get();
}

// A feature without the attribute, or one whose attribute can't be read, counts as not locked.
bool KfgLibrary::isLocked(const std::u16string& feature) const {
    Answer value(kValueRoom);
    return exports.KFGGetNamedFeatureAttribute(feature.c_str(), u"Lock", value) &&
           equalNoCase(value.get(), u"True");
}

std::u16string KfgLibrary::flatContext() const {
    Answer path(kValueRoom);
    return exports.KFGGetFlatContext(path) ? path.get() : std::u16string();
}

// Needs a library loaded with Functions::All, since saveDOMLocal isn't among the functions that
// Exchange insists on.
bool KfgLibrary::save(const std::u16string& file) const {
    Answer unused(kValueRoom);
    return exports.saveDOMLocal(file.c_str(), unused) != 0;
}

// The context must already be at path when this is called, because names are looked up relative to
// it. Features at depth 16 are still visited, but nothing inside them is, which bounds the
// recursion.
void KfgLibrary::visit(const std::u16string& path, const std::vector<std::u16string>& names,
                       const Visitor& visitor, int depth) const {
    for (const std::u16string& name : names) {
        visitor(name);
        const auto inside = depth < kDeepest ? features(name) : std::vector<std::u16string>();
        if (inside.empty() || !exports.KFGSetContextRelative(name.c_str())) continue;
        visit(path + u'/' + name, inside, visitor, depth + 1);
        // Goes back by the whole path, as the next name lies beside this one and not inside it. If
        // that fails, the remaining names would be looked up in the wrong place, so they are left
        // out.
        if (!exports.KFGSetContext(path.c_str())) return;
    }
}

// --- documents

static std::recursive_mutex documentTurn;

// The lock is taken before the library is touched and held until close. It is recursive, so a
// thread that already holds it doesn't block itself. start runs only after a successful
// registration and only within this constructor, which is why the callers' lambdas may capture
// their locals by reference.
KfgDocument::KfgDocument(const KfgLibrary& library, int (*end)(), const std::function<int()>& start)
    : library(library), end(end), turn(documentTurn) {
    // Somebody may have left it registered.
    library->DllUnregisterServer();
    isRegistered = SUCCEEDED(library->DllRegisterServer());
    isOpen = isRegistered && start() != 0;
}

KfgDocument::~KfgDocument() {
    close();
}

// The document ends before the library is unregistered, and the lock goes last, so that the next
// thread finds nothing half closed. The destructor may call this again without harm: the flags and
// the lock are cleared by then. Such a second call returns false, as does one for a document that
// never opened.
bool KfgDocument::close() {
    const bool ended = isOpen && end() != 0;
    if (isRegistered) library->DllUnregisterServer();
    isOpen = isRegistered = false;
    if (turn) turn.unlock();
    return ended;
}

KfgDocument KfgDocument::ofFile(const KfgLibrary& library, const std::u16string& path) {
    constexpr int kFile = 4;
    std::u16string caller = u"kfg_driver";
    // The braces build the document directly in the caller's object, which is needed because it
    // can't be copied.
    return {library, library->KFGEndConfig,
            [&] { return library->KFGStartConfig(path.c_str(), kFile, caller.data(), 2); }};
}

KfgDocument KfgDocument::ofPrinter(const KfgLibrary& library, const std::u16string& printerName,
                                   bool renewed) {
    constexpr int kInstalled = 0, kRenewed = 3;
    Answer unused(kValueRoom);
    return {library, library->KFGEndConfig, [&] {
                return library->KFGStartConfig(printerName.c_str(), renewed ? kRenewed : kInstalled, unused,
                                               0);
            }};
}

KfgDocument KfgDocument::forExport(const KfgLibrary& library, const std::u16string& printerName) {
    return {library, library->KFGEndExport,
            [&] { return library->KFGStartExport(printerName.c_str(), u"KFG_DRIVER", 1); }};
}
