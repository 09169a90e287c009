// How a program that converts settings is found by the driver's own code.
#include <gmock/gmock.h>

#include <cstring>

#include "exchange/convert_session.h"
#include "exchange/session_tag.h"
#include "exchange/settings_source.h"
#include "kernel/machine.h"
#include "settings/private_sections.h"

namespace {
// The two GUIDs differ only in their last byte, so a comparison that stopped early would take
// kOther for kSession and let the wrong session be cleared below.
constexpr GUID kSession = {0x12345678, 1, 2, {1, 2, 3, 4, 5, 6, 7, 8}};
constexpr GUID kOther = {0x12345678, 1, 2, {1, 2, 3, 4, 5, 6, 7, 9}};

TEST(SessionTag, IsFoundAnywhereAndOnlyWhole) {
    std::vector<BYTE> bytes(20000);
    auto settings = std::make_unique<PrivateDevmode>();
    setAllDefaults(*settings, nullptr);
    const std::span all(bytes);
    // The buffer is still all zeros here. Without settings in it there is no place for a stamp,
    // and stampSession says so by returning false.
    EXPECT_FALSE(stampSession(all, kSession));
    std::memcpy(&bytes[1337], settings.get(), sizeof *settings);  // odd, as in a DEVMODE of anybody's making
    // Settings that carry no session yet give an empty GUID, while bytes without a whole tag give
    // no value at all. Callers have to keep these two answers apart.
    EXPECT_EQ(sessionIn(all), GUID{});
    ASSERT_TRUE(stampSession(all, kSession));
    EXPECT_EQ(sessionIn(all), kSession);
    EXPECT_FALSE(clearSession(all, kOther));
    // The span ends 63 bytes into the tag. The stamp is still in the buffer, since kOther couldn't
    // clear it, but a tag that is cut off isn't recognized.
    EXPECT_FALSE(sessionIn(all.first(1337 + offsetof(PrivateDevmode, sessionTag) + 63)));
    EXPECT_TRUE(clearSession(all, kSession));
    EXPECT_EQ(sessionIn(all), GUID{});
    // One changed byte in the trailer is enough: the tag no longer counts as one, and the answer
    // turns from an empty GUID into none.
    ++bytes[1337 + offsetof(PrivateDevmode, sessionTag.trailer)];
    EXPECT_FALSE(sessionIn(all));
}

struct Session : testing::Test {
    void SetUp() override {
        platform::useMachineFolder({});
        setAllDefaults(settings, nullptr);
    }
    void TearDown() override { platform::useMachineFolder({}); }
    PrivateDevmode settings{};
};

TEST_F(Session, BelongsToTheSettingsOrToTheProcess) {
    EXPECT_FALSE(isConverting(&settings));
    // The key alone proves nothing for these settings. They must also carry the session's GUID,
    // which they get only from stampSession below.
    SessionKey::forSession(kSession).write(kConverting, u"TRUE");
    EXPECT_FALSE(isConverting(&settings));
    ASSERT_TRUE(stampSession({reinterpret_cast<BYTE*>(&settings), sizeof settings}, kSession));
    EXPECT_TRUE(isConverting(&settings));
    EXPECT_FALSE(isConvertingToTicket(&settings));
    EXPECT_FALSE(isConverting(nullptr));
    SessionKey::forProcess().write(kConverting, u"true");
    EXPECT_FALSE(isConverting(nullptr)) << "another word";
    SessionKey::forProcess().write(kConverting, u"TRUE");
    EXPECT_TRUE(isConverting(nullptr));

    // A size that can't be true is no reason to read on.
    settings.header.dwSize = 0xFFFFFFFF;
    EXPECT_TRUE(isConverting(&settings));
    // Three bytes have no room for the tag, so the answer is no, although the process's own key
    // still says TRUE. Settings that are passed in are judged by themselves and don't fall back on
    // the process.
    settings.header.dwSize = 3;
    EXPECT_FALSE(isConverting(&settings));
}

TEST_F(Session, OfAKilledProgramIsntTheOneOfTheNextWithItsNumber) {
    const SessionKey process = SessionKey::forProcess();
    ASSERT_TRUE(process.begin());
    process.write(kConverting, u"TRUE");
    EXPECT_TRUE(isConverting(nullptr));
    // Another value under ProcessStarted stands for a later process that was given the same
    // number. The TRUE written before must not count for it, and texts() no longer lists even
    // that.
    process.write(u"ProcessStarted", u"1.2");
    EXPECT_FALSE(isConverting(nullptr));
    EXPECT_TRUE(process.texts().empty());
}

TEST_F(Session, KeepsTheTicketsSettingsAndLeavesNothingBehind) {
    const SessionKey session = SessionKey::forSession(kSession);
    const TicketSettings ticket(session);
    const std::u16string longText(250, u'x'), longName(300, u'n');
    EXPECT_TRUE(ticket.store(SettingsTree::OptionItems, longName.c_str(), u"BOND"));
    EXPECT_TRUE(ticket.store(SettingsTree::OptionItems, u"Long", longText));
    EXPECT_TRUE(ticket.store(SettingsTree::OptionItems, u"OutputBin", u"Top"));
    EXPECT_EQ(ticket.list(SettingsTree::OptionItems).size(), 3u);
    EXPECT_EQ(ticket.read(SettingsTree::OptionItems, u"Long"), longText);
    EXPECT_TRUE(ticket.list(SettingsTree::Physical).empty());
    session.write(kConverting, u"TRUE");
    // clear() takes away only the ticket's settings. The kConverting text of the same session
    // stays until remove() deletes the rest.
    ticket.clear();
    EXPECT_TRUE(ticket.list(SettingsTree::OptionItems).empty());
    EXPECT_FALSE(session.texts().empty());
    session.remove();
    EXPECT_TRUE(session.texts().empty());
}

}  // namespace
