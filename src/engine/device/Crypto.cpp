/*
 * Runs OpenSSL over byte strings, with no state of its own between calls. Each function builds the
 * contexts and keys it needs, holds them in Owned, and copies the outcome into a string. AES in
 * both directions shares RunAes, and the Ed25519 functions that need the secret half share
 * DeriveKey. Keys and seeds that can't be used for encrypting or signing raise exceptions, while
 * data or signatures that don't check out give an empty optional or false.
 */
#include "engine/device/Crypto.h"

#include "engine/device/Owned.h"

#include <memory>
#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/param_build.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace lantern {

namespace {

constexpr size_t AesBlock = 16;

// OpenSSL works on unsigned bytes. This overload is for inputs, the next one for buffers that
// OpenSSL fills; neither copies, so the pointer holds only while the string lives and isn't
// resized.
const unsigned char* Bytes(std::string_view data)
{
    return reinterpret_cast<const unsigned char*>(data.data());
}
unsigned char* Bytes(std::string& data)
{
    return reinterpret_cast<unsigned char*>(data.data());
}

// Encrypts or decrypts in one pass. Update writes the whole blocks and Final the rest: 20 bytes
// encrypt to 16 + 16, and these 32 decrypt to 16 + 4, because Update holds back the last block
// until Final has checked its padding.
std::optional<std::string> RunAes(std::string_view key, std::string_view data, bool encrypt)
{
    // EVP_CipherInit_ex isn't told the length of the key and reads 16 bytes, so a shorter one
    // would be read past its end.
    if (key.size() != AesBlock)
        throw std::invalid_argument("An AES key has 16 bytes.");
    const Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> cipher(EVP_CIPHER_CTX_new());
    // Padding adds 1 to 16 bytes, so even 16 bytes of plain text become 32. One block more than
    // the input is enough in both directions; the resize below cuts what wasn't used.
    std::string result(data.size() + AesBlock, '\0');
    int length = 0;
    int rest = 0;
    if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_128_ecb(), nullptr, Bytes(key), nullptr, encrypt) ||
        !EVP_CipherUpdate(cipher.get(), Bytes(result), &length, Bytes(data), static_cast<int>(data.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), Bytes(result) + length, &rest))
        return std::nullopt;
    result.resize(static_cast<size_t>(length + rest));
    return result;
}

} // namespace

std::string RandomBytes(size_t count)
{
    std::string bytes(count, '\0');
    // Without this check, a failure could pass off the zeros of the buffer as random bytes.
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1)
        throw std::runtime_error("Can't read random numbers from the system.");
    return bytes;
}

std::string Sha256(std::string_view data)
{
    std::string digest(32, '\0');
    EVP_Digest(data.data(), data.size(), Bytes(digest), nullptr, EVP_sha256(), nullptr);
    return digest;
}

std::string ToHex(std::string_view data)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    text.reserve(2 * data.size());
    // The byte must be unsigned, since a negative char would give a negative index. 0xaf is 175:
    // 175 / 16 = 10 gives "a", 175 % 16 = 15 gives "f".
    for (const unsigned char byte : data) {
        text += digits[byte / 16];
        text += digits[byte % 16];
    }
    return text;
}

std::string EncodeBase64(std::string_view data)
{
    // Each begun group of 3 bytes makes 4 letters: 4 bytes need (4 + 2) / 3 * 4 = 8, and the
    // buffer has 9. EVP_EncodeBlock returns 8, so the resize drops the zero.
    std::string text((data.size() + 2) / 3 * 4 + 1, '\0'); // one more for the terminating zero
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(data), static_cast<int>(data.size()))));
    return text;
}

std::optional<std::string> DecodeBase64(std::string_view text)
{
    if (text.size() % 4 != 0 || text.find_first_of(" \t\r\n\v\f-") != std::string_view::npos)
        return std::nullopt; // the decoder would skip them
    // Counts the "=" at the end: 1 for "QUI=". Text of nothing but "=" counts in full, so "===="
    // is refused with 4, and "Q=I=" because of the one in the middle. Empty text passes and gives
    // an empty string.
    const size_t last = text.find_last_not_of('=');
    const size_t padding = text.size() - (last == std::string_view::npos ? 0 : last + 1);
    if (padding > 2 || text.substr(0, text.size() - padding).find('=') != std::string_view::npos)
        return std::nullopt;
    std::string data(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(data), Bytes(text), static_cast<int>(text.size())) < 0)
        return std::nullopt;
    // EVP_DecodeBlock decodes padding as zero bytes and counts them: "QUI=" gives 3 bytes, of
    // which the last is cut, leaving "AB".
    data.resize(data.size() - padding);
    return data;
}

std::string EncryptAes(std::string_view key, std::string_view plain)
{
    // value() turns a failure of OpenSSL into std::bad_optional_access.
    return RunAes(key, plain, true).value();
}

std::optional<std::string> DecryptAes(std::string_view key, std::string_view cipher)
{
    return RunAes(key, cipher, false);
}

