/*
 * Builds a small printer from a few lines of text, works on its options by keyword, name or id,
 * and checks what is selected then. The second witness is the list of calls by which the core is
 * told of a selection, each written as one short string. Reading that list empties it, so a bare
 * read between two steps throws away what the preparation caused. Indexes in the expectations
 * count from 0 in the order of the text: Plain is 0, Thick 1, Film 2.
 */
#include "options/option_items.h"

#include <gmock/gmock.h>

#include "testing/core.h"

using testing::ElementsAre;
using namespace std::string_view_literals;

namespace platform {
// One call in a word: feature, selection before and after, and what was set during the call.
static std::string shown(const CoreUpdate& call) {
    return call.feature + " " + std::to_string(call.previous) + ">" + std::to_string(call.selection) +
           (call.marked ? " marked" : "") + (call.changed ? " changed" : "");
}
}  // namespace platform

namespace {
// Film can't be printed on both sides.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*MaxCopies: 99
*Feature: Media "Paper type" { *Option: Plain "Plain paper" *Option: Thick "Thick paper" *Option: Film "Film"
  *DefaultOption: Thick }
*Feature: Duplex "Both sides" { *Role: DUPLEX
  *Option: None "Off" { *Id: 1 }
  *Option: Long "Long edge" { *Id: 2 *Constraints: (Media.Film) } }
*Feature: Staple { *Option: Off "Off" *Option: One "One" }
)";

class Options : public testing::Test {
protected:
    std::vector<std::string> calls() {
        std::vector<std::string> result;
        for (const auto& call : updates.take()) result.push_back(platform::shown(call));
        return result;
    }
    // The order of these members matters: the block comes from the printer, and the items are
    // built on the block.
    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPrinter);
    OEMCUIPPARAM* core = printer.block();
    ChangeableItems options{core};
    platform::CoreUpdates updates;
};

TEST_F(Options, ListingShowsEachOptionToTheCoreAndRestoresTheFirst) {
    EXPECT_THAT(options.keywords(u"media"sv), ElementsAre(u"Plain", u"Thick", u"Film"));
    // Thick, 1, is selected at first. The listing visits 0, 1 and 2 and goes back to 1: four calls
    // for three options.
    EXPECT_THAT(calls(), ElementsAre("Media 1>0 changed", "Media 0>1 changed", "Media 1>2 changed",
                                     "Media 2>1 changed"));
    EXPECT_EQ(printer.chosen("Media"), "Thick");

    // The last option is the selected one: nothing to restore.
    ASSERT_TRUE(printer.choose("Media", "Film"));
    calls();
    options.keywords(u"Media"sv, kPrinterSheet);
    // From 2 it goes to 0, 1 and 2 and ends where it began, so the fourth call falls away.
    EXPECT_EQ(calls().size(), 3u);
}

TEST_F(Options, AConflictMarkIsAwayWhileTheCoreIsTold) {
    ASSERT_TRUE(printer.choose("Duplex", "Long"));
    // Long edge rules out Film, so index 2 bears the mark before it is selected. The call below
    // comes without "marked", and the mark is back afterwards.
    ASSERT_TRUE(printer.conflicts("Media", "Film"));
    calls();
    EXPECT_TRUE(options.select(u"Media"sv, 2));
    EXPECT_THAT(calls(), ElementsAre("Media 1>2 changed"));
    EXPECT_TRUE(printer.conflicts("Media", "Film"));
    EXPECT_TRUE(options.hasConflict());

    EXPECT_TRUE(options.select(u"Media"sv, 2));
    EXPECT_THAT(calls(), ElementsAre());  // selected already
    EXPECT_FALSE(options.select(u"Media"sv, 3));
    EXPECT_FALSE(options.select(u"Media"sv, -1));
    EXPECT_FALSE(options.select(u"Paper"sv, 0));
}

TEST_F(Options, SelectByKeywordTriesUntilItFits) {
    // Case doesn't matter here. Plain is tried first, then Thick fits, and Film isn't tried at
    // all.
    EXPECT_TRUE(options.select(u"Media"sv, u"THICK"));
    EXPECT_THAT(calls(), ElementsAre("Media 1>0 changed", "Media 0>1 changed"));

    EXPECT_FALSE(options.select(u"Media"sv, u"Cloth"));
    EXPECT_EQ(printer.chosen("Media"), "Thick");
    // A keyword that fits nowhere ends with the return from the last option tried, 2, to the old
    // one.
    EXPECT_EQ(calls().back(), "Media 2>1 changed");

    EXPECT_EQ(options.indexOfKeyword(u"film", u"Media"sv), 2);
    EXPECT_EQ(calls().back(), "Media 2>1 changed");
    EXPECT_EQ(options.indexOfKeyword(u"Thick", u"Media"sv), 1);
    EXPECT_EQ(calls().back(), "Media 1>1 changed");  // told even though nothing is to be restored
    EXPECT_EQ(options.indexOfKeyword(u"Cloth", u"Media"sv), std::nullopt);
    EXPECT_EQ(options.indexOfKeyword(u"Cloth", u"Paper"sv), std::nullopt);
}

