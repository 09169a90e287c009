/*
 * Checks the byte form that the writer produces and the reader takes back, including cut texts and
 * buffers that are too small; a failure on either side lasts, and later calls respect it.
 */
#include "byte_stream.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(ByteStream, KeepsTheStoredForm) {
    BYTE bytes[16];
    std::fill(std::begin(bytes), std::end(bytes), BYTE{0xEE});
    ByteWriter writer(bytes);
    writer.word(0x1234);
    // Takes 7 bytes: 41 00 00 30 and three zeros to end it. The zero pair in the middle straddles
    // two characters and must not end the text.
    writer.text(u"A\u3000");  // the low byte of the second character is zero
    writer.dword(0x01020304);
    writer.byte(9);
    EXPECT_EQ(writer.left(), 0u);
    EXPECT_FALSE(writer.failed());
    EXPECT_THAT(bytes, ElementsAre(0x34, 0x12, 0xEE, 0xEE, 'A', 0, 0, 0x30, 0, 0, 0, 4, 3, 2, 1, 9));

    // The writer skips the upper half of a word's four bytes; they must be zero before all four
    // are read as one number.
    bytes[2] = bytes[3] = 0;
    ByteReader reader(bytes);
    EXPECT_EQ(reader.dword(), 0x1234u);
    EXPECT_EQ(reader.text(), u"A\u3000");
    EXPECT_EQ(reader.dword(), 0x01020304u);
    EXPECT_EQ(reader.byte(), 9);
    EXPECT_FALSE(reader.failed());
}

TEST(ByteStream, TakesTextsOfFullLengthAndCutsLongerOnes) {
    std::vector<BYTE> bytes(2 * ByteWriter::sizeOfText(256));
    ByteWriter writer(bytes);
    writer.text(std::u16string(256, u'x'));
    writer.text(std::u16string(300, u'y'));
    EXPECT_EQ(writer.left(), 0u);
    ByteReader reader(bytes);
    EXPECT_EQ(reader.text(), std::u16string(256, u'x'));
    EXPECT_EQ(reader.text(), std::u16string(256, u'y'));
}

TEST(ByteStream, StaysInItsBuffer) {
    BYTE bytes[5] = {'a', 0, 'b', 0, 'c'};
    ByteReader reader(bytes);
    EXPECT_EQ(reader.text(), u"ab");  // nothing ends it
    EXPECT_TRUE(reader.failed());
    EXPECT_EQ(reader.byte(), 0);

    ByteWriter writer(bytes);
    // Needs 7 bytes and has 5, so not even a part is written.
    writer.text(u"ab");
    writer.byte(7);  // would fit, but in the wrong place
    EXPECT_TRUE(writer.failed());
    EXPECT_THAT(bytes, ElementsAre('a', 0, 'b', 0, 'c'));
}
