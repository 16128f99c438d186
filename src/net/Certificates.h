// Certificates of services, as PEM texts.
#pragma once

#include <string>

namespace lantern {

struct CertificatePair
{
    std::string certificate; // with those that vouch for it behind it, if there are any
    std::string key;
};

// One that vouches for itself: games know it by the fingerprint in the world's address.
CertificatePair MakeSelfSignedCertificate();

std::string GetFingerprint(const std::string& certificate); // as in WorldAddress; throws for what is no certificate

// Whether the key is the first certificate's own.
bool KeyMatchesCertificate(const CertificatePair& pair);

// Whether the certificate is made out to this host, a name or a number.
bool CertificateMatchesHost(const std::string& certificate, const std::string& host);

// Whether a service that shows these certificates is to be trusted with this host's calls: throws UntrustedWorld when
// it isn't, and says why. The system says whose word counts.
void VerifyCertificateChain(const std::string& certificates, const std::string& host);

} // namespace lantern
