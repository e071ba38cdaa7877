/*
 * Compares the digest, key derivation and decryption with published values, then makes sure that
 * damaged or shortened input is refused. An envelope is a 16-byte counter block, the encrypted
 * text and a 32-byte check value computed over both with the key. Example builds such an envelope,
 * and the tests alter copies of it.
 */
#include "foundation/cipher.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/base64.h"

namespace {

// Takes two digits per byte and drops an odd last digit; std::stoi throws if a pair does not begin
// with a hex digit.
std::vector<std::uint8_t> FromHex(std::string_view digits) {
    std::vector<std::uint8_t> bytes;
    for (std::size_t i = 0; i + 1 < digits.size(); i += 2) {
        bytes.push_back(
            static_cast<std::uint8_t>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16)));
    }
    return bytes;
}

// AES-256 in counter mode as the standard's own example gives it.
struct Example {
    CipherKey key{};
    std::vector<std::uint8_t> envelope;
    std::vector<std::uint8_t> plain = FromHex("6bc1bee22e409f96e93d7e117393172a");

    Example() {
        std::ranges::copy(
            FromHex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4"),
            key.begin());
        // The first 16 bytes are the starting counter block, the other 16 the encrypted form of
        // plain.
        envelope = FromHex("f0f1f2f3f4f5f6f7f8f9fafbfcfdfeff601ec313775789a5b7a7f504bbf3d228");
        Seal();
    }
    // Appends the check value for the envelope as it stands, so it must come after the last change
    // to the contents; here 32 bytes grow to 64.
    void Seal() {
        const CipherKey check = Pbkdf2Sha256(envelope, key);
        envelope.insert(envelope.end(), check.begin(), check.end());
    }
};

}  // namespace

TEST(Cipher, DigestAndDerivationGiveThePublishedValues) {
    EXPECT_EQ(Sha256Hex("abc"), "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD");
    // The salt comes before the password in this call.
    const CipherKey key = DeriveKeySha256("salt", "password", 4096);
    EXPECT_TRUE(std::ranges::equal(
        key, FromHex("c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a")));
}

TEST(Cipher, EnvelopeOpensOnlyWhole) {
    const Example example;
    const auto opened = EnvelopeDecryptText(Base64Encode(example.envelope), example.key);
    ASSERT_TRUE(opened);
    EXPECT_EQ(*opened, std::string(example.plain.begin(), example.plain.end()));
    // Steps of 9 through the 64 bytes hit the counter block (0, 9), the encrypted text (18, 27)
    // and the check value (36 to 63).
    for (std::size_t i = 0; i < example.envelope.size(); i += 9) {
        std::vector<std::uint8_t> damaged = example.envelope;
        damaged[i] ^= 4;
        EXPECT_FALSE(EnvelopeDecrypt(damaged, example.key));
    }
    // Counter block and check value alone take 48 bytes, so 47 cannot be an envelope.
    EXPECT_FALSE(EnvelopeDecrypt(std::span(example.envelope).first(47), example.key));

    Example empty;
    // Cuts off the encrypted text and the old check value. Sealed again, this is the shortest
    // valid envelope, and it opens to an empty text rather than to a failure.
    empty.envelope.resize(16);
    empty.Seal();
    EXPECT_EQ(EnvelopeDecrypt(empty.envelope, empty.key), "");
}

TEST(Cipher, PublicKeyIsChecked) {
    const std::vector<std::uint8_t> key = Base64Decode(
        "MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQDYsxcRIGgVk8sKI+y55BmlKeVidfevpQVvSTIy"
        "HIDfDJPzOXKg8mZ9xxRuqGzrUDC7ejKdilSY+FRU2JuDRf77dbgXglfu/Zw3lCKSefHyODCJ+/No"
        "F58wCbt1RuRBrlir+rVKJiEDfQwV+NUgMepEeFHcmiIkpeBddzWx+cHslwIDAQAB");
    EXPECT_TRUE(RsaPublicKeyLoadAndValidate(key));
    for (std::size_t length = 0; length < key.size(); length += 7) {
        EXPECT_FALSE(RsaPublicKeyLoadAndValidate(std::span(key).first(length)));
    }
    std::vector<std::uint8_t> even = key;
    // The exponent field takes the last five bytes, so this clears the lowest bit of the modulus.
    // An even modulus must be refused.
    even[even.size() - 6] &= 0xFE;
    EXPECT_FALSE(RsaPublicKeyLoadAndValidate(even));
}
