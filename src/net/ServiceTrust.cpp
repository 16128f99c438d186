#include "net/ServiceTrust.h"

#include "engine/documents/StoreError.h"
#include "net/Certificates.h"

#include <grpcpp/security/tls_certificate_verifier.h>
#include <grpcpp/security/tls_credentials_options.h>

namespace lantern {

namespace {

using grpc::experimental::TlsCustomVerificationCheckRequest;

class Verifier : public grpc::experimental::ExternalCertificateVerifier
{
public:
    explicit Verifier(std::shared_ptr<ServiceTrust> trust) : m_trust(std::move(trust)) {}

    bool Verify(TlsCustomVerificationCheckRequest* request, std::function<void(grpc::Status)>,
                grpc::Status* status) override
    {
        const grpc::string_ref chain = request->peer_cert_full_chain();
        const grpc::string_ref own = request->peer_cert();
        const grpc::string_ref shown = chain.empty() ? own : chain;
        if (!m_trust->Judge(std::string(shown.data(), shown.size())))
            *status = {grpc::StatusCode::UNAUTHENTICATED, "the certificate is refused"};
        return true;
    }
    void Cancel(TlsCustomVerificationCheckRequest*) override {}

private:
    const std::shared_ptr<ServiceTrust> m_trust;
};

} // namespace

std::shared_ptr<grpc::ChannelCredentials> ServiceTrust::MakeCredentials(std::shared_ptr<ServiceTrust> trust)
{
    grpc::experimental::TlsChannelCredentialsOptions options;
    options.set_verify_server_certs(false); // the verifier does, and can say what is wrong
    options.set_check_call_host(false);
    options.set_certificate_verifier(
        grpc::experimental::ExternalCertificateVerifier::Create<Verifier>(std::move(trust)));
    return grpc::experimental::TlsCredentials(options);
}

bool ServiceTrust::Judge(const std::string& certificates)
{
    std::exception_ptr fault;
    try {
        if (m_address.fingerprint.empty())
            CheckCertificates(certificates, m_address.host);
        else if (GetFingerprint(certificates) != m_address.fingerprint)
            throw UntrustedWorld("its certificate isn't the one that the address names");
    } catch (const UntrustedWorld&) {
        fault = std::current_exception();
    } catch (const std::exception& error) {
        fault = std::make_exception_ptr(UntrustedWorld(error.what()));
    }
    std::lock_guard lock(m_mutex);
    m_fault = fault;
    return !m_fault;
}

std::exception_ptr ServiceTrust::GetFault() const
{
    std::lock_guard lock(m_mutex);
    return m_fault;
}

} // namespace lantern
