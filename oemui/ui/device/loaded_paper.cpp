/*
 * Describes the paper in each source of a printer for wide paper, as lines of text or as lists of
 * types and names. sourcesOf gives the sources, and none for other printers, so both public
 * functions then come back empty. For each source a short-lived LoadedSource reads the values and
 * tells real ones from unknown or unloaded paper. LoadedMedia::contains then searches the lists.
 */
#include "device/loaded_paper.h"

#include <algorithm>

#include "device/rolls.h"
#include "rules/feature_questions.h"

namespace {
enum : int {
    kInches = 3333,
    kBehindLabel = 3994,
    kSeparator = 4984,
    kCustom = 5088,
    kUnknown = 5090,
    kUnloaded = 5092
};

// Holds a reference and a view, so the sheet and the text of the source must outlive it.
class LoadedSource {
public:
    LoadedSource(const CZVUiContext& sheet, std::u16string_view source) : sheet(sheet), source(source) {}

    /// Empty when it can't be told.
    std::u16string line() const {
        const std::u16string name = read(RollValue::Name);
        std::u16string width = read(RollValue::Width), unit;
        // The width may be just the word for a custom size, in the language of the sheet. The
        // number then comes from CustomWidth and gets its unit here: "30" becomes "30 inches".
        // Other widths are shown as they were read.
        if (equalNoCase(width, sheet.text(kCustom))) {
            width = read(RollValue::CustomWidth);
            unit = u' ' + sheet.text(kInches);
        }
        // The name wins over the type. The separator is added only behind one of them, so a width
        // that is known alone stands directly behind the label.
        std::u16string line = isTold(name) ? name : told(RollValue::Type);
        if (isTold(width)) line += (line.empty() ? u"" : sheet.text(kSeparator) + u' ') + width + unit;
        // Name and width must agree before the source is called unknown or unloaded. If they
        // differ, the line stays empty.
        const auto areBoth = [&](auto isSo) { return isSo(sheet.texts, name) && isSo(sheet.texts, width); };
        if (line.empty() && areBoth(isUnknownPaper)) line = sheet.text(kUnknown);
        if (line.empty() && areBoth(isUnloadedPaper)) line = sheet.text(kUnloaded);
        return line.empty() ? line : label() + sheet.text(kBehindLabel) + u' ' + line;
    }
    /// Empty for what is unknown or gone.
    std::u16string told(RollValue value) const {
        const std::u16string text = read(value);
        return isTold(text) ? text : std::u16string();
    }

private:
    std::u16string read(RollValue value) const {
        return rollText(sheet, source, value).value_or(std::u16string());
    }
    bool isTold(const std::u16string& text) const {
        return !text.empty() && !isUnknownPaper(sheet.texts, text) && !isUnloadedPaper(sheet.texts, text);
    }
    /// The driver knows how a third roll is called.
    std::u16string label() const {
        // Goes from the label in the table of rolls to the driver's name for the input bin, and at
        // last to the keyword itself.
        if (const RollSource* const known = findRollSource(source)) return sheet.text(known->label);
        return sheet.options().nameOfKeyword(Feature::InputBin, source).value_or(std::u16string(source));
    }

    const CZVUiContext& sheet;
    const std::u16string_view source;
};

std::vector<std::u16string> sourcesOf(const CZVUiContext& sheet) {
    const Rolls rolls(sheet.options());
    return BIsPlotvanePrinter(sheet) && rolls.exist() ? rolls.present() : std::vector<std::u16string>();
}
}  // namespace

std::u16string loadedPaperText(const CZVUiContext& sheet) {
    std::u16string text;
    // Unknown sources still add a line break, which keeps the others on their own lines. The text
    // is therefore not empty even if nothing is known, and this flag has to tell.
    bool isKnown = false;
    for (const std::u16string& source : sourcesOf(sheet)) {
        const std::u16string line = LoadedSource(sheet, source).line();
        isKnown |= !line.empty();
        text += line + u'\n';
    }
    return isKnown ? text : std::u16string();
}

LoadedMedia loadedMedia(const CZVUiContext& sheet) {
    LoadedMedia media;
    for (const std::u16string& source : sourcesOf(sheet)) {
        const LoadedSource loaded(sheet, source);
        // Untold values are added as empty texts, so the same index means the same source in both
        // lists.
        media.types.push_back(loaded.told(RollValue::Type));
        media.names.push_back(loaded.told(RollValue::Name));
    }
    return media;
}

bool LoadedMedia::contains(std::u16string_view medium) const {
    const auto isThis = [&](std::u16string_view told) { return equalNoCase(told, medium); };
    const auto isOfMaker = [&](std::u16string_view name) {
        // A name may begin with the maker's, so only its end is compared, and that must start a
        // word: "Maker Glossy" contains "Glossy", "Semiglossy" doesn't. A name shorter than the
        // medium is compared whole and fails.
        const std::size_t before = name.size() - std::min(name.size(), medium.size());
        return isThis(name.substr(before)) && (before == 0 || name[before - 1] == u' ');
    };
    return std::ranges::any_of(types, isThis) || std::ranges::any_of(names, isOfMaker);
}
