// Reads the text form of a description, and checks it as a whole.
#include "drivercore/description.h"

#include <compstui.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <limits>

#include "drivercore/description_syntax.h"
#include "drivercore/postscript_options.h"
#include "kernel/languages.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

// Far above any real printer; they keep a damaged file from filling the memory.
constexpr std::size_t kMostBytes = 4 << 20;
// Counted over the whole description, not by depth, so it also stops a file that includes itself.
constexpr int kMostIncludes = 64;
constexpr std::size_t kMostFeatures = 2000;  // their choices must fit into a DEVMODE
constexpr std::size_t kMostOptions = 30000;
constexpr std::size_t kMostOptionsOfFeature = 1000;
// Counts what the members multiply out to, before indexCombinations removes duplicates.
constexpr std::size_t kMostCombinations = 200000;

struct RoleName {
    std::string_view name;
    std::uint8_t role;
};
constexpr RoleName kRoles[] = {
    {"ORIENTATION", DMPUB_ORIENTATION}, {"PAPER_SOURCE", DMPUB_DEFSOURCE},
    {"RESOLUTION", DMPUB_PRINTQUALITY}, {"COLOR", DMPUB_COLOR},
    {"DUPLEX", DMPUB_DUPLEX},           {"TRUETYPE", DMPUB_TTOPTION},
    {"PAPER_SIZE", DMPUB_FORMNAME},     {"ICM_METHOD", DMPUB_ICMMETHOD},
    {"ICM_INTENT", DMPUB_ICMINTENT},    {"MEDIA_TYPE", DMPUB_MEDIATYPE},
    {"OUTPUT_BIN", DMPUB_OUTPUTBIN},    {"QUALITY", DMPUB_QUALITY},
    {"PAGES_PER_SHEET", DMPUB_NUP},     {"PAGE_ORDER", DMPUB_PAGEORDER},
};

/// Options of one feature as written: "Feature.Option", "Feature.One|Another", or with '!' all but those. The
/// feature's role can stand for its keyword, as that differs between printers.
struct Member {
    std::string feature;
    std::string options;
};
struct Combination {
    Place place;
    std::vector<Member> members;
};

// Values are checked when they are asked for, so a missing one is reported at its entry. Surplus
// values go unnoticed unless the caller counts them. The reference points into the entry and lives
// no longer than it.
const std::string& textOf(const Entry& entry, std::size_t index) {
    if (index >= entry.values.size())
        throw DescriptionError(entry.place, "*" + entry.keyword + " needs a value");
    return entry.values[index].text;
}

// from_chars accepts neither leading blanks nor a plus sign, and it stops at the first character
// that doesn't fit. Comparing its end with the text's end therefore rejects "12x" as well as
// "0x10", which would otherwise pass as 12 and 0. An empty text or one too big for a long comes
// back as an error.
long numberOf(const Entry& entry, std::size_t index, long smallest, long largest) {
    const std::string& text = textOf(entry, index);
    long number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < smallest || number > largest)
        throw DescriptionError(entry.place, "'" + text + "' is no number from " + std::to_string(smallest) +
                                                " to " + std::to_string(largest));
    return number;
}

bool truthOf(const Entry& entry) {
    const std::string& text = textOf(entry, 0);
    if (text != "TRUE" && text != "FALSE")
        throw DescriptionError(entry.place, "TRUE or FALSE expected, not '" + text + "'");
    return text == "TRUE";
}

std::uint8_t roleOf(const Entry& entry) {
    for (const RoleName& known : kRoles)
        if (known.name == textOf(entry, 0)) return known.role;
    throw DescriptionError(entry.place, "unknown role '" + textOf(entry, 0) + "'");
}

constexpr long kLongestSide = 100'000'000;  // micrometres: a roll of 100 m
SIZE sizeOf(const Entry& entry) {
    return {static_cast<LONG>(numberOf(entry, 0, 1, kLongestSide)),
            static_cast<LONG>(numberOf(entry, 1, 1, kLongestSide))};
}

// The values are written in the order of RECT's fields: left, top, right, bottom. Zero is allowed
// here, unlike in sizeOf, since an edge can be printable right up to the border.
RECT edgesOf(const Entry& entry) {
    LONG edges[4];
    for (std::size_t i = 0; i < 4; ++i) edges[i] = static_cast<LONG>(numberOf(entry, i, 0, 1'000'000));
    return {edges[0], edges[1], edges[2], edges[3]};
}

