// The syntax of printer descriptions: `*Keyword: value value { *Keyword: ... }`, whatever the keywords mean.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace platform::drivercore {

struct Place {
    std::shared_ptr<const std::string> file;
    int line = 0;
};

class DescriptionError : public std::runtime_error {
public:
    // The place must have its file set, since the message is built from it.
    DescriptionError(const Place& place, const std::string& problem)
        : std::runtime_error(*place.file + ":" + std::to_string(place.line) + ": " + problem) {}
};

struct Value {
    std::string text;
    bool quoted = false;
};

struct Entry {
    std::string keyword;
    Place place;
    std::vector<Value> values;
    std::vector<Entry> block;
    // Tells an empty block from none: the vector is empty in both cases.
    bool hasBlock = false;
};

// Throws DescriptionError at the first mistake. The entries own their strings, so the text needn't
// outlive the call.
std::vector<Entry> parseEntries(std::string_view text, const std::string& file);

}  // namespace platform::drivercore
