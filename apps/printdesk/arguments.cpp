/*
 * Sorts the words once, from left to right, into options with their values and the rest, so that
 * later questions are plain look-ups; the first mistake throws, and no object comes about.
 */
#include "arguments.h"

namespace printdesk {

Arguments::Arguments(const std::vector<std::string>& words, const std::map<std::string, Takes>& known) {
    bool optionsEnded = false;
    for (std::size_t i = 0; i < words.size(); ++i) {
        const std::string& word = words[i];
        // A lone "-" is too short for an option and goes to the rest.
        if (optionsEnded || word.size() < 2 || word[0] != '-') {
            rest_.push_back(word);
        } else if (word == "--") {
            optionsEnded = true;
        } else {
            const std::size_t equals = word.find('=');
            const std::string name = word.substr(0, equals);
            const auto option = known.find(name);
            if (option == known.end()) throw UsageError("unknown option " + name);
            if (option->second == Takes::Nothing) {
                if (equals != std::string::npos) throw UsageError(name + " takes no value");
                values_[name];
            } else if (equals != std::string::npos) {
                values_[name] = word.substr(equals + 1);
            } else if (i + 1 < words.size()) {
                // The next word is taken whatever it looks like, even "--", and the increment
                // keeps the loop from reading it again. An option given twice keeps its last
                // value.
                values_[name] = words[++i];
            } else {
                throw UsageError(name + " needs a value");
            }
        }
    }
}

std::optional<std::string> Arguments::value(const std::string& option) const {
    const auto found = values_.find(option);
    if (found == values_.end()) return std::nullopt;
    return found->second;
}

}  // namespace printdesk