// The name gets joined to a folder or goes into the list of files to install, so it must not lead
// elsewhere: separators, a colon as in "C:" and a leading dot as in ".." are refused. A zero
// character is refused because Windows functions that take C strings would stop there.
std::string fileNameOf(const Entry& entry, std::size_t index) {
    const std::string& name = textOf(entry, index);
    if (name.empty() || name.front() == '.' || name.find_first_of("/\\:") != std::string::npos ||
        name.find('\0') != std::string::npos)
        throw DescriptionError(entry.place, "'" + name + "' is no plain file name");
    return name;
}

// Builds one description in two phases. Reading turns entries into features and options as they
// come, but only notes defaults and combinations, since these may name things that appear further
// down or in another file. finish then numbers the options, resolves what was noted and moves the
// result out, after which the reader is used up.
class Reader {
public:
    explicit Reader(const IncludeReader& include) : include_(include) {}

    // Included texts pass through here too, so the limit on size holds for them whatever the
    // IncludeReader does.
    static std::vector<Entry> entriesOf(std::string_view text, const std::string& name) {
        if (text.size() > kMostBytes)
            throw std::runtime_error(name + ": too large for a printer's description");
        return parseEntries(text, name);
    }
    void readFile(std::string_view text, const std::string& name) {
        for (const Entry& entry : entriesOf(text, name)) readTopLevel(entry);
    }

    // The order of steps matters: defaults need complete lists of options, and combinations need
    // both the numbers in firstOption and the roles in featuresByRole. indexCombinations needs the
    // combinations in turn. Words are applied at the end, when names can't change any more.
    Description finish(const std::string& name) {
        Description& result = description_;
        if (result.modelName.empty()) throw std::runtime_error(name + ": no *ModelName");
        if (result.driverName.empty()) result.driverName = result.modelName;
        addOwnFiles();
        for (std::size_t i = 0; i < result.features.size(); ++i) {
            const Feature& feature = result.features[i];
            if (feature.options.empty())
                throw DescriptionError(places_[i], "feature '" + feature.keyword + "' has no options");
            // Features with 2, 3 and 4 options give firstOption 0, 2, 5, and the push after the
            // loop adds 9. Option 1 of the second feature thus has the number 2 + 1 = 3.
            result.firstOption.push_back(optionCount_);
            optionCount_ += static_cast<std::uint32_t>(feature.options.size());
        }
        result.firstOption.push_back(optionCount_);
        // Defaults are applied in the order in which they were read, so a later one replaces an
        // earlier one. This lets a printer override the default of a feature that it includes.
        for (const auto& [feature, entry] : defaults_) setDefault(result.features[feature], entry);
        result.featuresByRole.fill(-1);
        // Going backwards lets the first feature with a role overwrite later ones, so it is the
        // one that featureWithRole returns.
        for (std::size_t i = result.features.size(); i-- > 0;)
            result.featuresByRole.at(result.features[i].role) = static_cast<int>(i);
        // Features without a role have all written to this slot. Clearing it keeps a search for
        // DMPUB_NONE from returning one of them.
        result.featuresByRole[DMPUB_NONE] = -1;
        for (const Combination& combination : combinations_) addCombination(combination);
        indexCombinations(description_);
        translate();
        // A member isn't moved from implicitly on return; without std::move the whole description
        // would be copied.
        return std::move(description_);
    }

private:
    void readTopLevel(const Entry& entry);
    void readFeature(const Entry& entry);
    void readSwitch(const Entry& entry);
    void readFeatureEntry(Feature& feature, const Entry& entry);
    void readOption(Feature& feature, const Entry& entry);

    /// The entries of a file that the description names.
    std::vector<Entry> included(const Entry& entry) {
        if (++includes_ > kMostIncludes)
            throw DescriptionError(entry.place, "too many files include each other");
        // The name is noted even before the file is read, so that addOwnFiles can install it along
        // with the description. Repeats do no harm there. A failure in include_ is reported again
        // with the place of the *Include entry, which the callback doesn't know.
        const std::string name = fileNameOf(entry, 0);
        included_.push_back(name);
        std::string text;
        try {
            text = include_(name);
        } catch (const std::exception& error) {
            throw DescriptionError(entry.place, error.what());
        }
        return entriesOf(text, name);
    }

