/*
 * Checks how the text of a printer description becomes features and options, and how a set of
 * choices keeps track of the combinations the description forbids. Short texts go through parse(),
 * which also supplies the files they include. The fixture wraps the result in a Choices object and
 * turns names into the indexes it works with. From there the tests choose options, look at the
 * marks for conflicts and let resolve() remove them. The last test reads the sample printers'
 * descriptions instead and looks for names without translations.
 */
#include "drivercore/description.h"

#include <gmock/gmock.h>

#include <map>
#include <set>

#include "drivercore/options.h"
#include "kernel/text.h"
#include "testing/core.h"
#include "testing/installed_machine.h"
#include "testing/system.h"

using namespace platform::drivercore;
using testing::HasSubstr;

namespace {

// The tests lean on these relations. Long and Short are each ruled out by Film alone and by a
// missing Unit alone. The combination at the end needs its three parts together, and "!None" in it
// stands for either way of printing on both sides. Staple names its default; the other features
// start with their first option, which leaves the starting choices free of conflicts.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Include: "papers"
*Group: "Finishing" {
  *Feature: Duplex "Both sides" { *Role: DUPLEX
    *Option: None "Off" { *Id: 1 }
    *Option: Long "Flip on long edge" { *Id: 2 *Constraints: (Media.Film, Unit.Missing) }
    *Option: Short "Flip on short edge" { *Id: 3 *Constraints: (Media.Film, Unit.Missing) } }
  *Feature: Staple { *Option: Off *Option: One *Option: Two *DefaultOption: One } }
*Feature: Unit { *PrinterWide: TRUE *Option: Present *Option: Missing }
*% Two staples through a booklet of thick paper are too much.
*InvalidCombination: (Staple.Two, Duplex.!None, Media.Thick)
)";
constexpr char kPapers[] = R"(*Feature: Media "Paper type" { *Option: Plain *Option: Thick *Option: Film })";

// Stands in for the file system. "papers" is the normal case, "itself" would include itself
// without end, and any other name fails as an unreadable file does, so that the parser's handling
// of the exception can be seen.
Description parse(std::string_view text) {
    return parseDescription(text, "printer", [](const std::string& name) -> std::string {
        if (name == "papers") return kPapers;
        if (name == "itself") return "*Include: \"itself\"";
        throw std::runtime_error("can't read " + name);
    });
}

// Names have to exist in the description, since the index found is used on the features without a
// check. The description is shared and constant; what a test changes are the choices.
struct Fixture : testing::Test {
    Choices choices{std::make_shared<const Description>(parse(kPrinter))};
    int feature(std::string_view name) { return choices.description().featureIndex(name); }
    int option(std::string_view name, std::string_view option) {
        return optionIndex(choices.description().features[static_cast<std::size_t>(feature(name))], option);
    }
    void choose(std::string_view name, std::string_view which) {
        choices.choose(feature(name), option(name, which));
    }
    bool conflicts(std::string_view name, std::string_view which) {
        return choices.conflicts(feature(name), option(name, which));
    }
    std::string chosen(std::string_view name) { return choices.chosenOption(feature(name)).keyword; }
};

}  // namespace

TEST_F(Fixture, ReadsFeaturesGroupsAndDefaults) {
    const Description& read = choices.description();
    EXPECT_EQ(read.groups.size(), 1u);
    // The description writes "Duplex", so the lookup by name doesn't mind upper and lower case.
    EXPECT_EQ(read.features[static_cast<std::size_t>(feature("duplex"))].name.text, u"Both sides");
    // Media comes from the included file and stands outside the group's braces, which gives it no
    // group.
    EXPECT_EQ(read.features[static_cast<std::size_t>(feature("Media"))].group, -1);
    EXPECT_EQ(chosen("Staple"), "One");
    EXPECT_TRUE(read.features[static_cast<std::size_t>(feature("Unit"))].printerWide);
}

// One description, read once, has to answer in both languages, so shown() must look at the user's
// language when it is called and not when the text is read. The plain text stays "Off" throughout,
// since that is what gets stored. The default system is put back for the last check, which also
// keeps the language out of later tests.
TEST_F(Fixture, NamesAreShownInTheUsersLanguageAndStoredInEnglish) {
    const Description read = parse(std::string(kPrinter) + R"(
*Word: "Off" de "Aus" he "כבוי")");
    const auto optionOf = [&](std::string_view name) -> const DisplayName& {
        return read.features[static_cast<std::size_t>(read.featureIndex(name))].options[0].name;
    };
    platform::useSystem({.userInterfaceLanguage = 0x0C07});
    EXPECT_EQ(optionOf("Duplex").shown(), u"Aus");
    EXPECT_EQ(optionOf("Duplex").text, u"Off");
    platform::useSystem({});
    EXPECT_EQ(optionOf("Duplex").shown(), u"Off");
}

