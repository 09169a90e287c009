/*
 * Exercises looking up, selecting, listing, hiding and disabling driver options on a small printer
 * described in text. Each test works through OptionItems or CZVCommon on the printer's block,
 * while a recorder collects the updates sent to the core in the meantime. The order and number of
 * these updates matter as much as the final selection, since options are listed by selecting them
 * one after another. Reading the record empties it, so tests do that before a step whose updates
 * they want to see alone.
 */
#include "frame/option_items.h"

#include <gmock/gmock.h>

#include "frame/czv_common.h"
#include "testing/core.h"

using testing::ElementsAre;

namespace platform {
// One call in a word: feature, selection before and after, and what was set during the call.
static std::string shown(const CoreUpdate& call) {
    // Media 1>2 changed, for example, means that the selection went from the second option to the
    // third. The word marked would show that a conflict mark was still on the item during the
    // call.
    return call.feature + " " + std::to_string(call.previous) + ">" + std::to_string(call.selection) +
           (call.marked ? " marked" : "") + (call.changed ? " changed" : "");
}
}  // namespace platform

namespace {
// Film can't be printed on both sides.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Feature: Media "Paper type" { *Option: Plain "Plain paper" *Option: Thick "Thick paper" *Option: Film "Film"
  *DefaultOption: Thick }
*Feature: Duplex "Both sides" { *Role: DUPLEX
  *Option: None "Off" { *Id: 1 }
  *Option: Long "Long edge" { *Id: 2 *Constraints: (Media.Film) } }
*Feature: Staple { *Option: Off "Off" *Option: One "One" }
)";

// The order of the members matters: block is taken from printer, and options works on block, so
// each needs the one above it.
class Options : public testing::Test {
protected:
    std::vector<std::string> calls() {
        std::vector<std::string> result;
        // take() hands the updates over and leaves none behind. The next call sees only what
        // happened since.
        for (const auto& call : updates.take()) result.push_back(platform::shown(call));
        return result;
    }
    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPrinter);
    OEMCUIPPARAM* block = printer.block();
    OptionItems options{block};
    platform::CoreUpdates updates;
};

TEST_F(Options, ListingShowsEachOptionToTheCoreAndRestoresTheFirst) {
    std::vector<std::u16string> keywords;
    EXPECT_EQ(options.keywords(u"media", keywords, kDocumentSheet), kOptionDone);
    EXPECT_THAT(keywords, ElementsAre(u"Plain", u"Thick", u"Film"));
    // Thick, at index 1, is selected at first. Each of the three options is selected in turn, 0, 1
    // and 2, and a fourth update goes back to 1.
    EXPECT_THAT(calls(), ElementsAre("Media 1>0 changed", "Media 0>1 changed", "Media 1>2 changed",
                                     "Media 2>1 changed"));
    EXPECT_EQ(printer.chosen("Media"), "Thick");

    // The last option is the selected one: nothing to restore.
    ASSERT_TRUE(printer.choose("Media", "Film"));
    calls();
    options.keywords(u"Media", keywords, kPrinterSheet);
    EXPECT_EQ(calls().size(), 3u);
}

TEST_F(Options, AConflictMarkIsAwayWhileTheCoreIsTold) {
    // By the printer's constraint, Long makes Film a conflict. Selecting Film must then be
    // recorded without the word marked, and the mark has to be back on the option afterwards.
    ASSERT_TRUE(printer.choose("Duplex", "Long"));
    ASSERT_TRUE(printer.conflicts("Media", "Film"));
    calls();
    EXPECT_EQ(options.select(u"Media", 2, kDocumentSheet), kOptionDone);
    EXPECT_THAT(calls(), ElementsAre("Media 1>2 changed"));
    EXPECT_TRUE(printer.conflicts("Media", "Film"));
    EXPECT_TRUE(options.hasConflict());

    EXPECT_EQ(options.select(u"Media", 2, kDocumentSheet), kOptionDone);
    EXPECT_THAT(calls(), ElementsAre());  // selected already
    // Media has three options, so 0 to 2 are valid. Indexes on either side are refused as bad
    // arguments, which differs from a feature that doesn't exist.
    EXPECT_EQ(options.select(u"Media", 3, kDocumentSheet), kOptionBadArgument);
    EXPECT_EQ(options.select(u"Media", -1, kDocumentSheet), kOptionBadArgument);
    EXPECT_EQ(options.select(u"Paper", 0, kDocumentSheet), kOptionNotFound);
}