    void addOwnOptions(std::string_view text) {
        // The group's index doubles as the mark that the options were added, so a second
        // *PostScript: TRUE adds nothing. It is the index that the next new group will get, and
        // must be taken before the text is read.
        if (description_.ownGroup >= 0) return;
        description_.ownGroup = static_cast<int>(description_.groups.size());
        for (const Entry& entry : parseEntries(text, "the core's own options")) readTopLevel(entry);
    }

    /// Whatever the description itself needs is installed with it.
    void addOwnFiles() {
        // Runs after reading, because the plug-in, help file and others may be named anywhere.
        // Names left empty are skipped, and one that *Files lists already isn't added again. Every
        // translation of the help file is installed, not just the one for the current user's
        // language.
        std::vector<std::string>& files = description_.files;
        const DisplayName& help = description_.helpFile;
        std::vector<std::string> own{description_.plugin, description_.resourceLibrary, toUtf8(help.text)};
        for (const auto& [language, file] : help.translations) own.push_back(toUtf8(file));
        own.insert(own.end(), included_.begin(), included_.end());
        for (const std::string& name : own)
            if (!name.empty() && std::find(files.begin(), files.end(), name) == files.end())
                files.push_back(name);
    }

    /// *Word: "Off" de "Aus" he "..."
    void readWord(const Entry& entry) { addTranslations(entry, words_[toUtf16(textOf(entry, 0))]); }
    static void addTranslations(const Entry& entry, std::vector<std::pair<WORD, std::u16string>>& to) {
        // Value 0 is the original, then languages and texts alternate. With "Off" de "Aus", i is 1
        // and the text is at 2. A language without a text after it fails in textOf, as index i + 1
        // is missing.
        for (std::size_t i = 1; i < entry.values.size(); i += 2) {
            const WORD language = PRIMARYLANGID(languageNamed(textOf(entry, i)));
            if (!language) throw DescriptionError(entry.place, "unknown language '" + textOf(entry, i) + "'");
            to.emplace_back(language, toUtf16(textOf(entry, i + 1)));
        }
    }
    /// *HelpFile: "help.hlp" de "hilfe.hlp"
    static DisplayName helpFileOf(const Entry& entry) {
        DisplayName file{toUtf16(textOf(entry, 0))};
        addTranslations(entry, file.translations);
        // File names stand at the even positions 0, 2, 4 and so on, with the languages between
        // them. The translations need the same check as the main name, since addOwnFiles puts them
        // into the list of files too.
        for (std::size_t i = 0; i < entry.values.size(); i += 2) fileNameOf(entry, i);
        return file;
    }

    // Names are matched by their exact text, so one *Word serves every group, feature and option
    // that reads the same. The help file is left out because it brings its own translations.
    void translate() {
        const auto add = [&](DisplayName& name) {
            if (const auto word = words_.find(name.text); word != words_.end())
                name.translations = word->second;
        };
        for (DisplayName& group : description_.groups) add(group);
        for (Feature& feature : description_.features) {
            add(feature.name);
            for (Option& option : feature.options) add(option.name);
        }
    }

    /// A group named again is continued.
    void readGroup(const Entry& entry) {
        std::vector<DisplayName>& groups = description_.groups;
        const DisplayName name = nameOf(entry, 0);
        const auto isSame = [&](const DisplayName& known) {
            return known.text == name.text && known.resource == name.resource;
        };
        // When nothing is found, find_if returns the end, and its distance is just the index that
        // the new group gets by push_back. readFeature takes group_ for features it creates inside
        // the block; after the block it is -1 again, for no group.
        group_ = static_cast<int>(std::find_if(groups.begin(), groups.end(), isSame) - groups.begin());
        if (group_ == static_cast<int>(groups.size())) groups.push_back(name);
        for (const Entry& inner : entry.block) readTopLevel(inner);
        group_ = -1;
    }

    /// A text in quotes, or a number of a text in the resource library.
    static DisplayName nameOf(const Entry& entry, std::size_t index) {
        // Quotes decide, not the content: "12" in quotes is a text, while a bare 12 is the number
        // of a text in the resource library. A missing value goes on to numberOf and is reported
        // there.
        if (index < entry.values.size() && entry.values[index].quoted)
            return {toUtf16(entry.values[index].text), 0};
        return {{}, static_cast<WORD>(numberOf(entry, index, 1, 0xFFFF))};
    }
    static Attribute attributeOf(const Entry& entry) { return {textOf(entry, 0), textOf(entry, 1)}; }

