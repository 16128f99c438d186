// Ciphers and digests against published values, and what must be refused.
#include "engine/device/Crypto.h"

#include <gtest/gtest.h>
#include <memory>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

namespace lantern {
namespace {

TEST(CryptoTest, Sha256)
{
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(CryptoTest, Base64)
{
    for (const auto& [plain, text] : std::initializer_list<std::pair<std::string, std::string>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xfb\xff\xfe", "+//+"}}) {
        EXPECT_EQ(EncodeBase64(plain), text);
        EXPECT_EQ(DecodeBase64(text), plain);
    }
    for (const char* wrong : {"Zg", "Zg=", "Zg===", "====", "Z=g=", "Zm9v\n", "Zm 9v===", "Zm9-", "Zm9v Zm9v   "})
        EXPECT_EQ(DecodeBase64(wrong), std::nullopt) << wrong;
}

TEST(CryptoTest, Aes)
{
    const std::string key = "abcdefghijklmnop";
    // openssl enc -aes-128-ecb -K 6162636465666768696a6b6c6d6e6f70
    EXPECT_EQ(EncodeBase64(EncryptAes(key, "[]")), "o3JNVXRje2A1LNwjf9NUFA==");
    const std::string text(1000, 'x');
    EXPECT_EQ(DecryptAes(key, EncryptAes(key, text)), text);
    EXPECT_EQ(DecryptAes("another key here", EncryptAes(key, text)), std::nullopt);
    EXPECT_EQ(DecryptAes(key, EncryptAes(key, text).substr(1)), std::nullopt);
}

TEST(CryptoTest, RsaSignature)
{
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_RSA_gen(2048), &EVP_PKEY_free);
    const auto part = [&](const char* name) {
        BIGNUM* number = nullptr;
        EVP_PKEY_get_bn_param(key.get(), name, &number);
        std::string bytes(static_cast<size_t>(BN_num_bytes(number)), '\0');
        BN_bn2bin(number, reinterpret_cast<unsigned char*>(bytes.data()));
        BN_free(number);
        return bytes;
    };
    std::string signature(256, '\0');
    size_t length = signature.size();
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, key.get());
    EVP_DigestSign(signing.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                   reinterpret_cast<const unsigned char*>("header.payload"), 14);

    const std::string modulus = part(OSSL_PKEY_PARAM_RSA_N);
    const std::string exponent = part(OSSL_PKEY_PARAM_RSA_E);
    EXPECT_TRUE(VerifyRsa("header.payload", signature, modulus, exponent));
    EXPECT_FALSE(VerifyRsa("header.payloaD", signature, modulus, exponent));
    EXPECT_FALSE(VerifyRsa("header.payload", signature.substr(1), modulus, exponent));
    std::string anotherKey = modulus;
    anotherKey.back() ^= 2;
    EXPECT_FALSE(VerifyRsa("header.payload", signature, anotherKey, exponent));
    EXPECT_FALSE(VerifyRsa("header.payload", signature, "", ""));
}

} // namespace
} // namespace lantern
