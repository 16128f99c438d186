// A world that is reached through a service. Transactions use optimistic concurrency: each runs here, on the documents
// as last seen, and is sent as a whole, with what it writes and the versions that it read. When one of these is
// outdated, the transaction runs again on the newer state. The service checks the access rules.
#pragma once

#include "engine/documents/WorldAddress.h"
#include "engine/documents/WorldBackend.h"

#include <chrono>
#include <memory>

namespace lantern {

// For DocumentStore. While the service doesn't answer, reads fail after `timeout`; writes are retried until the store
// closes. Before its first answer both fail after 30 % of `timeout`.
std::unique_ptr<WorldBackend> OpenRemoteWorld(const WorldAddress& address, BackendStatus& status,
                                              std::chrono::seconds timeout = std::chrono::seconds(20));

} // namespace lantern
