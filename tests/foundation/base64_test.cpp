/*
 * Compares the encoder and both decoders with fixed texts covering each padding length, then sends
 * pseudo-random bytes through a round trip with line breaks put into the text. Both decoders must
 * give the same bytes for the same text.
 */
#include "foundation/base64.h"

#include <gtest/gtest.h>

#include <random>

namespace {

std::vector<std::uint8_t> Bytes(std::string_view text) {
    return {text.begin(), text.end()};
}

}  // namespace

TEST(Base64, KnownTexts) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"", ""},
        {"f", "Zg=="},
        {"fo", "Zm8="},
        {"foo", "Zm9v"},
        {"foob", "Zm9vYg=="},
        {"fooba", "Zm9vYmE="},
        {"foobar", "Zm9vYmFy"},
        {"\xFB\xFF", "+/8="},
    };
    for (const auto& [plain, encoded] : cases) {
        EXPECT_EQ(Base64Encode(Bytes(plain)), encoded);
        EXPECT_EQ(Base64Decode(encoded), Bytes(plain));
        EXPECT_EQ(Base64DecodeToBuffer(encoded), Bytes(plain));
    }
    // Blanks and line breaks are skipped, and decoding ends at the padding, so the "Zm9v" after
    // "==" adds nothing.
    EXPECT_EQ(Base64Decode(" Zm 9v\r\nYg==Zm9v"), Bytes("foob"));
}

TEST(Base64, AnyBytesComeBackWhateverTheLineBreaks) {
    std::mt19937 random(3);
    for (std::size_t length = 0; length < 1'200'000; length = length * 3 + 1) {
        std::vector<std::uint8_t> bytes(length);
        for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(random());
        std::string text = Base64Encode(bytes);
        // The step counts the two characters just inserted, so breaks lie 7804 encoded characters
        // apart, between groups of four.
        for (std::size_t i = 76; i < text.size(); i += 7806) text.insert(i, "\r\n");
        EXPECT_EQ(Base64Decode(text), bytes);
        EXPECT_EQ(Base64DecodeToBuffer(text), bytes);
    }
}
