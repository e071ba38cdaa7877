#pragma once

#include <string>
#include <string_view>

#include "foundation/bit_reader.h"
#include "foundation/point.h"

// The numbers and texts of a Pelmo drawing. After a read past the end everything is 0, and the
// drawing counts as damaged.
class WpcSource {
public:
    [[nodiscard]] bool Open(const std::string& path) {
        return reader_.OpenFile(path, CRV_BitReader::kWholeFile);
    }
    [[nodiscard]] bool IsSound() const { return sound_; }
    // Whether as many bytes follow; if not, the drawing is damaged.
    [[nodiscard]] bool Holds(std::uint64_t bytes) {
        return sound_ = sound_ && reader_.Holds(bytes);
    }

    [[nodiscard]] std::uint8_t Byte() { return Holds(1) ? reader_.ReadByte() : std::uint8_t{0}; }
    [[nodiscard]] std::uint16_t Short() {
        return Holds(2) ? reader_.ReadUInt16() : std::uint16_t{0};
    }
    [[nodiscard]] std::uint32_t Word() { return Holds(4) ? reader_.ReadUInt32() : 0; }
    [[nodiscard]] double Double();
    [[nodiscard]] CRV_Point Point() {
        const double x = Double();
        return {x, Double()};
    }
    [[nodiscard]] std::string Text(std::size_t length);
    [[nodiscard]] std::string ShortText() { return Text(Byte()); }
    [[nodiscard]] std::vector<std::uint8_t> Bytes(std::size_t count) {
        return Holds(count) ? reader_.ReadBytes(count) : std::vector<std::uint8_t>();
    }

    void PassBytes(std::uint64_t count) {
        if (Holds(count)) (void)reader_.Skip(static_cast<std::int64_t>(count));
    }
    void PassWords(std::uint64_t count) { PassBytes(4 * count); }
    // What nobody asks for: w is a word, d a double, b a byte, s a text behind its length in a
    // byte, z one that ends with a zero.
    void Pass(std::string_view fields);

private:
    CRV_BitReader reader_;
    bool sound_ = true;
};
