/*
 * Holds the chosen options and the paper in each tray, and carries both over when the list of
 * papers changes. They refer to options by index, so the change goes through keywords, which
 * outlast a shift of the indexes.
 */
#include "drivercore/settings.h"

#include <compstui.h>

#include <algorithm>

namespace platform::drivercore {
namespace {

const std::string* find(const std::vector<Attribute>& attributes, std::string_view keyword) {
    const auto found = std::find_if(attributes.begin(), attributes.end(),
                                    [&](const Attribute& known) { return known.keyword == keyword; });
    return found == attributes.end() ? nullptr : &found->value;
}

}  // namespace

Settings::Settings(std::shared_ptr<const Description> description) : choices(std::move(description)) {
    const Description& known = choices.description();
    const int sources = known.featureWithRole(DMPUB_DEFSOURCE);
    const int papers = known.featureWithRole(DMPUB_FORMNAME);
    // Without either feature trayForms stays empty, and so adopt never uses a missing paper
    // feature as an index.
    if (sources < 0 || papers < 0) return;
    trayForms.assign(known.features[static_cast<std::size_t>(sources)].options.size(),
                     choices.chosen(papers) + 1);
}

void Settings::adopt(std::shared_ptr<const Description> description) {
    // The copy keeps the earlier options at hand after choices is replaced. Features are matched
    // by position, so the new description must have them in the same order.
    const Choices before = choices;
    const auto& earlier = before.description().features;
    Choices now(description);
    for (int i = 0; i < static_cast<int>(earlier.size()); ++i) {
        const int option =
            optionIndex(description->features[static_cast<std::size_t>(i)], before.chosenOption(i).keyword);
        if (option >= 0) now.choose(i, option);
    }
    choices = now;
    const int papers = description->featureWithRole(DMPUB_FORMNAME);
    for (LONG& form : trayForms) {
        if (form == 0) continue;
        // Form 5 is option 4 of the earlier papers; if its keyword now stands at index 6, the form
        // becomes 7.
        const auto& paper =
            earlier[static_cast<std::size_t>(papers)].options[static_cast<std::size_t>(form - 1)];
        const int index = optionIndex(description->features[static_cast<std::size_t>(papers)], paper.keyword);
        form = (index < 0 ? Choices(description).chosen(papers) : index) + 1;
    }
}

const std::string* Settings::valueOf(std::string_view keyword) const {
    const Description& description = choices.description();
    const int feature = description.featureIndex(keyword);
    if (feature >= 0) return &choices.chosenOption(feature).told();
    // The first feature whose chosen option has the attribute wins, before the description's own
    // attributes.
    for (int i = 0; i < static_cast<int>(description.features.size()); ++i)
        if (const std::string* value = find(choices.chosenOption(i).attributes, keyword)) return value;
    return find(description.attributes, keyword);
}

}  // namespace platform::drivercore
