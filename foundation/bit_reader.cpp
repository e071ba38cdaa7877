/*
 * Reads numbers, single bits, raw bytes and text from a buffer that is either given whole or
 * filled from a file as needed. Reads ask Have first, which fetches more of the file when the
 * buffer runs short. Bytes stay in the buffer after they are read, so Seek can go back without the
 * file. position_ names the current byte and bitCount_ how many of its bits are used; reads of
 * whole bytes drop the rest of a started byte.
 */
#include "foundation/bit_reader.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <utility>

#include "platform/system/text_encoding.h"

namespace {

constexpr std::size_t kChunkSize = 10240;

}  // namespace

void CRV_BitReader::Clear() {
    CloseFile();
    buffer_.clear();
    position_ = 0;
    bitCount_ = 0;
}

void CRV_BitReader::OpenMemory(std::span<const std::uint8_t> bytes) {
    OpenMemory(std::vector<std::uint8_t>(bytes.begin(), bytes.end()));
}

void CRV_BitReader::OpenMemory(std::vector<std::uint8_t>&& bytes) {
    Clear();
    buffer_ = std::move(bytes);
}

bool CRV_BitReader::OpenFileHandle(std::FILE* file, std::size_t size, int flags) {
    Clear();
    if (file == nullptr) return false;
    // The handle stays the caller's and must remain open while bytes are still to be fetched; only
    // OpenFile hands over ownership.
    file_ = file;
    unfetched_ = size;
    Fetch((flags & kWholeFile) != 0 ? size : kChunkSize);
    return true;
}

bool CRV_BitReader::OpenFile(const std::string& path, int flags) {
    Clear();
    FileStream file = FileOpen(path, "rb");
    if (!file || std::fseek(file.get(), 0, SEEK_END) != 0) return false;
    const long size = std::ftell(file.get());
    // A folder opens too, and tells the largest number as its size.
    if (size < 0 || size == std::numeric_limits<long>::max()) return false;
    std::rewind(file.get());
    if (!OpenFileHandle(file.get(), static_cast<std::size_t>(size), flags)) return false;
    // Only now, because OpenFileHandle calls Clear, which would have closed a file stored earlier.
    ownFile_ = std::move(file);
    if (unfetched_ == 0) CloseFile();
    return true;
}

void CRV_BitReader::CloseFile() {
    ownFile_.reset();
    file_ = nullptr;
    // With nothing left to fetch, Have no longer reaches for the file, while the bytes already
    // held stay readable.
    unfetched_ = 0;
}

void CRV_BitReader::Fetch(std::size_t count) {
    count = std::min(count, unfetched_);
    // In steps, so that a size that is a lie costs no more memory than the file has bytes.
    constexpr std::size_t kStep = std::size_t{1} << 24;
    while (count > 0) {
        const std::size_t step = std::min(count, kStep);
        const std::size_t valid = buffer_.size();
        buffer_.resize(valid + step);
        const std::size_t read = std::fread(buffer_.data() + valid, 1, step, file_);
        buffer_.resize(valid + read);
        unfetched_ -= read;
        count -= read;
        // The file ended early or failed. What did arrive is kept, and no later call tries again.
        if (read < step) {
            unfetched_ = 0;
            return;
        }
    }
}

bool CRV_BitReader::Have(std::size_t count) {
    const std::size_t held = buffer_.size() - position_;
    if (count <= held) return true;
    // Refuses what the file can't hold without reading any of it.
    if (count - held > unfetched_) return false;
    // Fetches at least one chunk, so that small reads don't each go to the file.
    Fetch(std::max(count - held, kChunkSize));
    return count <= buffer_.size() - position_;
}

void CRV_BitReader::AlignToByte() {
    if (bitCount_ == 0) return;
    bitCount_ = 0;
    ++position_;
}

std::uint64_t CRV_BitReader::ReadLowBytes(int count) {
    AlignToByte();
    // A failed read gives 0 and uses up no whole byte, which looks the same as a stored zero.
    // Callers that must tell them apart ask AtEnd first.
    if (!Have(static_cast<std::size_t>(count))) return 0;
    std::uint64_t value = 0;
    for (int i = 0; i < count; ++i) {
        // The lowest byte comes first: 0x34 0x12 gives 0x1234.
        value |= std::uint64_t{buffer_[position_++]} << (8 * i);
    }
    return value;
}