// Modulus and exponent are unsigned big-endian numbers. They go through a parameter list, from
// which OpenSSL builds the key. The check hashes `data` itself, so callers pass the message and
// not its digest.
bool VerifyRsa(std::string_view data, std::string_view signature, std::string_view modulus, std::string_view exponent)
{
    const Owned<BIGNUM, BN_free> n(BN_bin2bn(Bytes(modulus), static_cast<int>(modulus.size()), nullptr));
    const Owned<BIGNUM, BN_free> e(BN_bin2bn(Bytes(exponent), static_cast<int>(exponent.size()), nullptr));
    const Owned<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    // The builder refers to `n` and `e` without copying them, so both must live until this call.
    const Owned<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));

    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> reader(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    if (EVP_PKEY_fromdata_init(reader.get()) != 1 ||
        EVP_PKEY_fromdata(reader.get(), &key, EVP_PKEY_PUBLIC_KEY, parameters.get()) != 1)
        return false;
    const Owned<EVP_PKEY, EVP_PKEY_free> publicKey(key);
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> check(EVP_MD_CTX_new()); // RSA keys check PKCS1-v1_5 by default
    // EVP_DigestVerify can return a negative number for an error, which would count as true; only
    // 1 means a match.
    return EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, publicKey.get()) == 1 &&
           EVP_DigestVerify(check.get(), Bytes(signature), signature.size(), Bytes(data), data.size()) == 1;
}

namespace {

using Key = Owned<EVP_PKEY, EVP_PKEY_free>;

// The seed is itself the raw private key, from which OpenSSL computes the public half, so a seed
// gives the same pair each time. OpenSSL returns no key for a seed of another length.
Key DeriveKey(std::string_view seed)
{
    Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Bytes(seed), seed.size()));
    if (!key)
        throw std::invalid_argument("The seed of a key must have 32 bytes.");
    return key;
}

} // namespace

std::string GetPublicKey(std::string_view seed)
{
    std::string bytes(32, '\0');
    size_t length = bytes.size();
    // The temporary key lives until the end of this statement, so its pointer is valid during the
    // call.
    EVP_PKEY_get_raw_public_key(DeriveKey(seed).get(), Bytes(bytes), &length);
    return bytes;
}

std::string Sign(std::string_view seed, std::string_view data)
{
    const Key key = DeriveKey(seed);
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> signer(EVP_MD_CTX_new());
    std::string signature(64, '\0');
    size_t length = signature.size();
    // No digest is named, because Ed25519 does its own hashing and takes the whole message in one
    // call.
    if (EVP_DigestSignInit(signer.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(signer.get(), Bytes(signature), &length, Bytes(data), data.size()) != 1)
        throw std::runtime_error("The signature could not be made.");
    return signature;
}

bool VerifySignature(std::string_view publicKey, std::string_view data, std::string_view signature)
{
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(publicKey), publicKey.size()));
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> check(EVP_MD_CTX_new());
    // A public key of the wrong length gives a null `key` and so the answer false, where Sign
    // throws for a bad seed.
    return key && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), Bytes(signature), signature.size(), Bytes(data), data.size()) == 1;
}

// OpenSSL signs into a DER structure, which is then taken apart into its two numbers, r and s, for
// the plain form of 64 bytes.
std::string SignEcdsa(std::string_view privateKey, std::string_view data)
{
    const Owned<BIO, BIO_free> source(BIO_new_mem_buf(privateKey.data(), static_cast<int>(privateKey.size())));
    const Owned<EVP_PKEY, EVP_PKEY_free> key(PEM_read_bio_PrivateKey(source.get(), nullptr, nullptr, nullptr));
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> signing(EVP_MD_CTX_new());
    size_t length = 0;
    if (!key || EVP_PKEY_get_base_id(key.get()) != EVP_PKEY_EC || EVP_PKEY_get_bits(key.get()) != 256 ||
        EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1 ||
        EVP_DigestSign(signing.get(), nullptr, &length, Bytes(data), data.size()) != 1)
        throw std::invalid_argument("Not a private key for the curve P-256.");
    // The call without a buffer gave the greatest possible length. The next one sets `length` to
    // the real size, which the decoder needs.
    std::string wrapped(length, '\0');
    EVP_DigestSign(signing.get(), Bytes(wrapped), &length, Bytes(data), data.size());
    // A separate pointer, because d2i_ECDSA_SIG moves it past what it has read.
    const unsigned char* begin = Bytes(std::string_view(wrapped));
    const Owned<ECDSA_SIG, ECDSA_SIG_free> numbers(d2i_ECDSA_SIG(nullptr, &begin, static_cast<long>(length)));
    std::string signature(64, '\0');
    // Pads with zeros in front: a number that happens to need just 31 bytes still fills 32, so
    // that s begins at byte 32.
    BN_bn2binpad(ECDSA_SIG_get0_r(numbers.get()), Bytes(signature), 32);
    BN_bn2binpad(ECDSA_SIG_get0_s(numbers.get()), Bytes(signature) + 32, 32);
    return signature;
}

// The key may have any length: HMAC hashes one that is longer than the 64-byte block of SHA-256
// and fills up a shorter one with zeros.
std::string HmacSha256(std::string_view key, std::string_view data)
{
    std::string code(32, '\0');
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Bytes(data), data.size(), Bytes(code), nullptr);
    return code;
}

} // namespace lantern
