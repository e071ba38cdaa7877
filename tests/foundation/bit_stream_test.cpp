/*
 * Writes values and loose bits to a stream, then checks its raw bytes or reads them back through
 * the reader, from memory or from a file. Whole-byte values begin at a byte boundary on both
 * sides, so reads must follow the order and widths of the writes. The rest covers appending,
 * cutting of long texts, reads past the end and the checksum.
 */
#include "foundation/bit_stream.h"

#include <gmock/gmock.h>

#include <random>

#include "foundation/bit_reader.h"
#include "foundation/crc32.h"
#include "tests/foundation/temporary_folder.h"

using testing::ElementsAre;

namespace {

// Gives the stream's bits as text, highest bit of each byte first. The count is taken before Flush
// pads the last byte, so three pending bits 101 give "101" and not "10100000". Flushing a copy
// leaves the caller's stream with its pending bits.
std::string Bits(const CRV_BitStream& stream) {
    CRV_BitStream copy = stream;
    const std::size_t count =
        stream.ByteCount() * 8 + static_cast<std::size_t>(stream.PendingBitCount());
    copy.Flush();
    std::string bits;
    for (std::size_t i = 0; i < count; ++i) {
        bits += (copy.Bytes()[i / 8] >> (7 - i % 8) & 1) != 0 ? '1' : '0';
    }
    return bits;
}

class BitFile : public WithTemporaryFolder {};

}  // namespace

TEST(BitStream, NumberAfterBitsBeginsANewByte) {
    CRV_BitStream stream;
    stream.WriteBits(1, 1);
    stream.WriteBits(0, 1);
    stream.WriteBits(1, 1);
    // The bits 101 are padded with zeros to 0xA0 first; the number then follows low byte first.
    stream.WriteUInt16(0x1234);
    EXPECT_THAT(stream.Bytes(), ElementsAre(0xA0, 0x34, 0x12));
}

TEST(BitStream, AppendingKeepsEveryBit) {
    std::mt19937 random(7);
    for (int round = 0; round < 300; ++round) {
        CRV_BitStream a;
        CRV_BitStream b;
        for (CRV_BitStream* stream : {&a, &b}) {
            // Zero to five writes of 0 to 32 bits each, so empty streams, empty writes and joins
            // inside a byte all can occur.
            for (unsigned i = random() % 6; i > 0; --i) stream->WriteBits(random(), random() % 33);
        }
        // Taken before the append, because that changes a.
        const std::string expected = Bits(a) + Bits(b);
        BitStreamAppendTo(b, a);
        EXPECT_EQ(Bits(a), expected);
    }
}

TEST(BitStream, EveryKindOfValueReadsBack) {
    CRV_BitStream stream;
    stream.WriteDouble(-1.5e-300);
    stream.WriteBits(0b110, 3);
    stream.WriteBits(0xABCDE, 20);
    // The 23 bits before this leave one bit of padding, which ReadFloat must skip as well.
    stream.WriteFloat(0.1F);
    stream.WriteInt32(-70000);
    stream.WriteInt16(-2);
    BitStreamWriteString8(stream, "Ärmel");
    // The length field has 16 bits, so only the first 65535 of the 70000 characters are stored.
    BitStreamWriteString16(stream, std::string(70000, 'x'));

    CRV_BitReader reader;
    reader.OpenMemory(stream.Bytes());
    EXPECT_EQ(reader.ReadDouble(), -1.5e-300);
    EXPECT_EQ(reader.ReadBits(3), 6U);
    EXPECT_EQ(reader.ReadBits(20), 0xABCDEU);
    EXPECT_EQ(reader.ReadFloat(), 0.1F);
    EXPECT_EQ(reader.ReadInt32(), -70000);
    EXPECT_EQ(reader.ReadInt16(), -2);
    EXPECT_EQ(reader.ReadString8(), "Ärmel");
    EXPECT_EQ(reader.ReadString16(), std::string(65535, 'x'));
    EXPECT_TRUE(reader.AtEnd());
}