std::uint8_t CRV_BitReader::ReadByte() {
    return static_cast<std::uint8_t>(ReadLowBytes(1));
}

std::uint8_t CRV_BitReader::PeekByte() {
    // Inside a started byte it looks at the next one, because that is what ReadByte would return
    // after aligning.
    const std::size_t next = bitCount_ > 0 ? 1 : 0;
    return Have(next + 1) ? buffer_[position_ + next] : 0;
}

std::uint16_t CRV_BitReader::ReadUInt16() {
    return static_cast<std::uint16_t>(ReadLowBytes(2));
}

std::uint32_t CRV_BitReader::ReadUInt32() {
    return static_cast<std::uint32_t>(ReadLowBytes(4));
}

float CRV_BitReader::ReadFloat() {
    return std::bit_cast<float>(ReadUInt32());
}

double CRV_BitReader::ReadDouble() {
    return std::bit_cast<double>(ReadLowBytes(8));
}

std::uint32_t CRV_BitReader::ReadBits(int count) {
    count = std::clamp(count, 0, 32);
    // Counts the bytes touched, including the started one: 4 bits after 6 used ones need (6 + 4 +
    // 7) / 8 = 2 bytes.
    if (!Have(static_cast<std::size_t>(bitCount_ + count + 7) / 8)) return 0;
    std::uint32_t value = 0;
    for (int i = 0; i < count; ++i) {
        // Takes the highest bit first, so the first three bits of 0xA0 give 5.
        value = value << 1 | (buffer_[position_] >> (7 - bitCount_) & 1);
        if (++bitCount_ == 8) AlignToByte();
    }
    return value;
}

std::vector<std::uint8_t> CRV_BitReader::ReadBytes(std::size_t count) {
    AlignToByte();
    if (!Have(count)) {
        // Unlike the numbers, a request that is too long returns whatever is left, possibly
        // nothing.
        Fetch(unfetched_);
        count = std::min(count, buffer_.size() - position_);
    }
    // Taken only after fetching, since a growing buffer may move and leave iterators invalid.
    const auto begin = buffer_.begin() + static_cast<std::ptrdiff_t>(position_);
    position_ += count;
    return {begin, begin + static_cast<std::ptrdiff_t>(count)};
}

std::string CRV_BitReader::ReadText(std::size_t length) {
    const std::vector<std::uint8_t> bytes = ReadBytes(length);
    return TextToUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string CRV_BitReader::ReadString8() {
    return ReadText(ReadByte());
}

std::string CRV_BitReader::ReadString16() {
    return ReadText(ReadUInt16());
}

bool CRV_BitReader::Seek(std::size_t position) {
    // Going back needs no check, and the place just behind the last byte is allowed. On failure
    // the position stays.
    if (position > position_ && !Have(position - position_)) return false;
    position_ = position;
    bitCount_ = 0;
    return true;
}

bool CRV_BitReader::Skip(std::int64_t count) {
    AlignToByte();
    // Adding 1 before negating keeps the smallest 64-bit number from overflowing. A step of -5
    // gives 4, which is refused at position 4 and allowed at 5.
    if (count < 0 && static_cast<std::uint64_t>(-(count + 1)) >= position_) return false;
    // A negative count wraps round as an unsigned number, and the addition wraps back to the
    // earlier position.
    return Seek(position_ + static_cast<std::size_t>(count));
}

bool CRV_BitReader::AtEnd() {
    // Unread bits of a started byte don't count, so a second byte must follow it.
    return !Have(bitCount_ > 0 ? 2 : 1);
}

std::vector<std::uint8_t> CRV_BitReader::DetachBuffer() {
    // Hands over the bytes fetched so far, those already read included. The move has to come
    // before Clear, which empties the buffer.
    std::vector<std::uint8_t> bytes = std::move(buffer_);
    Clear();
    return bytes;
}