// A mark says that the option would complete a forbidden combination with what the other features
// have chosen now. Short is therefore free while Long is chosen and the paper is plain. Once Film
// is chosen, both are marked, though just one of them is in use. None never stands in a
// combination and is the way out.
TEST_F(Fixture, MarksWhatTheOtherChoicesForbid) {
    EXPECT_FALSE(conflicts("Media", "Film"));
    choose("Duplex", "Long");
    EXPECT_TRUE(conflicts("Media", "Film"));
    EXPECT_FALSE(conflicts("Duplex", "Short"));
    choose("Media", "Film");
    EXPECT_TRUE(choices.hasConflict());
    EXPECT_TRUE(conflicts("Duplex", "Long") && conflicts("Duplex", "Short") && conflicts("Media", "Film"));
    EXPECT_FALSE(conflicts("Duplex", "None"));
    choose("Duplex", "None");
    EXPECT_FALSE(choices.hasConflict());

    // Three together: each is free until the two others are there.
    choose("Media", "Thick");
    EXPECT_FALSE(conflicts("Staple", "Two"));
    choose("Duplex", "Short");
    EXPECT_TRUE(conflicts("Staple", "Two"));
}

TEST_F(Fixture, MarksFollowEveryOrderOfChoices) {
    // Whatever way led there, the marks are those of a fresh look at the combinations; the watcher hears each
    // change.
    std::map<std::pair<int, int>, bool> heard;
    // The watcher is set before the first choice. The starting choices mark nothing, so a pair it
    // hasn't heard of reads as false from the map, which is right.
    choices.watch([&](int feature, int option, bool now) { heard[{feature, option}] = now; });
    const Description& read = choices.description();
    std::uint32_t random = 1;
    for (int step = 0; step < 2000; ++step) {
        // A fixed start gives the same walk on each run, so a failing step can be repeated. The
        // unsigned product may wrap. The low bits of such a generator repeat quickly, so the
        // feature and the option are taken from higher ones.
        random = random * 1664525 + 1013904223;
        const int which = static_cast<int>((random >> 16) % read.features.size());
        choices.choose(
            which,
            static_cast<int>((random >> 8) % read.features[static_cast<std::size_t>(which)].options.size()));
        // This one gets the same choices in a single pass over the features and knows nothing of
        // the earlier steps. A mark left behind or lost on the way would show as a difference.
        Choices fresh(std::make_shared<const Description>(read));
        for (int i = 0; i < static_cast<int>(read.features.size()); ++i) fresh.choose(i, choices.chosen(i));
        for (int i = 0; i < static_cast<int>(read.features.size()); ++i)
            for (int o = 0; o < static_cast<int>(read.features[static_cast<std::size_t>(i)].options.size());
                 ++o) {
                ASSERT_EQ(choices.conflicts(i, o), fresh.conflicts(i, o)) << step;
                ASSERT_EQ((heard[{i, o}]), choices.conflicts(i, o)) << step;
            }
    }
}

TEST_F(Fixture, ResolutionKeepsThePrinterAndWhatIsNamed) {
    choose("Duplex", "Long");
    choose("Media", "Film");
    // A copy, so that both ways of resolving start from the same conflict between Long and Film.
    // With Duplex named, the paper gives way; with nothing named, Duplex does.
    Choices keepsDuplex = choices;
    const int keep[] = {feature("Duplex")};
    keepsDuplex.resolve(keep);
    EXPECT_EQ(keepsDuplex.chosenOption(feature("Duplex")).keyword, "Long");
    EXPECT_EQ(keepsDuplex.chosenOption(feature("Media")).keyword, "Plain");

    choices.resolve();
    EXPECT_EQ(chosen("Media"), "Film");
    EXPECT_EQ(chosen("Duplex"), "None");

    // Unit is printer-wide: it tells what is installed, and resolving can't change that. Duplex
    // gives way here although it is named in keep. The paper goes back to Plain first, so that the
    // missing unit is the one cause of conflict.
    choose("Unit", "Missing");
    choose("Media", "Plain");
    choose("Duplex", "Short");
    choices.resolve(keep);
    EXPECT_EQ(chosen("Unit"), "Missing");
    EXPECT_EQ(chosen("Duplex"), "None");
    EXPECT_FALSE(choices.hasConflict());
}

