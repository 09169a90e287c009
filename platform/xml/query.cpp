/*
 * Parses short path patterns, such as //book[title = "X"]/author, and finds the elements they
 * match below a node. parse cuts the text into steps with a Reader; select then walks the tree
 * once, carrying a set of bits that says which steps a child may match next. The visitor gets
 * matches in document order and ends the walk by returning false. textBelow gathers and trims a
 * node's text, both for the bracket test and for get_text.
 */
#include "xml/query.h"

#include "kernel/text.h"
#include "xml/tree.h"

namespace platform {
namespace {

constexpr std::string_view kBlanks = " \t\r\n";
// The walk keeps one bit per step in 32 bits and needs one more for a finished match: 2u << 30 is
// the highest bit.
constexpr std::size_t kMostSteps = 31;

class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    bool accept(std::string_view sign) {
        skipBlanks();
        if (!rest_.starts_with(sign)) return false;
        rest_.remove_prefix(sign.size());
        return true;
    }
    std::string name() {
        skipBlanks();
        const auto ends = [](char c) {
            return std::string_view("/[]=$\"'()@|. \t\r\n").find(c) != std::string_view::npos;
        };
        std::size_t size = 0;
        while (size < rest_.size() && !ends(rest_[size])) ++size;
        return take(size);
    }
    std::optional<std::string> quoted() {
        skipBlanks();
        if (rest_.empty() || (rest_[0] != '"' && rest_[0] != '\'')) return std::nullopt;
        const std::size_t end = rest_.find(rest_[0], 1);
        if (end == std::string_view::npos) return std::nullopt;
        // There are no escapes, but the other kind of quote may stand inside. For "it's" end is 5:
        // six characters are taken and the four between the quotes returned.
        return take(end + 1).substr(1, end - 1);
    }
    bool atEnd() {
        skipBlanks();
        return rest_.empty();
    }

private:
    void skipBlanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(kBlanks), rest_.size())); }
    std::string take(std::size_t size) {
        const std::string taken(rest_.substr(0, size));
        rest_.remove_prefix(size);
        return taken;
    }
    std::string_view rest_;
};

void addText(const pugi::xml_node& node, std::string& text) {
    for (const pugi::xml_node& child : node.children()) {
        if (child.type() == pugi::node_element)
            addText(child, text);
        else
            text += child.value();
    }
}

}  // namespace

std::string textBelow(const pugi::xml_node& node) {
    std::string text = node.value();
    addText(node, text);
    const std::size_t begin = text.find_first_not_of(kBlanks);
    if (begin == std::string::npos) return {};
    return text.substr(begin, text.find_last_not_of(kBlanks) - begin + 1);
}

std::optional<XmlQuery> XmlQuery::parse(std::string_view text) {
    Reader reader(text);
    XmlQuery query;
    // The longer sign has to be tried first, as "/" would accept the start of "//" too.
    bool deep = reader.accept("//");
    query.fromRoot_ = deep || reader.accept("/");
    do {
        Step step{.name = reader.name(), .deep = deep};
        // The empty name also refuses a pattern that ends in a slash.
        if (step.name.empty() || query.steps_.size() == kMostSteps) return std::nullopt;
        if (reader.accept("[")) {
            step.child = reader.name();
            step.anyCase = reader.accept("$ieq$");
            if (!step.anyCase && !reader.accept("$eq$") && !reader.accept("=")) return std::nullopt;
            const std::optional<std::string> wanted = reader.quoted();
            if (!wanted || step.child.empty() || !reader.accept("]")) return std::nullopt;
            step.text = *wanted;
        }
        query.steps_.push_back(std::move(step));
        deep = reader.accept("//");
    } while (deep || reader.accept("/"));
    return reader.atEnd() ? std::optional(query) : std::nullopt;
}

bool XmlQuery::Step::matches(const pugi::xml_node& node) const {
    if (name != "*" && name != node.name()) return false;
    if (child.empty()) return true;
    for (const pugi::xml_node& candidate : node.children(child.c_str())) {
        const std::string found = textBelow(candidate);
        if (found == text || (anyCase && equalNoCase(toUtf16(found), toUtf16(text)))) return true;
    }
    return false;
}

void XmlQuery::select(const pugi::xml_node& from,
                      const std::function<bool(const pugi::xml_node&)>& visit) const {
    visitBelow(fromRoot_ ? from.root() : from, 1, visit);
}

// One walk whatever the pattern: no node is met twice. Documents are no deeper than the reader allows.
bool XmlQuery::visitBelow(const pugi::xml_node& node, std::uint32_t wanted,
                          const std::function<bool(const pugi::xml_node&)>& visit) const {
    for (const pugi::xml_node& child : node.children()) {
        if (child.type() != pugi::node_element || isAside(child)) continue;
        // Take //a/b, begun with wanted 1. At an a, step 0 is deep and stays wanted (1), and it
        // matches, so step 1 is wanted too (2): 3 goes below. At a b there, step 0 stays (1) and
        // step 1 matches (4). Bit 2, one past the last step, reports the b, and 1 goes further
        // down.
        std::uint32_t below = 0;
        for (std::size_t step = 0; step < steps_.size(); ++step) {
            if (!(wanted >> step & 1)) continue;
            if (steps_[step].deep) below |= 1u << step;
            if (steps_[step].matches(child)) below |= 2u << step;
        }
        if (below >> steps_.size() & 1 && !visit(child)) return false;
        below &= (1u << steps_.size()) - 1;
        if (below != 0 && !visitBelow(child, below, visit)) return false;
    }
    return true;
}

}  // namespace platform
