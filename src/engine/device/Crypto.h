// Ciphers, digests and signatures, over byte strings.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace lantern {

std::string RandomBytes(size_t count); // cryptographically secure
std::string Sha256(std::string_view data);
std::string ToHex(std::string_view data); // lower case

std::string EncodeBase64(std::string_view data);
std::optional<std::string> DecodeBase64(std::string_view text); // none when it is not Base64

// AES-128 in ECB mode, with PKCS#7 padding.
std::string EncryptAes(std::string_view key, std::string_view plain);
// None when the length, the key or the padding is wrong.
std::optional<std::string> DecryptAes(std::string_view key, std::string_view cipher);

// Whether `signature` (RSASSA-PKCS1-v1_5 with SHA-256) of `data` was made by the owner of this public key.
bool VerifyRsa(std::string_view data, std::string_view signature, std::string_view modulus, std::string_view exponent);

// Ed25519 signatures with a key that is derived from a secret seed of 32 bytes.
std::string GetPublicKey(std::string_view seed);
std::string Sign(std::string_view seed, std::string_view data);
bool VerifySignature(std::string_view publicKey, std::string_view data, std::string_view signature);

// A signature (ECDSA with P-256 and SHA-256, two numbers of 32 bytes) with a private key in PEM. Throws
// std::invalid_argument for other keys.
std::string SignEcdsa(std::string_view privateKey, std::string_view data);

std::string HmacSha256(std::string_view key, std::string_view data);

} // namespace lantern
