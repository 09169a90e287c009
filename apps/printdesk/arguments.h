// The command line: options with and without a value, in any order, and what remains.
#pragma once

#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

namespace printdesk {

/// What the user got wrong; the text is all he sees.
struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class Takes { Nothing, Value };

class Arguments {
public:
    /// Throws UsageError for an option that isn't among the known ones, or lacks its value.
    Arguments(const std::vector<std::string>& words, const std::map<std::string, Takes>& known);

    bool has(const std::string& option) const { return values_.count(option) != 0; }
    std::optional<std::string> value(const std::string& option) const;
    const std::vector<std::string>& rest() const { return rest_; }

private:
    std::map<std::string, std::string> values_;
    std::vector<std::string> rest_;
};

}  // namespace printdesk
