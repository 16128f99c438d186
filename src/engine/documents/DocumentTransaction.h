// What one can do to documents, one step after the other: the inside of a transaction. For everybody else all of it
// happens at once, or nothing.
#pragma once

#include "engine/documents/Document.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace lantern {

// Names one document. Both parts are plain texts, whatever they hold. An empty reference names none.
struct DocumentReference
{
    std::string collection;
    std::string id;

    explicit operator bool() const { return !collection.empty(); }
    bool operator==(const DocumentReference&) const = default;
};

struct DocumentSnapshot
{
    std::string id;
    bool exists = false;
    Document data;
};

// An operation that failed; what() says why, for a log.
struct StoreError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The rules of access refused it.
struct AccessDenied : StoreError
{
    using StoreError::StoreError;
};

// Finds documents of a collection by one of the fields that the world keeps an index of. Numbers compare by value,
// whether whole or not; documents without the field, or without the one that gives the order, are left out.
//
//     DocumentQuery("3NickName", "NickName").Equals(name)
//     DocumentQuery("4Arena", "2Rating").Above(1700).Below(2060).Limit(20) // any 20 of them
//     DocumentQuery("7Guild", "GuildData.EmptyMemberCount").AtLeast(1).HighestBy("GuildData.RefreshTime").Limit(15)
struct DocumentQuery
{
    DocumentQuery(std::string collection, std::string path) : collection(std::move(collection)), path(std::move(path))
    {
    }

    DocumentQuery& Equals(std::string text) { return equals = std::move(text), *this; }
    DocumentQuery& Above(Value bound) { return above = std::move(bound), *this; }
    DocumentQuery& Below(Value bound) { return below = std::move(bound), *this; }
    DocumentQuery& AtLeast(Value bound) { return atLeast = std::move(bound), *this; }
    DocumentQuery& HighestBy(std::string orderPath) { return highestBy = std::move(orderPath), *this; }
    DocumentQuery& Limit(int count) { return limit = count, *this; }
    DocumentQuery& Select(std::vector<std::string> names) { return fields = std::move(names), *this; }

    std::string collection;
    std::string path;
    std::optional<std::string> equals;
    std::optional<Value> above, below, atLeast;
    std::string highestBy; // without it, a limit picks at random
    std::optional<int> limit;
    std::vector<std::string> fields; // top-level fields to read; none means all
};

class DocumentReader
{
public:
    virtual ~DocumentReader() = default;

    // A missing document is no error. `fields` names the top-level fields to read; none means all.
    virtual DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields = {}) = 0;
    virtual std::vector<DocumentSnapshot> Query(const DocumentQuery& query) = 0;
};

class DocumentTransaction : public DocumentReader
{
public:
    // Makes or changes a document (see Merge in Document.h). Marks for deletion alone never make one.
    virtual void Merge(const DocumentReference& document, const Document& fields) = 0;
    virtual void Remove(const DocumentReference& document) = 0;
};

} // namespace lantern
