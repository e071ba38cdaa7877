#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// A packed record being written: whole numbers with their lowest byte first, and bit fields that
// fill each byte from its highest bit down. A number after a bit field begins a new byte.
class CRV_BitStream {
public:
    void WriteByte(std::uint8_t value);
    void WriteInt8(std::int8_t value) { WriteByte(static_cast<std::uint8_t>(value)); }
    void WriteChar(char value) { WriteByte(static_cast<std::uint8_t>(value)); }
    void WriteUInt16(std::uint16_t value);
    void WriteInt16(std::int16_t value) { WriteUInt16(static_cast<std::uint16_t>(value)); }
    void WriteUInt32(std::uint32_t value);
    void WriteInt32(std::int32_t value) { WriteUInt32(static_cast<std::uint32_t>(value)); }
    void WriteFloat(float value);
    void WriteDouble(double value);

    // The low `count` bits of the value (at most 32), the highest of them first.
    void WriteBits(std::uint32_t value, int count);
    // The first `count` bits of the other stream.
    void WriteBitsFrom(const CRV_BitStream& other, std::size_t count);
    // Everything in the other stream, pending bits included.
    void WriteStream(const CRV_BitStream& other);

    // Appends whole bytes as they are.
    void Append(std::span<const std::uint8_t> bytes);

    // Ends a byte begun by bit writes; its unused low bits are 0.
    void Flush();

    // The finished bytes; bits still pending are not among them.
    [[nodiscard]] const std::vector<std::uint8_t>& Bytes() const { return bytes_; }
    [[nodiscard]] std::size_t ByteCount() const { return bytes_.size(); }
    [[nodiscard]] int PendingBitCount() const { return pendingCount_; }

private:
    void WriteLowBytes(std::uint64_t value, int count);

    std::vector<std::uint8_t> bytes_;
    std::uint8_t pending_ = 0;
    int pendingCount_ = 0;
};

using CRV_BitStreamLittleEndian = CRV_BitStream;

void BitStreamWriteBytes(CRV_BitStream& stream, std::span<const std::uint8_t> bytes);
// A text in UTF-8 after its length in one byte or in two; a text too long for the length is cut
// between two characters.
void BitStreamWriteString8(CRV_BitStream& stream, std::string_view text);
void BitStreamWriteString16(CRV_BitStream& stream, std::string_view text);
// Appends all of the source to the destination, bit by bit where either has pending bits.
void BitStreamAppendTo(const CRV_BitStream& source, CRV_BitStream& destination);