    static void setDefault(Feature& feature, const Entry& entry) {
        feature.defaultOption = optionIndex(feature, textOf(entry, 0));
        if (feature.defaultOption < 0)
            throw DescriptionError(
                entry.place, "feature '" + feature.keyword + "' has no option '" + textOf(entry, 0) + "'");
    }

    static Member memberOf(const Entry& entry, std::size_t index) {
        const std::string& text = textOf(entry, index);
        // The first dot separates, so an option's keyword may contain dots itself:
        // "Paper.A4.Small" gives the feature "Paper" and the option "A4.Small".
        const std::size_t dot = text.find('.');
        if (dot == std::string::npos)
            throw DescriptionError(entry.place, "'" + text + "' isn't of the form Feature.Option");
        return {text.substr(0, dot), text.substr(dot + 1)};
    }

    // Members that stand for several options are multiplied out, so that each stored combination
    // has exactly one option per member. Features are compared by index, which also catches one
    // named once by keyword and once by role.
    void addCombination(const Combination& combination) {
        std::vector<std::vector<std::uint32_t>> choices;
        std::size_t product = 1;
        std::vector<int> features;
        for (const Member& member : combination.members) {
            const int feature = featureOf(member, combination.place);
            if (std::find(features.begin(), features.end(), feature) != features.end())
                throw DescriptionError(combination.place,
                                       "a combination names the feature '" + member.feature + "' twice");
            features.push_back(feature);
            choices.push_back(optionsOf(member, feature, combination.place));
            product *= choices.back().size();
            // Checking after each factor keeps the product small: at most 200000 before the next
            // multiplication by at most 1000 options, which fits even 32 bits. A member that
            // leaves no option, such as '!' with all of them named, makes the product 0, and
            // nothing is stored.
            if (product + description_.combinations.size() > kMostCombinations)
                throw DescriptionError(combination.place, "too many combinations");
        }
        // The number is read as digits, one per member, with the member's count of options as the
        // base. For choices of 2 and 3 options there are 6 numbers; 5 gives 5 % 2 = 1, then rest 2
        // and 2 % 3 = 2, so the last option of both.
        for (std::size_t number = 0; number < product; ++number) {
            std::vector<std::uint32_t> options;
            std::size_t rest = number;
            for (const auto& choice : choices) {
                options.push_back(choice[rest % choice.size()]);
                rest /= choice.size();
            }
            description_.combinations.push_back(std::move(options));
        }
    }

    // A keyword goes before a role of the same name. Roles are looked up in featuresByRole, so
    // this works only once finish has filled it.
    int featureOf(const Member& member, const Place& place) const {
        int index = description_.featureIndex(member.feature);
        for (const RoleName& known : kRoles)
            if (index < 0 && known.name == member.feature) index = description_.featureWithRole(known.role);
        if (index < 0) throw DescriptionError(place, "there is no feature '" + member.feature + "'");
        return index;
    }

    std::vector<std::uint32_t> optionsOf(const Member& member, int index, const Place& place) const {
        const Feature& feature = description_.features[static_cast<std::size_t>(index)];
        const bool others = member.options.starts_with('!');
        std::vector<bool> named(feature.options.size());
        // others is 1 when there is a '!', which makes the search start behind it. "!A|B" looks up
        // "A" from 1 and "B" from 3, where no further '|' is found and the loop ends.
        for (std::size_t start = others, end = 0; end != std::string::npos; start = end + 1) {
            end = member.options.find('|', start);
            const std::string keyword =
                member.options.substr(start, end == std::string::npos ? end : end - start);
            const int option = optionIndex(feature, keyword);
            if (option < 0)
                throw DescriptionError(place,
                                       "feature '" + feature.keyword + "' has no option '" + keyword + "'");
            named[static_cast<std::size_t>(option)] = true;
        }
        std::vector<std::uint32_t> options;
        // With '!' the unnamed options are taken, else the named ones. For options A, B, C
        // numbered from 5, "!A|B" yields just 7. Flags rather than a list keep an option that is
        // named twice from counting twice.
        for (std::uint32_t i = 0; i < named.size(); ++i)
            if (named[i] != others)
                options.push_back(description_.firstOption[static_cast<std::size_t>(index)] + i);
        return options;
    }

