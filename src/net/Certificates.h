// TLS certificates of services, in PEM format.
#pragma once

#include <string>

namespace lantern {

struct CertificatePair
{
    std::string certificate; // followed by its chain, if any
    std::string key;
};

// Clients know a self-signed certificate by the fingerprint in the world's address.
CertificatePair MakeSelfSignedCertificate();

std::string
GetFingerprint(const std::string& certificate); // as in WorldAddress; throws StoreError for an invalid certificate

// Whether the key is the first certificate's own.
bool KeyMatchesCertificate(const CertificatePair& pair);

// Whether the certificate is for this host, a name or an IP address.
bool CertificateMatchesHost(const std::string& certificate, const std::string& host);

// Checks the chain and the host's name against the system's trusted authorities. Throws UntrustedWorld with the reason.
void VerifyCertificateChain(const std::string& certificates, const std::string& host);

} // namespace lantern
