// The patterns that select nodes: names with / and //, and [child $ieq$ "text"].
#pragma once

#include <pugixml.hpp>

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class XmlQuery {
public:
    /// Nothing when the text is no pattern that is known here.
    static std::optional<XmlQuery> parse(std::string_view text);

    /// Calls visit for each matching element in the document's order, until it answers false.
    void select(const pugi::xml_node& from, const std::function<bool(const pugi::xml_node&)>& visit) const;

private:
    struct Step {
        std::string name;         // * for any
        bool deep = false;        // at any depth below the last step's element
        std::string child, text;  // only elements with such a child
        bool anyCase = false;

        bool matches(const pugi::xml_node& node) const;
    };
    /// Bit n of the set: the steps before n have matched, and step n is looked for among these children.
    bool visitBelow(const pugi::xml_node& node, std::uint32_t wanted,
                    const std::function<bool(const pugi::xml_node&)>& visit) const;

    std::vector<Step> steps_;
    bool fromRoot_ = false;
};

/// The text below a node in one piece, without blanks around it.
std::string textBelow(const pugi::xml_node& node);

}  // namespace platform