TEST_F(Options, SelectByKeywordTriesUntilItFits) {
    bool matched = false;
    EXPECT_EQ(options.select(u"Media", u"THICK", kDocumentSheet, &matched), kOptionDone);
    EXPECT_TRUE(matched);
    // Options are tried from the first on until the keyword fits, whatever its case. Film, behind
    // the match, is never selected.
    EXPECT_THAT(calls(), ElementsAre("Media 1>0 changed", "Media 0>1 changed"));

    // A keyword that fits nothing is no error here. Only matched tells, and the last update puts
    // Thick back after all three were tried.
    EXPECT_EQ(options.select(u"Media", u"Cloth", kDocumentSheet, &matched), kOptionDone);
    EXPECT_FALSE(matched);
    EXPECT_EQ(printer.chosen("Media"), "Thick");
    EXPECT_EQ(calls().back(), "Media 2>1 changed");

    EXPECT_EQ(options.indexOfKeyword(u"film", u"Media"), 2);
    EXPECT_EQ(calls().back(), "Media 2>1 changed");
    EXPECT_EQ(options.indexOfKeyword(u"Thick", u"Media"), 1);
    EXPECT_EQ(calls().back(), "Media 1>1 changed");  // told even though nothing is to be restored
    // An unknown keyword gives the number of options, one past the last index, while an unknown
    // feature gives -1. A test for negative values alone would take 3 for a valid index.
    EXPECT_EQ(options.indexOfKeyword(u"Cloth", u"Media"), 3);
    EXPECT_EQ(options.indexOfKeyword(u"Cloth", u"Paper"), -1);
}

TEST_F(Options, SelectByNameSaysNothingOfThePreviousOption) {
    OPTITEM* const item = printer.item("Media");
    // Unlike keywords, names have to match in case here.
    EXPECT_EQ(options.selectByName(item, u"film", kDocumentSheet), kOptionNoMatch);
    EXPECT_EQ(options.selectByName(item, u"Film", kDocumentSheet), kOptionDone);
    // The update gives 0 as the previous selection, though Thick at 1 was selected, and it doesn't
    // say that anything changed.
    EXPECT_THAT(calls(), ElementsAre("Media 0>2"));
}

TEST_F(Options, CopiesAreANumberAndNoOption) {
    OPTITEM* copies;
    ASSERT_EQ(options.findById(DMPUB_COPIES_COLLATE, -1, copies), kOptionDone);
    const LONG before = copies->Sel;
    EXPECT_EQ(options.selectById(DMPUB_COPIES_COLLATE, -1, 40), kOptionDone);
    EXPECT_EQ(options.selectByIdAndNotify(DMPUB_COPIES_COLLATE, -1, 40), kOptionDone);
    EXPECT_EQ(copies->Sel, 40);
    // The item has no feature name, hence the leading space. The second call finds 40 already
    // selected and still tells the core.
    EXPECT_THAT(calls(), ElementsAre(" " + std::to_string(before) + ">40 changed", " 40>40 changed"));
    EXPECT_FALSE(options.hasConflict());

    // An index out of range is answered with success when it comes by id, but nothing is selected
    // and the core hears nothing.
    EXPECT_EQ(options.selectById(DMPUB_DUPLEX, -1, 7), kOptionDone);  // no such option
    EXPECT_THAT(calls(), ElementsAre());

    std::vector<FeatureSetting> settings;
    EXPECT_EQ(options.standardSettings(settings), kOptionNotFound);  // the plug-in's page order isn't there
    // The list is filled despite the error code. Copies are in it, with their number as text.
    ASSERT_EQ(settings.size(), 1u);
    EXPECT_EQ(settings[0].option, u"40");
}

