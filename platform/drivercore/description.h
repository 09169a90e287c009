// A printer's description: its features and their options, what can't be combined, and its driver's files.
// The text form is explained in docs/printer-descriptions.md.
#pragma once

#include <windef.h>

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace platform::drivercore {

/// What people read: a text, or the number of one in the driver's resource library.
struct DisplayName {
    std::u16string text;
    WORD resource = 0;
    std::vector<std::pair<WORD, std::u16string>> translations = {};  // by primary language

    /// The text in the user's language. What is stored goes by the text itself.
    const std::u16string& shown() const;
};

/// A value that a plug-in can ask for like a feature's option, but nobody chooses.
struct Attribute {
    std::string keyword;
    std::string value;
};

struct Option {
    std::string keyword;
    std::string toldKeyword;  // of a user's paper: the printer's own option that it is printed through
    std::string schemaName;   // in print capabilities and tickets, where it isn't the keyword
    DisplayName name;
    bool isNamed = false;  // else people may read the keyword
    bool hidden = false;
    DWORD id = 0;        // its number in the public part of a DEVMODE, where the feature has a place there
    SIZE size{};         // of a paper, micrometres
    RECT unprintable{};  // width of the strips at that paper's edges; of another option: while it is chosen
    SIZE smallest{};     // limits of a paper of the user's own size
    SIZE largest{};
    SIZE dotsPerInch{};
    std::vector<Attribute> attributes;  // hold while this option is chosen

    /// What outsiders hear.
    const std::string& told() const { return toldKeyword.empty() ? keyword : toldKeyword; }
};

struct Feature {
    std::string keyword;
    DisplayName name;
    std::uint8_t role = 0;     // DMPUB_: what the feature means to everyone
    bool printerWide = false;  // a property of the printer, not of a document
    bool hidden = false;
    int group = -1;
    DWORD helpIndex = 0;
    int defaultOption = 0;
    std::vector<Option> options;
};

struct Description {
    std::string modelName;
    bool isDefault = false;  // the one that a fresh machine prints on
    std::string driverName;
    std::string port;
    std::string printProcessor;
    std::string plugin;           // the user-interface plug-in's library; may be missing
    std::string resourceLibrary;  // holds the texts named by number; may be missing
    DisplayName helpFile;         // with the topics that features name; may be missing
    std::string borderlessForms;  // where the driver notes which of the users' papers have no margins
    std::string schema;           // namespace of its own words in print capabilities and tickets
    std::vector<std::string> files;
    bool postScript = false;
    int maximumCopies = 1;
    SIZE scaling{100, 100};  // smallest and largest percentage
    std::vector<DisplayName> groups;
    int ownGroup = -2;  // of the core's own features; none
    std::vector<Feature> features;
    std::vector<Attribute> attributes;
    // What an installation leaves for programs to read: of the printer, and of its driver.
    std::vector<std::pair<std::string, DWORD>> printerData;
    std::vector<std::pair<std::string, std::string>> driverData;
    // One of the files is a program that others find in the registry.
    struct Program {
        std::string key, value, file;
    };
    std::vector<Program> programs;

    /// Options are numbered through all features: the first one of each feature, and one past the last.
    std::vector<std::uint32_t> firstOption;
    std::uint32_t optionCount() const { return firstOption.back(); }

    /// Options that can't all be chosen at once, by those numbers; and for each option where it takes part.
    std::vector<std::vector<std::uint32_t>> combinations;
    std::span<const std::uint32_t> combinationsOf(std::uint32_t option) const {
        return std::span(memberships)
            .subspan(firstMembership[option], firstMembership[option + 1] - firstMembership[option]);
    }
    std::vector<std::uint32_t> memberships;
    std::vector<std::uint32_t> firstMembership;

    /// Index of a feature, whatever the case of its keyword; -1 when there is none.
    int featureIndex(std::string_view keyword) const;
    void add(Feature feature);
    int featureWithRole(std::uint8_t role) const {
        return role < featuresByRole.size() ? featuresByRole[role] : -1;
    }
    std::array<int, 18> featuresByRole{};
    std::unordered_map<std::string, int> featuresByKeyword;
};
int optionIndex(const Feature& feature, std::string_view keyword);
int optionWithId(const Feature& feature, DWORD id);
/// Brings the memberships in line with the combinations.
void indexCombinations(Description& description);

/// Throws std::runtime_error that names file and line.
std::shared_ptr<const Description> readDescription(const std::filesystem::path& file);
using IncludeReader = std::function<std::string(const std::string& name)>;
Description parseDescription(std::string_view text, const std::string& name, const IncludeReader& include);

}  // namespace platform::drivercore