    // A keyword and what to do with it. Plain function pointers let the tables be constexpr;
    // lambdas without captures convert to them, which is why the reader is passed as an argument.
    template <class Target>
    struct Word {
        std::string_view keyword;
        void (*read)(Reader& reader, Target& target, const Entry& entry);
    };
    template <class Target, std::size_t count>
    void apply(const Word<Target> (&words)[count], Target& target, const Entry& entry) {
        const auto word = std::find_if(std::begin(words), std::end(words),
                                       [&](const auto& known) { return known.keyword == entry.keyword; });
        if (word == std::end(words))
            throw DescriptionError(entry.place, "unknown keyword '*" + entry.keyword + "'");
        word->read(*this, target, entry);
    }

    // Held by reference, so the callback must outlive the reader; in parseDescription it is the
    // caller's argument and does.
    const IncludeReader& include_;
    Description description_;
    std::vector<Combination> combinations_;
    // The feature's index with a copy of the entry: the parsed entries are gone when finish runs,
    // and a reference to a feature would dangle once the vector grows.
    std::vector<std::pair<std::size_t, Entry>> defaults_;
    // Runs parallel to description_.features, for errors that show only in finish.
    std::vector<Place> places_;
    std::vector<std::string> included_;
    std::unordered_map<std::u16string, std::vector<std::pair<WORD, std::u16string>>> words_;
    std::size_t optionsRead_ = 0;
    std::uint32_t optionCount_ = 0;
    int includes_ = 0;
    int group_ = -1;
    std::size_t feature_ = 0;  // the one being read
};

// Blocks of groups and included files come back here, so they may hold whatever the top level may.
// A keyword with a single value replaces what an earlier entry set, which lets a printer change
// what it includes; those that fill lists append.
void Reader::readTopLevel(const Entry& entry) {
    static constexpr Word<Description> words[] = {
        {"Include",
         [](Reader& reader, Description&, const Entry& e) {
             for (const Entry& inner : reader.included(e)) reader.readTopLevel(inner);
         }},
        {"Group", [](Reader& reader, Description&, const Entry& e) { reader.readGroup(e); }},
        {"Feature", [](Reader& reader, Description&, const Entry& e) { reader.readFeature(e); }},
        {"Switch", [](Reader& reader, Description&, const Entry& e) { reader.readSwitch(e); }},
        {"Word", [](Reader& reader, Description&, const Entry& e) { reader.readWord(e); }},
        {"ModelName", [](Reader&, Description& to, const Entry& e) { to.modelName = textOf(e, 0); }},
        {"IsDefault", [](Reader&, Description& to, const Entry& e) { to.isDefault = truthOf(e); }},
        {"DriverName", [](Reader&, Description& to, const Entry& e) { to.driverName = textOf(e, 0); }},
        {"Port", [](Reader&, Description& to, const Entry& e) { to.port = textOf(e, 0); }},
        {"PrintProcessor",
         [](Reader&, Description& to, const Entry& e) { to.printProcessor = textOf(e, 0); }},
        {"Plugin", [](Reader&, Description& to, const Entry& e) { to.plugin = fileNameOf(e, 0); }},
        {"ResourceLibrary",
         [](Reader&, Description& to, const Entry& e) { to.resourceLibrary = fileNameOf(e, 0); }},
        {"HelpFile", [](Reader&, Description& to, const Entry& e) { to.helpFile = Reader::helpFileOf(e); }},
        {"BorderlessForms",
         [](Reader&, Description& to, const Entry& e) { to.borderlessForms = textOf(e, 0); }},
        {"Schema", [](Reader&, Description& to, const Entry& e) { to.schema = textOf(e, 0); }},
        {"PostScript",
         [](Reader& reader, Description& to, const Entry& e) {
             to.postScript = truthOf(e);
             if (to.postScript) reader.addOwnOptions(kPostScriptOptions);
         }},
        {"MaxCopies", [](Reader&, Description& to,
                         const Entry& e) { to.maximumCopies = static_cast<int>(numberOf(e, 0, 1, 9999)); }},
        {"Scaling",
         [](Reader&, Description& to, const Entry& e) {
             // The ranges meet at 100, so the smallest percentage can't exceed the largest and
             // unscaled printing is always within the limits.
             to.scaling = {static_cast<LONG>(numberOf(e, 0, 1, 100)),
                           static_cast<LONG>(numberOf(e, 1, 100, 10000))};
         }},
        {"Files",
         [](Reader&, Description& to, const Entry& e) {
             for (std::size_t i = 0; i < e.values.size(); ++i) to.files.push_back(fileNameOf(e, i));
         }},
        {"Attribute",
         [](Reader&, Description& to, const Entry& e) { to.attributes.push_back(attributeOf(e)); }},
        {"PrinterData",
         [](Reader&, Description& to, const Entry& e) {
             to.printerData.emplace_back(textOf(e, 0), static_cast<DWORD>(numberOf(e, 1, 0, 0x7FFFFFFF)));
         }},
        {"DriverData", [](Reader&, Description& to,
                          const Entry& e) { to.driverData.emplace_back(textOf(e, 0), textOf(e, 1)); }},
        {"Program",
         [](Reader&, Description& to, const Entry& e) {
             to.programs.push_back({textOf(e, 0), textOf(e, 1), fileNameOf(e, 2)});
             to.files.push_back(to.programs.back().file);
         }},
        {"InvalidCombination",
         [](Reader& reader, Description&, const Entry& e) {
             // Members are kept as text, for the features they name may not have been read yet.
             Combination combination{e.place, {}};
             if (e.values.size() < 2 || e.values.size() > 8)
                 throw DescriptionError(e.place, "a combination has two to eight options");
             for (std::size_t i = 0; i < e.values.size(); ++i) combination.members.push_back(memberOf(e, i));
             reader.combinations_.push_back(std::move(combination));
         }},
    };
    apply(words, description_, entry);
}