TEST_F(Options, SelectByNameSaysNothingOfThePreviousOption) {
    OPTITEM* const item = printer.item("Media");
    // Here case matters, and the miss makes no call. The hit reports 0 as the option before,
    // though it was 1.
    EXPECT_FALSE(options.selectByName(item, u"film"));
    EXPECT_TRUE(options.selectByName(item, u"Film"));
    EXPECT_THAT(calls(), ElementsAre("Media 0>2"));
}

TEST_F(Options, CopiesAreANumberAndNoOption) {
    const OPTITEM* const copies = options.findById(DMPUB_COPIES_COLLATE);
    ASSERT_TRUE(copies);
    const LONG before = copies->Sel;
    EXPECT_TRUE(options.selectById(DMPUB_COPIES_COLLATE, 40));
    EXPECT_EQ(copies->Sel, 40);
    EXPECT_THAT(calls(), ElementsAre(" " + std::to_string(before) + ">40 changed"));
    EXPECT_FALSE(options.hasConflict());

    // The answer is true although Duplex has just 0 and 1; what shows that nothing happened is
    // that no call follows.
    EXPECT_TRUE(options.selectById(DMPUB_DUPLEX, 7));  // no such option
    EXPECT_THAT(calls(), ElementsAre());

    const auto settings = options.standardSettings();  // the plug-in's page order isn't there
    ASSERT_EQ(settings.size(), 1u);
    EXPECT_EQ(settings[0].option, u"40");
}

TEST_F(Options, TranslatesBetweenKeywordsAndNames) {
    EXPECT_EQ(options.nameOfKeyword(u"Media"sv, u"film"), u"Film");
    EXPECT_EQ(options.keywordOfName(u"Media"sv, u"PLAIN PAPER"), u"Plain");
    EXPECT_EQ(options.keywordOfName(u"Media"sv, u"Cloth"), std::nullopt);
    EXPECT_EQ(options.selectedIndex(u"Media"sv), 1);
    EXPECT_EQ(options.option(u"Staple"sv), u"Off");
    EXPECT_EQ(options.option(u"Unheard"sv), std::nullopt);

    // An option without a name of its own makes the lists unequal.
    printer.item("Media")->pOptType->pOptParam[0].pData = const_cast<WCHAR*>(MAKEINTRESOURCEW(500));
    // Film still has its name, but three keywords now stand against two names, so places can't be
    // matched.
    EXPECT_EQ(options.nameOfKeyword(u"Media"sv, u"Film"), std::nullopt);
}

TEST_F(Options, HidesAndDisablesOnce) {
    // The second round succeeds again and makes no call: six requests, three calls.
    for (int times = 0; times < 2; ++times) {
        EXPECT_TRUE(options.hide(u"Staple"sv));
        EXPECT_TRUE(options.hideById(DMPUB_DUPLEX));
        EXPECT_TRUE(options.hideOptionById(DMPUB_DUPLEX, 1));
    }
    EXPECT_FALSE(options.hide(u"Unheard"sv));
    EXPECT_THAT(calls(), ElementsAre("Staple 0>0", "Duplex 0>0", "Duplex 0>0"));
}

TEST_F(Options, DoWithoutAnItem) {
    const OptionItems none(nullptr);
    EXPECT_EQ(none.find(u"Media"sv), nullptr);
    EXPECT_EQ(none.option(u"Media"sv), std::nullopt);
    EXPECT_FALSE(none.hasConflict());
    EXPECT_EQ(options.find(u"Unheard"sv), nullptr);
    // An item without a type is as good as absent, even under its right name.
    printer.item("Media")->pOptType = nullptr;
    EXPECT_EQ(options.find(u"Media"sv), nullptr);
}

TEST(Features, HaveTheKeywordOfTheirPrintersLanguage) {
    for (const std::string pdl : {"PDL_PS", "PDL_PCL6"}) {
        // Both features are there with different options, so the answer shows which keyword was
        // used: Right for PostScript, Left for PCL.
        auto printer = platform::PrinterOptions::fromText(
            "*ModelName: \"Test\"\n*Attribute: ZVPDLType \"" + pdl +
            "\"\n*Feature: StapleLocation { *Option: Right }\n*Feature: Stapling { *Option: Left }\n");
        const OptionItems options(printer.block());
        EXPECT_EQ(options.option(Feature::Stapling), pdl == "PDL_PS" ? u"Right" : u"Left");
        EXPECT_TRUE(isFeature(printer.item("StapleLocation"), Feature::Stapling));
    }
}
}  // namespace
