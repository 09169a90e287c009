/*
 * Puts a printer's options, and the conflicts between them, into words for people to read. Names
 * come from the driver's resource library or from the description itself; the lines built from
 * them go into the list of clashes, and that list into the question whether to settle them. The
 * library stays loaded as long as the object lives.
 */
#include "drivercore/choice_texts.h"

#include <algorithm>

#include "kernel/system_texts.h"
#include "kernel/text.h"
#include "sheets/pages.h"

using namespace std::string_literals;

namespace platform::drivercore {

ChoiceTexts::ChoiceTexts(const Printer& printer) {
    // The flag maps the library without running its entry point or loading what it depends on;
    // only its resources are wanted. The folder is joined as it is, so it must end with a
    // separator.
    if (const std::string& library = printer.description->resourceLibrary; !library.empty())
        library_ = LoadLibraryExW((printer.driverFolder + toUtf16(library)).c_str(), nullptr,
                                  DONT_RESOLVE_DLL_REFERENCES);
}

ChoiceTexts::~ChoiceTexts() {
    if (library_) FreeLibrary(library_);
}

std::u16string ChoiceTexts::text(const DisplayName& name) const {
    return name.resource ? sheets::textOf(library_, MAKEINTRESOURCEW(name.resource)) : name.shown();
}

std::u16string ChoiceTexts::lines(const Choices& choices, const std::vector<int>& features) const {
    std::u16string result;
    for (const int feature : features)
        result += u"    " + text(choices.description().features[static_cast<std::size_t>(feature)].name) +
                  u": " + text(choices.chosenOption(feature).name) + u"\n";
    return result;
}

std::u16string ChoiceTexts::clashes(const Choices& now, bool printerWide) const {
    const auto& features = now.description().features;
    std::u16string result;
    for (const auto& set : now.clashes()) {
        // What the printer is fitted with is no matter of documents.
        const bool concerned = std::any_of(set.begin(), set.end(), [&](int feature) {
            // One feature on the side asked for is enough to show the whole set, including its
            // features from the other side.
            return features[static_cast<std::size_t>(feature)].printerWide == printerWide;
        });
        if (!concerned) continue;
        result += (result.empty() ? u"" : u"\n") + lines(now, set);
        // A set of one clashes with no other choice, so a further line says that the option itself
        // can't be had.
        if (set.size() == 1)
            result += u"    " + text(now.chosenOption(set.front()).name) + u": " +
                      systemText(u"Not available") + u"\n";
    }
    return result;
}

std::u16string ChoiceTexts::question(const Choices& now, const Choices& settled, bool printerWide) const {
    const auto& features = now.description().features;
    std::vector<int> changed;
    for (int i = 0; i < static_cast<int>(features.size()); ++i) {
        const Feature& feature = features[static_cast<std::size_t>(i)];
        // Changes to hidden features, or on the other side, don't count; if there are no others,
        // the question stays empty.
        if (now.chosen(i) != settled.chosen(i) && !feature.hidden && feature.printerWide == printerWide)
            changed.push_back(i);
    }
    if (changed.empty()) return {};
    return systemText(u"These choices exclude each other:") + u"\n\n"s + clashes(now, printerWide) + u"\n"s +
           systemText(u"If you go on, this is chosen instead:") + u"\n\n" + lines(settled, changed);
}

}  // namespace platform::drivercore