TEST(BitStream, LongTextIsCutBetweenCharacters) {
    CRV_BitStream stream;
    // The é takes two bytes, making 256 where 255 fit. Cutting at 255 would leave half a
    // character, so the whole é goes.
    BitStreamWriteString8(stream, std::string(254, 'a') + "é");
    BitStreamWriteString8(stream, std::string(300, 'a'));
    CRV_BitReader reader;
    reader.OpenMemory(stream.Bytes());
    EXPECT_EQ(reader.ReadString8(), std::string(254, 'a'));
    EXPECT_EQ(reader.ReadString8(), std::string(255, 'a'));
}

TEST(BitReader, PastTheEndEverythingIsZeroAndStays) {
    CRV_BitReader reader;
    reader.OpenMemory(std::vector<std::uint8_t>{1, 2, 0xFF});
    // Four bytes are asked for and three are there: the result is 0 and the position stays, so the
    // next read still begins at the first byte.
    EXPECT_EQ(reader.ReadUInt32(), 0U);
    EXPECT_EQ(reader.Position(), 0U);
    EXPECT_EQ(reader.ReadUInt16(), 0x0201);
    // Only eight bits are left, so nine give 0 and use up none; the next four still come from
    // 0xFF.
    EXPECT_EQ(reader.ReadBits(9), 0U);
    EXPECT_EQ(reader.ReadBits(4), 0xFU);
    EXPECT_FALSE(reader.Seek(4));
    EXPECT_FALSE(reader.Skip(-4));
    EXPECT_TRUE(reader.Seek(0));
    EXPECT_EQ(reader.ReadBits(8), 1U);
    // Unlike the number reads, this one hands out what is left when too much is asked for.
    EXPECT_EQ(reader.ReadBytes(std::size_t{1} << 40), (std::vector<std::uint8_t>{2, 0xFF}));
    EXPECT_EQ(reader.ReadByte(), 0);
    EXPECT_EQ(reader.PeekByte(), 0);
}

TEST_F(BitFile, ReadsInChunksLikeTheWholeFile) {
    std::string content;
    for (int i = 0; i < 25000; ++i) content += static_cast<char>(i * 7 >> 3);
    const std::string path = In("data");
    ASSERT_TRUE(FileWriteAll(path, content));
    // Flag 0 reads in chunks, the other flag loads the file at once; both must give the same
    // bytes, also after going back from the end.
    for (const int flags : {0, CRV_BitReader::kWholeFile}) {
        CRV_BitReader reader;
        ASSERT_TRUE(reader.OpenFile(path, flags));
        std::string read;
        while (!reader.AtEnd()) read += static_cast<char>(reader.ReadByte());
        EXPECT_EQ(read, content);
        EXPECT_TRUE(reader.Seek(3));
        EXPECT_TRUE(reader.Skip(24000));
        EXPECT_EQ(static_cast<char>(reader.PeekByte()), content[24003]);
    }
    CRV_BitReader reader;
    EXPECT_FALSE(reader.OpenFile(path + "_missing"));
    EXPECT_FALSE(reader.OpenFile(folder_));
    EXPECT_FALSE(reader.OpenFile(""));
}

TEST(BitReader, TextOfAnOldFileBecomesUtf8) {
    CRV_BitReader reader;
    // The first byte is the length. A lone 0xE9 is not valid UTF-8, so it is taken as the
    // single-byte é and comes back as two bytes.
    reader.OpenMemory(std::vector<std::uint8_t>{4, 'C', 'a', 'f', 0xE9});
    EXPECT_EQ(reader.ReadString8(), "Café");
}

TEST(Crc32, IsTheOneOfPng) {
    EXPECT_EQ(Crc32String("123456789"), 0xCBF43926U);
    EXPECT_EQ(Crc32String(""), 0U);
}