// All three features start at their second option, so Draft collides with Photo. Turning Media to
// Plain would collide with Gloss, which leaves Media no option while both named features stay.
// Draft must remain on, so the result without conflict can only be Plain with Gloss off.
TEST(Description, ResolutionMakesRoomForWhatIsLeftNoOption) {
    // A draft rules out photo paper, gloss any other: one of them has to go.
    Choices choices(std::make_shared<const Description>(parse(
        "*ModelName: \"x\"\n*Feature: Draft { *Option: Off *Option: On }\n"
        "*Feature: Gloss { *Option: Off *Option: On }\n*Feature: Media { *Option: Plain *Option: Photo }\n"
        "*InvalidCombination: (Draft.On, Media.Photo)\n*InvalidCombination: (Gloss.On, Media.Plain)")));
    for (const int feature : {0, 1, 2}) choices.choose(feature, 1);
    const int keep[] = {0, 1};
    choices.resolve(keep);
    EXPECT_FALSE(choices.hasConflict());
    EXPECT_EQ(choices.chosen(0), 1);
}

// Messages start with the file and the line. Several cases give just a part of the message, which
// is enough for HasSubstr. A text that is accepted is reported and the loop goes on, while an
// exception of another type would end the test.
TEST(Description, ErrorsNameFileAndLine) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"*ModelName: \"x\"\n*Feature: A { *Option: B", "printer:2: a block isn't closed"},
        {"*ModelName: \"x\"\n\n*Fature: A", "printer:3: unknown keyword '*Fature'"},
        {"*ModelName: \"x\n", "printer:1: a text isn't closed"},
        {"*ModelName: \"x\"\n*Feature: A { }", "printer:2: feature 'A' has no options"},
        {"*ModelName: \"x\"\n*Feature: A { *Option: B\n*DefaultOption: C }",
         "printer:3: feature 'A' has no option 'C'"},
        {"*ModelName: \"x\"\n*Feature: A { *Option: B }\n*InvalidCombination: (A.B, C.D)",
         "printer:3: there is no feature 'C'"},
        {"*ModelName: \"x\"\n*Feature: A { *Option: B *Option: C }\n*InvalidCombination: (A.B, A.C)",
         "printer:3: a combination names the feature 'A' twice"},
        {"*Include: \"../secret\"", "printer:1: '../secret' is no plain file name"},
        {"*Include: \"missing\"", "printer:1: can't read missing"},
        {"*Include: \"itself\"", "too many files include each other"},
        {"*Feature: A { *Option: B { *Size: 1 99999999999 } }", "is no number from"},
        {"}", "'}' without a block"},
        {"", "printer: no *ModelName"},
    };
    for (const auto& [text, message] : cases) {
        try {
            parse(text);
            ADD_FAILURE() << "accepted: " << text;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr(message));
        }
    }
}

/// But for products, standards and sizes that are called alike everywhere.
TEST(SampleDescriptions, AreReadInAllLanguages) {
    const std::set<std::u16string> names = {u"Adobe RGB (1998)",
                                            u"Adobe RGB 1998",
                                            u"Apple RGB",
                                            u"Coated FOGRA27",
                                            u"Euroscale",
                                            u"Executive",
                                            u"Glintra",
                                            u"Hueloom",
                                            u"Japan Color 2001",
                                            u"Legal",
                                            u"Letter",
                                            u"PostScript",
                                            u"Quorvane Breadth 500",
                                            u"Quorvane Breadth 800",
                                            u"Statement",
                                            u"Super B",
                                            u"Tabloid",
                                            u"TrueType",
                                            u"US Web Coated (SWOP)"};
    // More than three small letters from a to z make a word: "Letter" has five and is checked, a
    // capital with three small ones isn't.
    const auto isWord = [](std::u16string_view text) {  // not "A4" or "600 dpi"
        const auto isSmall = [](char16_t letter) { return letter >= u'a' && letter <= u'z'; };
        return !text.ends_with(u" dpi") && std::ranges::count_if(text, isSmall) > 3;
    };
    const auto check = [&](const DisplayName& name) {
        // A name passes with two or more translations, when it is no word, or when it is one of
        // the names above.
        EXPECT_TRUE(name.translations.size() >= 2 || !isWord(name.text) || names.contains(name.text))
            << platform::toUtf8(name.text) << " has no *Word in printers/words.gpi";
    };
    for (const auto& sample : platform::testing::samplePrinters()) {
        const auto description = readDescription(platform::samplePrinter(sample.description));
        for (const DisplayName& group : description->groups) check(group);
        for (const Feature& feature : description->features) {
            // A hidden feature is skipped together with its options.
            if (feature.hidden) continue;
            check(feature.name);
            for (const Option& option : feature.options)
                if (!option.hidden && option.isNamed) check(option.name);
        }
    }
}
