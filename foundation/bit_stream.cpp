#include "foundation/bit_stream.h"

#include <algorithm>
#include <bit>

#include "platform/system/ascii.h"
#include "platform/system/text_encoding.h"

void CRV_BitStream::Flush() {
    if (pendingCount_ == 0) return;
    bytes_.push_back(pending_);
    pending_ = 0;
    pendingCount_ = 0;
}

void CRV_BitStream::WriteLowBytes(std::uint64_t value, int count) {
    Flush();
    for (int i = 0; i < count; ++i) {
        bytes_.push_back(static_cast<std::uint8_t>(value >> (8 * i)));
    }
}

void CRV_BitStream::WriteByte(std::uint8_t value) {
    WriteLowBytes(value, 1);
}

void CRV_BitStream::WriteUInt16(std::uint16_t value) {
    WriteLowBytes(value, 2);
}

void CRV_BitStream::WriteUInt32(std::uint32_t value) {
    WriteLowBytes(value, 4);
}

void CRV_BitStream::WriteFloat(float value) {
    WriteLowBytes(std::bit_cast<std::uint32_t>(value), 4);
}

void CRV_BitStream::WriteDouble(double value) {
    WriteLowBytes(std::bit_cast<std::uint64_t>(value), 8);
}

void CRV_BitStream::WriteBits(std::uint32_t value, int count) {
    for (int bit = std::min(count, 32) - 1; bit >= 0; --bit) {
        if (pendingCount_ == 8) Flush();
        if (value >> bit & 1) pending_ |= static_cast<std::uint8_t>(0x80 >> pendingCount_);
        ++pendingCount_;
    }
}

void CRV_BitStream::WriteBitsFrom(const CRV_BitStream& other, std::size_t count) {
    if (&other == this) {
        const CRV_BitStream copy = other;
        WriteBitsFrom(copy, count);
        return;
    }
    if (pendingCount_ % 8 == 0 && count == other.bytes_.size() * 8) {
        Append(other.bytes_);
        return;
    }
    const std::size_t whole = std::min(count / 8, other.bytes_.size());
    for (std::size_t i = 0; i < whole; ++i) WriteBits(other.bytes_[i], 8);
    const int rest = static_cast<int>(
        std::min<std::size_t>(count - whole * 8, static_cast<std::size_t>(other.pendingCount_)));
    WriteBits(static_cast<std::uint32_t>(other.pending_ >> (8 - rest)), rest);
}

void CRV_BitStream::Append(std::span<const std::uint8_t> bytes) {
    Flush();
    bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
}

void CRV_BitStream::WriteStream(const CRV_BitStream& other) {
    WriteBitsFrom(other, other.bytes_.size() * 8 + static_cast<std::size_t>(other.pendingCount_));
}

void BitStreamWriteBytes(CRV_BitStream& stream, std::span<const std::uint8_t> bytes) {
    stream.Append(bytes);
}

namespace {

// As much of the text as `limit` bytes hold without parting a character.
std::string_view CutText(std::string_view text, std::size_t limit) {
    if (text.size() <= limit) return text;
    std::size_t end = limit;
    while (end > 0 && limit - end < 3 && ContinuesCharacter(text[end])) {
        --end;
    }
    return text.substr(0, end);
}

}  // namespace

void BitStreamWriteString8(CRV_BitStream& stream, std::string_view text) {
    const std::string whole = TextToUtf8(text);
    text = CutText(whole, 0xFF);
    stream.WriteByte(static_cast<std::uint8_t>(text.size()));
    stream.Append(AsBytes(text));
}

void BitStreamWriteString16(CRV_BitStream& stream, std::string_view text) {
    const std::string whole = TextToUtf8(text);
    text = CutText(whole, 0xFFFF);
    stream.WriteUInt16(static_cast<std::uint16_t>(text.size()));
    stream.Append(AsBytes(text));
}

void BitStreamAppendTo(const CRV_BitStream& source, CRV_BitStream& destination) {
    destination.WriteStream(source);
}