TEST_F(Options, TranslatesBetweenKeywordsAndNames) {
    std::u16string text;
    int index = -1;
    EXPECT_EQ(options.nameOfKeyword(u"Media", u"film", text), kOptionDone);
    EXPECT_EQ(text, u"Film");
    // Here the name is compared without regard to case, other than in selectByName.
    EXPECT_EQ(options.keywordOfName(u"Media", u"PLAIN PAPER", text), kOptionDone);
    EXPECT_EQ(text, u"Plain");
    EXPECT_EQ(options.keywordOfName(u"Media", u"Cloth", text), kOptionNoMatch);
    EXPECT_EQ(options.selectedIndex(u"Media", index), kOptionDone);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(options.option(u"Staple"), u"Off");
    EXPECT_EQ(options.option(u"Unheard"), std::nullopt);

    // An option without a name of its own makes the lists unequal.
    printer.item("Media")->pOptType->pOptParam[0].pData = const_cast<WCHAR*>(MAKEINTRESOURCEW(500));
    // The option's text is now a resource number in place of a pointer. With three keywords but
    // fewer names, positions no longer correspond, so an error comes back rather than another
    // option's name.
    EXPECT_EQ(options.nameOfKeyword(u"Media", u"Film", text), kOptionBadArgument);
}

TEST_F(Options, HidesAndDisablesOnce) {
    EXPECT_EQ(options.hide(u"Staple", kDocumentSheet), kOptionDone);
    EXPECT_EQ(options.hide(u"Staple", kDocumentSheet), kOptionAlreadyHidden);
    // The item is disabled by id and then found disabled by name, as both ways lead to the same
    // one.
    EXPECT_EQ(options.disableById(DMPUB_DUPLEX, -1), kOptionDone);
    EXPECT_EQ(options.disable(u"Duplex", kDocumentSheet), kOptionAlreadyDisabled);
    EXPECT_EQ(options.hideOptionById(DMPUB_DUPLEX, -1, 1), kOptionDone);
    EXPECT_EQ(options.hideOptionById(DMPUB_DUPLEX, -1, 1), kOptionAlreadyHidden);
    // Only the first of each pair of calls reaches the core. The selection stays at 0 throughout.
    EXPECT_THAT(calls(), ElementsAre("Staple 0>0", "Duplex 0>0", "Duplex 0>0"));
}

TEST_F(Options, AnswersWithoutAnythingToWorkOn) {
    const OptionItems none(nullptr);
    OPTITEM* item;
    std::u16string text;
    EXPECT_EQ(none.find(u"Media", item), kOptionBadArgument);
    EXPECT_EQ(none.read(u"Media", text), kOptionBadArgument);
    EXPECT_FALSE(none.hasConflict());

    printer.item("Media")->pOptType = nullptr;
    EXPECT_EQ(options.find(u"Media", item), kOptionBadArgument);
    // An item without a type is reported as an error, yet the pointer is set. Callers must go by
    // the result, not by the pointer.
    EXPECT_EQ(item, printer.item("Media"));
}

TEST_F(Options, ListsAreHandedToTheCaller) {
    WCHAR** keywords = nullptr;
    DWORD count = 0;
    ASSERT_EQ(CZVCommon::DWGetFeatureOptionKeywords(block, u"Media", &keywords, &count, kDocumentSheet), 0u);
    ASSERT_EQ(count, 3u);
    EXPECT_EQ(std::u16string(keywords[2]), u"Film");
    // The array and its strings belong to the caller, who gives them back with the count received.
    CZVCommon::VFreeStringArray(keywords, count);
    EXPECT_EQ(CZVCommon::DWGetFeatureOptionNames(block, u"Unheard", &keywords, &count), kOptionNotFound);
    // On failure the pointer is reset, so the array freed just before can't be used or freed again
    // through it.
    EXPECT_EQ(keywords, nullptr);

    WCHAR **features = nullptr, **chosen = nullptr;
    ASSERT_EQ(CZVCommon::DWGetAllFeatureSettings(block, &features, &chosen, &count), 0u);
    ASSERT_EQ(count, 3u);
    EXPECT_EQ(std::u16string(chosen[0]), u"Thick");
    // The two arrays run in parallel, with one count for both, but each has to be freed by itself.
    CZVCommon::VFreeStringArray(features, count);
    CZVCommon::VFreeStringArray(chosen, count);
}
}  // namespace
