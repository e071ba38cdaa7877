/*
 * Turns bytes into base64 text and back. Encoding and the first decoder share one alphabet, from
 * which the reverse table is built at compile time. The second decoder leaves the work to libb64
 * and differs in how it treats fill characters, so the two are not interchangeable.
 */
#include "foundation/base64.h"

extern "C" {
#include <b64/cdecode.h>
}

#include <array>

namespace {

constexpr std::string_view kAlphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> MakeValues() {
    std::array<std::int8_t, 256> values{};
    // Marks characters outside the alphabet, which Base64Decode skips.
    values.fill(-1);
    for (std::size_t i = 0; i < kAlphabet.size(); ++i) {
        values[static_cast<unsigned char>(kAlphabet[i])] = static_cast<std::int8_t>(i);
    }
    return values;
}

constexpr std::array<std::int8_t, 256> kValues = MakeValues();

}  // namespace

std::string Base64Encode(std::span<const std::uint8_t> bytes) {
    std::string text;
    // Each group of three bytes, even a started one, takes four characters: 4 bytes need 8.
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::size_t left = bytes.size() - i;
        const unsigned b0 = bytes[i];
        const unsigned b1 = left > 1 ? bytes[i + 1] : 0;
        // Missing bytes count as zero so that the last real bits can be written; "=" then fills
        // the group.
        const unsigned b2 = left > 2 ? bytes[i + 2] : 0;
        text += kAlphabet[b0 >> 2];
        text += kAlphabet[((b0 & 3) << 4) | (b1 >> 4)];
        text += left > 1 ? kAlphabet[((b1 & 15) << 2) | (b2 >> 6)] : '=';
        text += left > 2 ? kAlphabet[b2 & 63] : '=';
    }
    return text;
}

std::vector<std::uint8_t> Base64Decode(std::string_view text) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3 + 2);
    unsigned held = 0;
    int bits = 0;
    for (const char c : text) {
        if (c == '=') break;
        const int value = kValues[static_cast<unsigned char>(c)];
        if (value < 0) continue;
        // At most 6 bits wait here, so 12 after adding fit the mask. T and W stand for 19 and 22
        // and give 1238; shifted right by 4 that is the byte 77, and 4 bits stay behind.
        held = (held << 6 | static_cast<unsigned>(value)) & 0xFFFF;
        bits += 6;
        if (bits >= 8) {
            bits -= 8;
            bytes.push_back(static_cast<std::uint8_t>(held >> bits));
        }
    }
    return bytes;
}

std::vector<std::uint8_t> Base64DecodeToBuffer(std::string_view text) {
    constexpr std::size_t kPiece = std::size_t{1} << 20;
    std::vector<std::uint8_t> bytes(text.size() / 4 * 3 + 4);
    std::size_t length = 0;
    base64_decodestate state;
    // The state carries a half-read group over to the next piece, so pieces may end anywhere. It
    // must be set up once, before the loop.
    base64_init_decodestate(&state);
    for (std::size_t i = 0; i < text.size(); i += kPiece) {
        const std::string_view piece = text.substr(i, kPiece);
        length += static_cast<std::size_t>(
            base64_decode_block(piece.data(), static_cast<int>(piece.size()),
                                reinterpret_cast<char*>(bytes.data() + length), &state));
    }
    bytes.resize(length);
    return bytes;
}