/// A feature named again is continued, so that a printer can add to what it includes.
void Reader::readFeature(const Entry& entry) {
    const std::string& keyword = textOf(entry, 0);
    if (description_.featureIndex(keyword) < 0) {
        if (description_.features.size() >= kMostFeatures)
            throw DescriptionError(entry.place, "too many features");
        // The keyword serves as name until one is given. Group and spelling are fixed by the first
        // mention; continuing the feature in another group, or with other letter case, doesn't
        // change them.
        description_.add({.keyword = keyword, .name = {toUtf16(keyword), 0}, .group = group_});
        places_.push_back(entry.place);
    }
    // Must be set before the block is read, as *DefaultOption and *Constraints go by it. The
    // reference taken next stays valid through the block because no keyword allowed there adds a
    // feature.
    feature_ = static_cast<std::size_t>(description_.featureIndex(keyword));
    Feature& feature = description_.features[feature_];
    if (entry.values.size() > 1) feature.name = nameOf(entry, 1);
    for (const Entry& inner : entry.block) readFeatureEntry(feature, inner);
}

/// The most common feature: something that is off or on.
void Reader::readSwitch(const Entry& entry) {
    Entry feature = entry;
    feature.block.clear();
    // FALSE comes first and so is option 0, the default of a new switch unless its block says
    // otherwise. The names are marked as quoted, or nameOf would take them for numbers. The
    // switch's own block follows and can therefore rename these options or add to them.
    for (const auto& [keyword, name] : {std::pair{"FALSE", "Off"}, std::pair{"TRUE", "On"}})
        feature.block.push_back({"Option", entry.place, {{keyword, false}, {name, true}}, {}, false});
    feature.block.insert(feature.block.end(), entry.block.begin(), entry.block.end());
    readFeature(feature);
}

void Reader::readFeatureEntry(Feature& feature, const Entry& entry) {
    static constexpr Word<Feature> words[] = {
        {"Include",
         [](Reader& reader, Feature& to, const Entry& e) {
             for (const Entry& inner : reader.included(e)) reader.readFeatureEntry(to, inner);
         }},
        {"Option", [](Reader& reader, Feature& to, const Entry& e) { reader.readOption(to, e); }},
        {"DefaultOption",
         [](Reader& reader, Feature&, const Entry& e) { reader.defaults_.emplace_back(reader.feature_, e); }},
        {"PrinterWide", [](Reader&, Feature& to, const Entry& e) { to.printerWide = truthOf(e); }},
        {"Hidden", [](Reader&, Feature& to, const Entry& e) { to.hidden = truthOf(e); }},
        {"HelpIndex",
         [](Reader&, Feature& to, const Entry& e) {
             to.helpIndex = static_cast<DWORD>(numberOf(e, 0, 0, 0x7FFFFFFF));
         }},
        {"Role", [](Reader&, Feature& to, const Entry& e) { to.role = roleOf(e); }},
    };
    apply(words, feature, entry);
}

