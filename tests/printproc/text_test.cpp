// What the bytes of raw and text documents are taken for.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "form_feed_scanner.h"
#include "job_parameters.h"
#include "testing/system.h"
#include "text_formatter.h"

namespace {

/// The text as it stands on an endless page; "|" ends a page. Given in pieces, as the spooler reads it.
std::string typed(const TextRules& rules, std::initializer_list<std::string> pieces) {
    TextFormatter formatter(rules);
    std::vector<std::string> lines(1);
    TextRun run;
    std::string kept;
    for (const std::string& piece : pieces) {
        const std::string whole = kept + piece;
        std::string_view data = whole;
        while (formatter.FormatTextLine(data, run)) {
            std::string& line = lines.back();
            if (!run.text.empty()) line.resize(std::max(line.size(), run.column + run.text.size()), ' ');
            line.replace(run.column, run.text.size(), run.text);
            if (run.endsPage) line += '|', lines.emplace_back();
            if (run.endsLine) lines.emplace_back();
        }
        kept = data;
    }
    std::string all;
    for (const std::string& line : lines) all += (all.empty() ? "" : "/") + line;
    return all;
}

TEST(Text, IsBrokenIntoLines) {
    const TextRules plain{.columns = 10, .tabStop = 4};
    EXPECT_EQ(typed(plain, {"one\r\ntwo\nthree\rfour"}), "one/two/three/four");
    EXPECT_EQ(typed(plain, {"one\r", "\ntwo"}), "one/two");  // the pair may be read in two pieces
    EXPECT_EQ(typed(plain, {"one\r\n\r\ntwo\fthree"}), "one//two|/three");
    EXPECT_EQ(typed(plain, {"0123456789abc"}), "0123456789/abc");
    EXPECT_EQ(typed(plain, {"a\tb", "c\td"}), "a   bc  d");
    // A tab goes on behind the end of the line, and stops go by the line as it was written.
    EXPECT_EQ(typed(plain, {"012345678\tx\ty"}), "012345678 /  x   y");

    TextRules bare = plain;
    bare.returnFeedsLine = false;
    EXPECT_EQ(typed(bare, {"abc\rX\r\nnext"}), "Xbc/next");
    bare.lineFeedReturns = false;
    EXPECT_EQ(typed(bare, {"abc\ndef"}), "abc/   def");
}

TEST(Text, KeepsDoubleByteCharactersWhole) {
    const TextRules japanese{.columns = 5, .tabStop = 8, .codePage = 932};
    EXPECT_EQ(typed(japanese, {"ab\x83",
                               "\x5C"
                               "c"}),
              "ab\x83\x5C"
              "c");
    EXPECT_EQ(typed(japanese, {"abcd\x83\x5C"}), "abcd/\x83\x5C");
}

bool needsFormFeed(FormFeed wanted, std::string_view text) {
    FormFeedScanner scanner(wanted);
    scanner.Scan(text);
    return scanner.NeedsFormFeed();
}

TEST(FormFeeds, AreMissingWhereTextComesLast) {
    using namespace std::string_view_literals;
    const struct {
        std::string_view text;
        bool appended, whenMissing;
    } cases[] = {
        {""sv, true, true},
        {"text"sv, true, true},
        {"text\f\r\n"sv, true, false},
        {"text\x1B"
         "E\r"sv,
         false, false},
        {"text\x1Bo"sv, false, false},
        {"\f\x1BK\3\0\f\f\f"sv, true, false},  // three bytes of graphics
        {"x\x1BK\1\0\f\f"sv, true, false},     // one, and a form feed
        {"x\x1BK\2\0\f\f"sv, true, true},      // both are graphics
        {"x\x1B[g\1\0\f"sv, true, true},
        {"x\x1B"
         "D\f\f\0"sv,
         true, true},  // tab stops up to a zero
        {"x\x1B"
         "0\f"sv,
         true, false},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(needsFormFeed(FormFeed::Appended, one.text), one.appended) << one.text;
        EXPECT_EQ(needsFormFeed(FormFeed::WhenMissing, one.text), one.whenMissing) << one.text;
        EXPECT_FALSE(needsFormFeed(FormFeed::None, one.text));
    }
}

TEST(Parameters, CountOnlyWhenTheyAreWellFormed) {
    const auto copies = [](std::u16string_view text) {
        return FindJobParameter(text, u"COPIES").value_or(0);
    };
    EXPECT_EQ(copies(u"COPIES=3;TABS=4;"), 3u);
    EXPECT_EQ(copies(u"TABS=4; copies= 2;"), 2u);
    EXPECT_EQ(copies(u"COPIESWANTED=5x;"), 5u);
    for (const auto* text :
         {u"COPIES=3", u"COPIES=x;", u"COPIES =2;", u"COPIES=2 ;", u"COPIES=;", u"COP=2;", u""})
        EXPECT_EQ(copies(text), 0u);
}

}  // namespace
