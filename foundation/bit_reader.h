#pragma once

#include <cstdint>
#include <cstdio>
#include <span>
#include <string>
#include <vector>

#include "foundation/files.h"

// Reads the packed records that CRV_BitStream writes, from memory or from a file that is fetched
// in chunks as the reading goes on. Past the end every number is 0 and the position stays.
class CRV_BitReader {
public:
    // Flag of the two file openers: fetch the whole file at once.
    static constexpr int kWholeFile = 2;

    // Reads a copy of the bytes.
    void OpenMemory(std::span<const std::uint8_t> bytes);
    void OpenMemory(std::vector<std::uint8_t>&& bytes);
    [[nodiscard]] bool OpenFile(const std::string& path, int flags = 0);
    // Reads `size` bytes from where the file stands; the caller keeps the file open and closes it.
    [[nodiscard]] bool OpenFileHandle(std::FILE* file, std::size_t size, int flags = 0);
    // Ends the fetching from the file; what was fetched stays readable.
    void CloseFile();

    [[nodiscard]] std::uint8_t ReadByte();
    [[nodiscard]] std::uint8_t PeekByte();
    [[nodiscard]] std::uint16_t ReadUInt16();
    [[nodiscard]] std::int16_t ReadInt16() { return static_cast<std::int16_t>(ReadUInt16()); }
    [[nodiscard]] std::uint32_t ReadUInt32();
    [[nodiscard]] std::int32_t ReadInt32() { return static_cast<std::int32_t>(ReadUInt32()); }
    [[nodiscard]] float ReadFloat();
    [[nodiscard]] double ReadDouble();
    // `count` bits (at most 32), the highest first; 0 when fewer are left.
    [[nodiscard]] std::uint32_t ReadBits(int count);
    // The next bytes, fewer at the end of the data.
    [[nodiscard]] std::vector<std::uint8_t> ReadBytes(std::size_t count);
    // A text after its length in one byte or in two, as valid UTF-8. Texts of old files in code
    // page 1252 are converted.
    [[nodiscard]] std::string ReadString8();
    [[nodiscard]] std::string ReadString16();

    // Leaves the byte whose bits were read in part.
    void AlignToByte();
    // Moves to a byte from the start; false, and no move, when it lies beyond the data.
    [[nodiscard]] bool Seek(std::size_t position);
    // Moves on from here; a negative count goes back.
    [[nodiscard]] bool Skip(std::int64_t count);
    [[nodiscard]] std::size_t Position() const { return position_; }
    [[nodiscard]] bool AtEnd();
    // Whether as many bytes follow: to be asked before a count from the data makes room or repeats.
    [[nodiscard]] bool Holds(std::uint64_t count) {
        return count <= SIZE_MAX / 2 && Have(static_cast<std::size_t>(count));
    }

    // Hands over the bytes held and leaves the reader empty.
    [[nodiscard]] std::vector<std::uint8_t> DetachBuffer();

private:
    void Clear();
    // Whether `count` bytes lie behind the position, after fetching more if need be.
    [[nodiscard]] bool Have(std::size_t count);
    void Fetch(std::size_t count);
    [[nodiscard]] std::uint64_t ReadLowBytes(int count);
    [[nodiscard]] std::string ReadText(std::size_t length);

    std::vector<std::uint8_t> buffer_;
    std::size_t position_ = 0;
    int bitCount_ = 0;
    FileStream ownFile_;
    std::FILE* file_ = nullptr;
    std::size_t unfetched_ = 0;
};

using CRV_BitReaderLittleEndian = CRV_BitReader;
