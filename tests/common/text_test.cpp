/*
 * Checks copying and appending into fixed arrays, filling in placeholders and reading a leading
 * number. Text that doesn't fit is cut and reported, and the terminator keeps its place.
 */
#include "text.h"

#include <gmock/gmock.h>

TEST(Text, CopiesWithinItsRoom) {
    // Six places hold five characters and the terminator: "exact" fits, "longer" becomes "longe".
    WCHAR room[6];
    EXPECT_EQ(copyText(room, u"exact"), S_OK);
    EXPECT_EQ(textIn(room), u"exact");
    EXPECT_EQ(copyText(room, u"longer"), kTextCut);
    EXPECT_EQ(textIn(room), u"longe");
    EXPECT_EQ(HRCopyString(room, 6, nullptr), E_INVALIDARG);
    EXPECT_EQ(textIn(room), u"longe");

    copyText(room, u"ab");
    EXPECT_EQ(appendText(room, u"cde"), S_OK);
    EXPECT_EQ(appendText(room, u"f"), kTextCut);
    EXPECT_EQ(textIn(room), u"abcde");

    // There is no terminator here, so textIn has to stop at the end of the array.
    const WCHAR full[] = {u'a', u'b'};
    EXPECT_EQ(textIn(full), u"ab");
}

TEST(Text, FormatsWhatATranslationHolds) {
    EXPECT_EQ(formatText(u"%d × %d %s, 100%%", {210, -297, u"mm"}), u"210 × -297 mm, 100%");
    EXPECT_EQ(formatText(u"%lx-%04x", {0xABCDEFu, 0x1Fu}), u"abcdef-001f");
    // A wrong translation shows as such and does no harm.
    EXPECT_EQ(formatText(u"%s and %s, %n", {u"one"}), u"one and %s, %n");
    // A number offered for %s isn't used, and a lone % at the end stays.
    EXPECT_EQ(formatText(u"%s %", {7}), u"%s %");
}

TEST(Text, ReadsNumbersWithinTheirRange) {
    EXPECT_EQ(leadingNumber(u" 42 mm"), 42);
    EXPECT_EQ(leadingNumber(u"-7"), -7);
    EXPECT_EQ(leadingNumber(u"99999999999"), std::nullopt);
    EXPECT_EQ(leadingNumber(u"mm"), std::nullopt);
}
