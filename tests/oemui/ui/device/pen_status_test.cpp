/*
 * Builds status strings by hand and checks which cartridge set their pens make up. The forms 01 to
 * 04 place the pens differently, yet the same pens have to give the same set. The last test stores
 * such strings as printer data and checks which section of the text is read.
 */
#include "device/pen_status.h"

#include "device_printer.h"

using namespace device_tests;

namespace {
/// A status of the first form: six words, each with one pen's state.
std::string pens(std::initializer_list<int> states, char kind = '0') {
    std::string status = std::string("01") + kind + "0710000000000000";
    // Cut to 17 characters, the length of the head, so that the first pen's word starts there.
    status.resize(17, '0');
    for (const int state : states) {
        char word[9];
        // The state sits in the second lowest byte: 11 becomes "00000b00". Eight digits and the
        // closing null need the 9 characters.
        std::snprintf(word, sizeof word, "%08x", state << 8);
        status += word;
    }
    return status;
}

TEST(Pens, AreKnownAsASet) {
    // A state of 0 adds no pen. A pen that comes twice, or a group that is incomplete, gives -1:
    // 1, 4, 7, 5 is no set until 8 and 6 make it 80.
    const struct {
        std::initializer_list<int> states;
        int set;
    } kCases[] = {{{1}, 40},       {{0, 2}, 50}, {{0, 0, 11}, 200},        {{2, 1}, 70},       {{2, 10}, 100},
                  {{1, 2, 3}, 90}, {{1, 1}, -1}, {{1, 4, 7, 5, 8, 6}, 80}, {{1, 4, 7, 5}, -1}, {{}, -1}};
    for (const auto& one : kCases) {
        const auto status = PenStatus::decode(pens(one.states));
        ASSERT_TRUE(status);
        EXPECT_EQ(status->cartridgeSet(), one.set) << pens(one.states);
    }
    // A known form without pens still decodes and has the set -1; an unknown form or an empty text
    // gives no status at all.
    EXPECT_EQ(PenStatus::decode(pens({1}, 'b'))->cartridgeSet(), -1);  // tells no pens
    EXPECT_FALSE(PenStatus::decode("05"));
    EXPECT_FALSE(PenStatus::decode(""));
}

TEST(Pens, StandInFourForms) {
    const std::string head = "000000000000000";  // up to the pens, behind the form
    // Four digits for each pen here, with the state in front: pens 2 and 1 give 70, as they do in
    // the first form.
    EXPECT_EQ(PenStatus::decode("02" + head + "20001000")->cartridgeSet(), 70);
    // Two words that are no pens come first; later pens may be missing.
    EXPECT_EQ(PenStatus::decode("03" + head + "00" + "8000000080000000" + "0000010000000200C0000000")
                  ->cartridgeSet(),
              70);
    // Six more digits stand before the pens in this form, and pen 3 alone is set 60.
    EXPECT_EQ(PenStatus::decode("04" + head + "000000" + "00000300C0000000")->cartridgeSet(), 60);
}

using StatusText = DevicePrinter;
TEST_F(StatusText, HoldsTheLastStatusInASection) {
    // 0 means that no status was found, which keeps it apart from the -1 of a status without a
    // set.
    const auto read = [&](const std::string& text) {
        writePrinterValue(printer.get(), nullptr, u"ZVSTSSTR", REG_BINARY, text.data(),
                          static_cast<DWORD>(text.size()));
        const auto status = PenStatus::read(printer.get());
        return status ? status->cartridgeSet() : 0;
    };
    EXPECT_EQ(read("MFG:Quorvane;SN:1;"), 0);
    // Two sections hold a status and the later one counts: pen 2 gives 50, where pen 1 would give
    // 40.
    EXPECT_EQ(read("S:" + pens({1}) + ";SN:1;VSTATUS:" + pens({2}) + ";"), 50);
    EXPECT_EQ(read("S:" + pens({1})), 40);  // cut off
    EXPECT_EQ(read("STATE:" + pens({1}) + ";"), 0);
}
}  // namespace