void Reader::readOption(Feature& feature, const Entry& entry) {
    static constexpr Word<Option> words[] = {
        {"Id",
         [](Reader&, Option& to, const Entry& e) { to.id = static_cast<DWORD>(numberOf(e, 0, 0, 0xFFFF)); }},
        {"Size", [](Reader&, Option& to, const Entry& e) { to.size = sizeOf(e); }},
        {"Smallest", [](Reader&, Option& to, const Entry& e) { to.smallest = sizeOf(e); }},
        {"Largest", [](Reader&, Option& to, const Entry& e) { to.largest = sizeOf(e); }},
        {"Unprintable", [](Reader&, Option& to, const Entry& e) { to.unprintable = edgesOf(e); }},
        {"Dpi",
         [](Reader&, Option& to, const Entry& e) {
             // One value counts for both directions: 600 means 600 by 600, while 1200 600 sets
             // them apart.
             const LONG x = static_cast<LONG>(numberOf(e, 0, 1, 9600));
             to.dotsPerInch = {x, e.values.size() > 1 ? static_cast<LONG>(numberOf(e, 1, 1, 9600)) : x};
         }},
        {"Hidden", [](Reader&, Option& to, const Entry& e) { to.hidden = truthOf(e); }},
        {"SchemaName", [](Reader&, Option& to, const Entry& e) { to.schemaName = textOf(e, 0); }},
        {"Attribute", [](Reader&, Option& to, const Entry& e) { to.attributes.push_back(attributeOf(e)); }},
        {"Constraints",
         [](Reader& reader, Option& to, const Entry& e) {
             // Each value makes a pair of its own with this option, whereas *InvalidCombination
             // takes its values together. With two values, either one is ruled out alone. An
             // option of the same feature can't be named, as addCombination refuses a feature that
             // occurs twice.
             const std::string& own = reader.description_.features[reader.feature_].keyword;
             for (std::size_t i = 0; i < e.values.size(); ++i)
                 reader.combinations_.push_back({e.place, {{own, to.keyword}, memberOf(e, i)}});
         }},
    };
    const std::string& keyword = textOf(entry, 0);
    int index = optionIndex(feature, keyword);
    if (index < 0) {
        // Only new options count; an option named again is continued, and keeps its index and what
        // was set before.
        if (++optionsRead_ > kMostOptions || feature.options.size() >= kMostOptionsOfFeature)
            throw DescriptionError(entry.place, "too many options");
        index = static_cast<int>(feature.options.size());
        feature.options.push_back({.keyword = keyword, .name = {toUtf16(keyword), 0}});
    }
    Option& option = feature.options[static_cast<std::size_t>(index)];
    if (entry.values.size() > 1) {
        option.name = nameOf(entry, 1);
        option.isNamed = true;
    }
    // Nothing in an option's block adds options, so the reference to this one holds. *Include
    // isn't among the words and is refused here as unknown.
    for (const Entry& inner : entry.block) apply(words, option, inner);
}

std::string contentOf(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    std::error_code error;
    if (!in || !std::filesystem::is_regular_file(file, error))
        throw std::runtime_error("can't read " + file.filename().string());
    // Checked before the content is read into memory. If the size can't be found out, file_size
    // returns the largest possible value, and the file is refused as well.
    if (std::filesystem::file_size(file, error) > kMostBytes)
        throw std::runtime_error(file.filename().string() + " is too large");
    return {std::istreambuf_iterator<char>(in), {}};
}

}  // namespace

Description parseDescription(std::string_view text, const std::string& name, const IncludeReader& include) {
    Reader reader(include);
    reader.readFile(text, name);
    return reader.finish(name);
}

std::shared_ptr<const Description> readDescription(const std::filesystem::path& file) {
    // Names are resolved from the main description's folder, also when an included file includes
    // another. Since fileNameOf allows no folders, all of them lie side by side.
    const auto include = [&](const std::string& name) { return contentOf(file.parent_path() / name); };
    return std::make_shared<const Description>(
        parseDescription(contentOf(file), file.filename().string(), include));
}

}  // namespace platform::drivercore
