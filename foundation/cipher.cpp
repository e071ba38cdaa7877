#include "foundation/cipher.h"

#include <cryptopp/aes.h>
#include <cryptopp/filters.h>
#include <cryptopp/misc.h>
#include <cryptopp/modes.h>
#include <cryptopp/osrng.h>
#include <cryptopp/pwdbased.h>
#include <cryptopp/rsa.h>
#include <cryptopp/sha.h>

#include "foundation/base64.h"
#include "platform/system/ascii.h"

namespace {

constexpr unsigned kEnvelopeIterations = 10000;
constexpr std::size_t kStartLength = 16;
constexpr std::size_t kCheckLength = 32;

CipherKey Derive(std::span<const std::uint8_t> password, std::span<const std::uint8_t> salt,
                 unsigned iterations) {
    CipherKey key{};
    const CryptoPP::PKCS5_PBKDF2_HMAC<CryptoPP::SHA256> derivation;
    derivation.DeriveKey(key.data(), key.size(), 0, password.data(), password.size(), salt.data(),
                         salt.size(), iterations > 0 ? iterations : 1);
    return key;
}

}  // namespace

CipherKey Pbkdf2Sha256(std::span<const std::uint8_t> password, std::span<const std::uint8_t> salt) {
    return Derive(password, salt, kEnvelopeIterations);
}

CipherKey DeriveKeySha256(std::string_view salt, std::string_view password, unsigned iterations) {
    return Derive(AsBytes(password), AsBytes(salt), iterations);
}

std::optional<std::string> EnvelopeDecrypt(std::span<const std::uint8_t> envelope,
                                           const CipherKey& key) {
    if (envelope.size() < kStartLength + kCheckLength) return std::nullopt;
    const auto sealed = envelope.first(envelope.size() - kCheckLength);
    const auto check = envelope.last(kCheckLength);
    const CipherKey expected = Pbkdf2Sha256(sealed, key);
    if (!CryptoPP::VerifyBufsEqual(expected.data(), check.data(), kCheckLength)) {
        return std::nullopt;
    }
    const auto content = sealed.subspan(kStartLength);
    std::string plain(content.size(), '\0');
    CryptoPP::CTR_Mode<CryptoPP::AES>::Decryption cipher(key.data(), key.size(), sealed.data());
    cipher.ProcessData(reinterpret_cast<CryptoPP::byte*>(plain.data()), content.data(),
                       content.size());
    return plain;
}

std::optional<std::string> EnvelopeDecryptText(std::string_view envelope, const CipherKey& key) {
    return EnvelopeDecrypt(Base64Decode(envelope), key);
}

bool RsaPublicKeyLoadAndValidate(std::span<const std::uint8_t> der) {
    constexpr unsigned kMostThorough = 3;
    try {
        CryptoPP::ArraySource source(der.data(), der.size(), true);
        CryptoPP::RSA::PublicKey key;
        key.Load(source);
        CryptoPP::AutoSeededRandomPool random;
        return key.Validate(random, kMostThorough);
    } catch (const CryptoPP::Exception&) {
        return false;
    }
}

std::string Sha256Hex(std::string_view text) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::array<std::uint8_t, CryptoPP::SHA256::DIGESTSIZE> digest{};
    CryptoPP::SHA256().CalculateDigest(digest.data(), AsBytes(text).data(), text.size());
    std::string digits;
    for (const std::uint8_t byte : digest) {
        digits += kDigits[byte >> 4];
        digits += kDigits[byte & 15];
    }
    return digits;
}
