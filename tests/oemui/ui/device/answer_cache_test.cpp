/*
 * Checks in which form a device's answers are kept for a printer and how they are read back.
 * kept() stores an answer under a name and describes what stands there afterwards. The tests
 * mostly use the name X again and again, so the order of steps matters: an answer that isn't taken
 * shows by the earlier value still being there. The last test shows that one user's values are not
 * seen by another.
 */
#include "device_printer.h"
#include "testing/users.h"
#include "text.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
struct Answers : DevicePrinter {
    /// What is kept after the device answered: a text in quotes, a number, or bytes.
    std::u16string kept(const DeviceAnswer& answer, const std::u16string& name = u"X") {
        // cache() makes a new object on each call, so what is read next doesn't depend on the
        // object that stored it.
        EXPECT_TRUE(cache().store(name, answer));
        const auto value = cache().stored(name);
        if (!value) return u"nothing";
        if (value->type == REG_SZ) return u"'" + value->text() + u"'";
        if (value->type == REG_DWORD) return formatText(u"%d", {*value->number()});
        return formatText(u"%d bytes", {static_cast<int>(value->bytes.size())});
    }
};

TEST_F(Answers, AreKeptInTheFormThatTheyHave) {
    // Lowest byte first: 2 * 256 = 512. The next two answers leave this value, though store still
    // reports success.
    EXPECT_EQ(kept({1, {0, 2, 0, 0}}), u"512");
    EXPECT_EQ(kept({1, {7, 0}}), u"512");  // half a number changes nothing
    EXPECT_EQ(kept({3, {1, 2, 3, 4}}), u"512");
    EXPECT_EQ(kept({4, {'A', '4', 0}}), u"'A4'");
    EXPECT_EQ(kept({4, {}}), u"''");
    const std::vector<BYTE> strange = {0xFF, 1, 2, 3, 4, 5, 6, 7};
    for (const Placeholder other : {Placeholder::Number, Placeholder::ZeroByte}) {
        // What was laid down before decides the form: these bytes stay bytes here, but become a
        // text after Placeholder::Text.
        cache().put(u"X", other);
        EXPECT_EQ(kept({4, strange}), u"8 bytes");
    }
    cache().put(u"X", Placeholder::Text);
    // Eight characters, one for each byte, and the two quotes.
    EXPECT_EQ(kept({4, strange}).size(), 10u);  // asked for as a text
    const WCHAR available[] = u"MEDIA-NAMES-AVAILABLE";
    EXPECT_EQ(kept({4, {'0', '0'}}, available), u"2 bytes");
}

TEST_F(Answers, MayTellHowTheyAreWritten) {
    // The first two bytes tell how the rest is written and don't become part of the text. After 2,
    // 78 each character takes two bytes, lowest first, and a single byte left at the end is
    // dropped.
    EXPECT_EQ(kept({4, {1, 21, 'A', 'B'}}), u"'AB'");
    EXPECT_EQ(kept({4, {1, 11, 0xDC, 'b'}}), u"'\u00DCb'");
    EXPECT_EQ(kept({4, {2, 78, 'A', 0, 0xB1, 0x03}}), u"'A\u03B1'");
    EXPECT_EQ(kept({4, {2, 78, 'A', 0, 'B'}}), u"'A'");
    EXPECT_EQ(kept({5, {253, 232, 0xC3, 0x9C}}), u"'\u00DC'");
}

TEST_F(Answers, ArentPlaceholders) {
    for (const auto placeholder : {Placeholder::Number, Placeholder::Text, Placeholder::EmptyText}) {
        ASSERT_TRUE(cache().put(u"X", placeholder));
        EXPECT_TRUE(cache().stored(u"X"));
        EXPECT_FALSE(cache().text(u"X"));
        EXPECT_EQ(cache().number(u"X").value_or(0), 0u);
    }
    ASSERT_TRUE(cache().store(u"X", {4, {3}}));
    EXPECT_EQ(cache().firstWord(u"X"), 3u);  // shorter than a number
    ASSERT_TRUE(cache().put(u"X", std::vector<std::u16string>{u"Bin A", u"Bin B"}));
    EXPECT_THAT(cache().texts(u"X"), ElementsAre(u"Bin A", u"Bin B"));
    // An empty list removes the value, here the two bins, instead of keeping an empty one.
    ASSERT_TRUE(cache().put(u"X", std::vector<std::u16string>()));
    EXPECT_FALSE(cache().stored(u"X"));
}

TEST_F(Answers, BelongToTheUser) {
    platform::testing::signIn(platform::testing::plainUser());
    EXPECT_TRUE(cache().put(u"X", u"mine"));
    EXPECT_EQ(cache().text(u"X"), u"mine");
    platform::testing::signIn({});
    EXPECT_FALSE(cache().text(u"X"));
    // Nobody's settings have a place on a printer that wasn't set up.
    DeletePrinterDataExW(printer.get(), kPresetRoot, u"ZVRestrictedUserGuid");
    EXPECT_FALSE(cache().put(u"X", u"lost"));
}
}  // namespace
