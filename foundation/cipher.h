#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// Digests and sealed envelopes of the online store.

using CipherKey = std::array<std::uint8_t, 32>;

// The derivation that seals envelopes, with its own number of rounds.
[[nodiscard]] CipherKey Pbkdf2Sha256(std::span<const std::uint8_t> password,
                                     std::span<const std::uint8_t> salt);
// The key of an envelope from two texts.
[[nodiscard]] CipherKey DeriveKeySha256(std::string_view salt, std::string_view password,
                                        unsigned iterations);

// The content of an envelope (16 bytes of start value, the sealed content, 32 bytes of check
// value); nothing when it was damaged or sealed with another key.
[[nodiscard]] std::optional<std::string> EnvelopeDecrypt(std::span<const std::uint8_t> envelope,
                                                         const CipherKey& key);
// The same for an envelope that travels as Base64 text.
[[nodiscard]] std::optional<std::string> EnvelopeDecryptText(std::string_view envelope,
                                                             const CipherKey& key);

// Whether the bytes (DER, SubjectPublicKeyInfo) are a sound public key.
[[nodiscard]] bool RsaPublicKeyLoadAndValidate(std::span<const std::uint8_t> der);

// 64 upper-case digits.
[[nodiscard]] std::string Sha256Hex(std::string_view text);
