// Decides whether the service that answers is the one that the world's address names. Every connection is encrypted,
// and none is used before this has said yes.
#pragma once

#include "engine/documents/WorldAddress.h"

#include <exception>
#include <grpcpp/security/credentials.h>
#include <memory>
#include <mutex>
#include <string>

namespace lantern {

class ServiceTrust
{
public:
    explicit ServiceTrust(WorldAddress address) : m_address(std::move(address)) {}

    static std::shared_ptr<grpc::ChannelCredentials> MakeCredentials(std::shared_ptr<ServiceTrust> trust);

    bool Judge(const std::string& certificates); // PEM, the service's own first. Any thread
    std::exception_ptr GetFault() const;         // an UntrustedWorld, once a certificate was refused

private:
    const WorldAddress m_address;
    mutable std::mutex m_mutex;
    std::exception_ptr m_fault; // guarded
};

} // namespace lantern
