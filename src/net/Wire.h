// Converts documents to and from the messages of world.proto, and holds the limits that client and service share.
#pragma once

#include "engine/documents/Credential.h"
#include "engine/documents/DocumentTransaction.h"
#include "net/world.pb.h"

#include <string>

namespace lantern {

// Grows with every incompatible change of the protocol.
constexpr int WireProtocol = 2;
constexpr size_t MaxRequestBytes = 1 << 20; // bytes
constexpr size_t MaxAnswerBytes = 16 << 20;
constexpr size_t MaxDocumentsPerRead = 64; // of which a client needs a few fields
constexpr size_t MaxBytesPerRead = 256 << 10;
constexpr size_t MaxBytesReadPerCommit = 4 << 20; // by the rules, too
constexpr int MaxNamesPerCall = 100;              // documents that a commit relies on, or fields; a client names a few
constexpr int MaxWritesPerCommit = 20;            // changes of a commit

// What has to be merged into `known` so that it holds all of `written`; with `removes`, nothing else too.
Document MakeMergePatch(const Document& known, const Document& written, bool removes);

DocumentReference FromWire(const wire::Document& document);
DocumentVersion FromWire(const wire::Version& version);
DocumentQuery FromWire(const wire::QueryRequest& query);
Credential FromWire(const wire::Credential& credential);

void ToWire(const DocumentReference& document, wire::Document& message);
void ToWire(const DocumentVersion& version, wire::Version& message);
void ToWire(const DocumentQuery& query, wire::QueryRequest& message);
wire::Credential ToWire(const Credential& credential);

} // namespace lantern
