// What other versions of the driver read, byte by byte, and what comes from them.
#include <gmock/gmock.h>

#include <cstring>

#include "byte_stream.h"
#include "shortcuts/own_shortcuts.h"
#include "shortcuts/quick_set.h"
#include "text.h"

using testing::ElementsAre;

namespace {
// Copies the bytes out, so neither the alignment of the offset nor aliasing matters. Nothing here
// checks that the number lies within the bytes, so callers must settle the length first.
template <class Number>
Number at(const std::vector<BYTE>& bytes, std::size_t offset) {
    Number number;
    std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

// Gives the fields the tests look for values other than zero, so one that is left out or lands
// elsewhere shows.
QuickSet minutes() {
    QuickSet set{u"Minutes", {}, {{u"PageSize", u"A4"}, {u"Copies", u"3"}}};
    set.settings.duplex = DMDUP_HORIZONTAL;
    set.settings.pagesPerSheetCode = 2;
    set.settings.otherPages = {7, 258};
    copyText(set.settings.watermark.name, u"Draft");
    set.settings.pin = 1234;
    set.settings.posterTiles[24] = 1;
    set.settings.pageExceptions.covers = 4;
    set.settings.paperWidth = 2100;  // belongs to no set
    return set;
}

// The name has room for 82 characters from 12 on, so the snapshot's size follows at 12 + 82 * 2 =
// 176. The snapshot starts at 180 and the count of options at 180 + 2032 = 2212.
TEST(StoredSets, LieWhereOtherVersionsLook) {
    const auto bytes = storedForm(minutes());
    // Options start at 2216, and 2 bytes follow the last one, which makes 2218. Key and value each
    // take 2 bytes per character and 4 more: 28 for PageSize, 22 for Copies, 2268 in all. The
    // reads below rely on this length, hence ASSERT.
    ASSERT_EQ(bytes.size(), 2218u + (2 * 8 + 2 * 2 + 8) + (2 * 6 + 2 * 1 + 8));
    EXPECT_EQ(at<std::uint32_t>(bytes, 0), bytes.size());
    EXPECT_EQ(at<std::uint32_t>(bytes, 4), 21u);
    EXPECT_EQ(at<std::uint32_t>(bytes, 8), 82u);
    EXPECT_EQ(at<WCHAR>(bytes, 12), u'M');
    EXPECT_EQ(at<std::uint32_t>(bytes, 176), 2032u);
    constexpr std::size_t kSnapshot = 180;
    EXPECT_EQ(at<std::int16_t>(bytes, kSnapshot), DMDUP_HORIZONTAL);
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 36), 7);
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 40), 258);
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 68), 2);
    EXPECT_EQ(at<WCHAR>(bytes, kSnapshot + 88), u'D');
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 632), 0) << "the PIN";
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 1832), 1);
    EXPECT_EQ(at<std::int32_t>(bytes, kSnapshot + 2028), 4);
    EXPECT_EQ(at<std::uint32_t>(bytes, 2212), 2u);
    // The length is passed because the text holds zeros, at the first of which a plain literal
    // would end. Key and value are each followed by three zero bytes and a mark, a dot or a caret.
    const std::string first(bytes.begin() + 2216, bytes.begin() + 2216 + 28);
    EXPECT_EQ(first, std::string("P\0a\0g\0e\0S\0i\0z\0e\0\0\0\0.A\0"
                                 "4\0\0\0\0^",
                                 28));
}

TEST(StoredSets, ComeBackWhole) {
    const QuickSet set = minutes();
    const auto back = readStoredForm(storedForm(set), {});
    ASSERT_TRUE(back);
    EXPECT_EQ(back->name, u"Minutes");
    EXPECT_EQ(back->options, set.options);
    // The PIN isn't stored, so it comes back as zero. The paper width differs too, 2100 against 0,
    // but isn't among the fields compared.
    QuickSet expected = set;
    expected.settings.pin = 0;
    EXPECT_TRUE(haveSameSetFields(back->settings, expected.settings));
    EXPECT_EQ(back->settings.paperWidth, 0);
}

TEST(StoredSets, EarlierVersionsKeptFewerFields) {
    auto bytes = storedForm(minutes());
    constexpr std::size_t kSnapshot = 180, kKept = 1000;
    // Takes 1032 bytes out of the snapshot's end. Both sizes in front of it must then be
    // rewritten, or the form would contradict itself and be refused.
    bytes.erase(bytes.begin() + kSnapshot + kKept, bytes.begin() + kSnapshot + 2032);
    const std::uint32_t size = static_cast<std::uint32_t>(bytes.size()), kept = kKept;
    std::memcpy(bytes.data(), &size, 4);
    std::memcpy(bytes.data() + 176, &kept, 4);
    PrivateDevmode defaults{};
    defaults.duplex = DMDUP_SIMPLEX;
    defaults.posterTiles[0] = 5;
    const auto set = readStoredForm(bytes, defaults);
    ASSERT_TRUE(set);
    EXPECT_EQ(set->settings.duplex, DMDUP_HORIZONTAL);
    // The poster tiles lie beyond the 1000 bytes kept, so they come from the defaults, while
    // duplex, at the snapshot's start, is still read.
    EXPECT_EQ(set->settings.posterTiles[0], 5);
    EXPECT_EQ(set->options.size(), 2u);
}

/// Whatever is cut or changed, nothing is read past the end, and no room is made for what isn't there.
TEST(StoredSets, DamagedOnesAreLeftOut) {
    const auto whole = storedForm(minutes());
    for (std::size_t size = 0; size < whole.size(); size += 7) {
        std::vector<BYTE> cut(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size));
        EXPECT_FALSE(readStoredForm(cut, {})) << size;
        // The first try fails on a total that doesn't match. With the total corrected, the inner
        // sizes and counts have to give the cut away.
        const auto claimed = static_cast<std::uint32_t>(size);
        if (size >= 4) std::memcpy(cut.data(), &claimed, 4);
        EXPECT_FALSE(readStoredForm(cut, {})) << size;
    }
    // Sets the name's room, the snapshot's size and the count of options to 0xFFFFFFFF in turn,
    // while the total stays right.
    for (const std::size_t number : {8, 176, 2212}) {
        auto changed = whole;
        std::memset(changed.data() + number, 0xFF, 4);
        EXPECT_FALSE(readStoredForm(changed, {})) << number;
    }
}

TEST(OwnShortcuts, AreStoredWithRoomForEachText) {
    const OwnShortcut shortcut{u"abc",
                               u"Everyday",
                               345,
                               {{u"PaperSize", 0},
                                {u"MediaType", 0, {{u"ZV_CUSTOM_MEDIA01", u"Menus"}, {u"BOND", u"Bond"}}},
                                {u"Copies", 5, {{u"1", u"1"}}}}};
    const auto bytes = storedForm(shortcut);
    EXPECT_EQ(bytes.size(), 2852u);
    EXPECT_THAT(std::vector<int>(bytes.begin(), bytes.begin() + 9),
                ElementsAre(97, 0, 98, 0, 99, 0, 0, 0, 0));
    EXPECT_EQ(readOwnShortcut(bytes), shortcut);

    // The longest texts that must survive: 81 and 127 characters.
    OwnShortcut longest{std::u16string(81, u'n'), std::u16string(127, u'b')};
    longest.rows.assign(
        3, {std::u16string(127, u'f'), 0, {{std::u16string(127, u'k'), std::u16string(127, u't')}}});
    EXPECT_EQ(readOwnShortcut(storedForm(longest)), longest);
    EXPECT_FALSE(readOwnShortcut(std::span(bytes).first(40)));
}
}  // namespace
