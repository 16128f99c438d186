// A world that is at home behind a service. Reads ask it. A transaction runs here, on what this game saw last, and is
// sent as a whole: what it read and what it writes. When something has changed meanwhile, it runs again on the newer
// state. The rules are the service's.
#pragma once

#include "engine/documents/WorldAddress.h"
#include "engine/documents/WorldBackend.h"

#include <chrono>
#include <memory>

namespace lantern {

// For DocumentStore. While the service doesn't answer, reads fail after `patience`; writes are retried until the store
// closes. Before its first answer both fail after 30 % of `patience`.
std::unique_ptr<WorldBackend> OpenRemoteWorld(const WorldAddress& address, BackendStatus& status,
                                              std::chrono::seconds patience = std::chrono::seconds(20));

} // namespace lantern
