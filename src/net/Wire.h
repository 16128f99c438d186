// Documents on their way between a game and the service that keeps its world, and what both must agree on.
#pragma once

#include "engine/documents/Credential.h"
#include "engine/documents/DocumentTransaction.h"
#include "net/world.pb.h"

#include <string>

namespace lantern {

// Grows when a game of today could no longer talk to a service of yesterday.
constexpr int WireProtocol = 2;
constexpr size_t LargestRequest = 1 << 20; // bytes
constexpr size_t LargestAnswer = 16 << 20;
constexpr size_t MostReadAtOnce = 64; // documents, of which a game needs a few fields
constexpr size_t LargestReadAtOnce = 256 << 10;
constexpr size_t MostReadToWrite = 4 << 20; // by the rules, too
constexpr int MostNamed = 100;              // documents that a commit relies on, or fields; a game names a few
constexpr int MostWritten = 20;             // changes of a commit

// What has to be merged into `known` so that it holds all of `written`; with `removes`, nothing else too.
Document FindDifference(const Document& known, const Document& written, bool removes);

DocumentReference ReadWire(const wire::Document& document);
DocumentVersion ReadWire(const wire::Version& version);
DocumentQuery ReadWire(const wire::QueryRequest& query);
Credential ReadWire(const wire::Credential& credential);

void WriteWire(const DocumentReference& document, wire::Document& message);
void WriteWire(const DocumentVersion& version, wire::Version& message);
void WriteWire(const DocumentQuery& query, wire::QueryRequest& message);
wire::Credential WriteWire(const Credential& credential);

} // namespace lantern
