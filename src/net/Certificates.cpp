#include "net/Certificates.h"

#include "engine/device/Owned.h"
#include "engine/documents/StoreError.h"
#include "engine/documents/WorldAddress.h"

#include <arpa/inet.h>
#include <memory>
#include <openssl/bio.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509.h>
#include <openssl/x509_vfy.h>
#include <openssl/x509v3.h>
#include <vector>

namespace lantern {

namespace {

using Certificate = Owned<X509, X509_free>;

std::vector<Certificate> ReadCertificates(const std::string& text)
{
    const Owned<BIO, BIO_free> source(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
    std::vector<Certificate> certificates;
    while (X509* certificate = PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr))
        certificates.emplace_back(certificate);
    if (certificates.empty())
        throw StoreError("invalid certificate");
    return certificates;
}

void FreeList(STACK_OF(X509) * list)
{
    sk_X509_free(list); // not what is in it
}

std::string TakeText(BIO* source)
{
    char* text = nullptr;
    const long length = BIO_get_mem_data(source, &text);
    return std::string(text, static_cast<size_t>(length));
}

bool IsIpAddress(const std::string& host)
{
    in6_addr address;
    return inet_pton(AF_INET, host.c_str(), &address) == 1 || inet_pton(AF_INET6, host.c_str(), &address) == 1;
}

void Require(bool worked)
{
    if (!worked)
        throw StoreError("can't create a certificate");
}

} // namespace

CertificatePair MakeSelfSignedCertificate()
{
    constexpr long Lifetime = 20L * 365 * 24 * 3600; // the fingerprint is part of the world's address
    constexpr long Yesterday = -24 * 3600;           // other clocks may be slow
    const Owned<EVP_PKEY, EVP_PKEY_free> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
    const Certificate certificate(X509_new());
    Require(key && certificate);
    int64_t serial = 0;
    Require(RAND_bytes(reinterpret_cast<unsigned char*>(&serial), sizeof(serial)) == 1);
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set_int64(X509_get_serialNumber(certificate.get()), serial & INT64_MAX);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), Yesterday);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), Lifetime);
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Lanternroad"), -1, -1,
                               0);
    X509_set_issuer_name(certificate.get(), name);
    X509_set_pubkey(certificate.get(), key.get());
    Require(X509_sign(certificate.get(), key.get(), EVP_sha256()) > 0);

    const Owned<BIO, BIO_free> certificateText(BIO_new(BIO_s_mem()));
    const Owned<BIO, BIO_free> keyText(BIO_new(BIO_s_mem()));
    Require(PEM_write_bio_X509(certificateText.get(), certificate.get()) == 1 &&
            PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) == 1);
    return {TakeText(certificateText.get()), TakeText(keyText.get())};
}

std::string GetFingerprint(const std::string& certificate)
{
    unsigned char* bytes = nullptr;
    const int length = i2d_X509(ReadCertificates(certificate).front().get(), &bytes);
    if (length <= 0)
        throw StoreError("invalid certificate");
    const std::string fingerprint =
        MakeFingerprint({reinterpret_cast<const char*>(bytes), static_cast<size_t>(length)});
    OPENSSL_free(bytes);
    return fingerprint;
}

bool KeyMatchesCertificate(const CertificatePair& pair)
{
    const Owned<BIO, BIO_free> text(BIO_new_mem_buf(pair.key.data(), static_cast<int>(pair.key.size())));
    const Owned<EVP_PKEY, EVP_PKEY_free> key(
        PEM_read_bio_PrivateKey(text.get(), nullptr, nullptr, const_cast<char*>("")));
    return key && X509_check_private_key(ReadCertificates(pair.certificate).front().get(), key.get()) == 1;
}

bool CertificateMatchesHost(const std::string& certificate, const std::string& host)
{
    X509* first = ReadCertificates(certificate).front().release();
    const Certificate owned(first);
    return IsIpAddress(host) ? X509_check_ip_asc(first, host.c_str(), 0) == 1
                             : X509_check_host(first, host.data(), host.size(), 0, nullptr) == 1;
}

void VerifyCertificateChain(const std::string& certificates, const std::string& host)
{
    const std::vector<Certificate> chain = ReadCertificates(certificates);
    const Owned<STACK_OF(X509), FreeList> others(sk_X509_new_null());
    for (const Certificate& certificate : chain)
        sk_X509_push(others.get(), certificate.get());
    const Owned<X509_STORE, X509_STORE_free> known(X509_STORE_new());
    X509_STORE_set_default_paths(known.get());
    const Owned<X509_STORE_CTX, X509_STORE_CTX_free> check(X509_STORE_CTX_new());
    X509_STORE_CTX_init(check.get(), known.get(), chain.front().get(), others.get());
    X509_STORE_CTX_set_default(check.get(), "ssl_server");
    X509_VERIFY_PARAM* wanted = X509_STORE_CTX_get0_param(check.get());
    if (IsIpAddress(host))
        X509_VERIFY_PARAM_set1_ip_asc(wanted, host.c_str());
    else
        X509_VERIFY_PARAM_set1_host(wanted, host.data(), host.size());
    if (X509_verify_cert(check.get()) == 1)
        return;
    switch (const int error = X509_STORE_CTX_get_error(check.get())) {
    case X509_V_ERR_CERT_HAS_EXPIRED:
    case X509_V_ERR_CERT_NOT_YET_VALID:
        throw CertificateExpired("the server's certificate has expired, or isn't valid yet");
    case X509_V_ERR_HOSTNAME_MISMATCH:
    case X509_V_ERR_IP_ADDRESS_MISMATCH:
        throw UntrustedWorld("the server's certificate is for another host name");
    default:
        throw UntrustedWorld(std::string("the server's certificate isn't trusted: ") +
                             X509_verify_cert_error_string(error));
    }
}

} // namespace lantern
