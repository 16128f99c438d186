#include "net/Wire.h"

namespace lantern {

Document MakeMergePatch(const Document& known, const Document& written, bool removes)
{
    Document difference;
    for (const auto& [name, value] : written) {
        const Value* old = known.Find(name);
        const Document* oldMap = old ? old->As<Document>() : nullptr;
        const Document* map = value.As<Document>();
        if (map && oldMap) {
            if (Document inner = MakeMergePatch(*oldMap, *map, removes); !inner.IsEmpty())
                difference.Set(name, std::move(inner));
        } else if (!old || *old != value) {
            difference.Set(name, value);
        }
    }
    if (removes)
        for (const auto& [name, value] : known)
            if (!written.Has(name))
                difference.Set(name, DeleteField);
    return difference;
}

DocumentReference FromWire(const wire::Document& document)
{
    return {document.collection(), document.id()};
}

DocumentVersion FromWire(const wire::Version& version)
{
    return {version.document(), version.change()};
}

DocumentQuery FromWire(const wire::QueryRequest& message)
{
    DocumentQuery query(message.collection(), message.path());
    query.Select({message.fields().begin(), message.fields().end()}).HighestBy(message.highest_by());
    if (message.has_equals())
        query.Equals(message.equals());
    if (message.has_above())
        query.Above(message.above());
    if (message.has_below())
        query.Below(message.below());
    if (message.has_at_least())
        query.AtLeast(message.at_least());
    if (message.has_limit())
        query.Limit(message.limit());
    return query;
}

Credential FromWire(const wire::Credential& credential)
{
    return {static_cast<CredentialKind>(credential.kind()), credential.token()};
}

void ToWire(const DocumentReference& document, wire::Document& message)
{
    message.set_collection(document.collection);
    message.set_id(document.id);
}

void ToWire(const DocumentVersion& version, wire::Version& message)
{
    message.set_document(version.document);
    message.set_change(version.change);
}

void ToWire(const DocumentQuery& query, wire::QueryRequest& message)
{
    message.set_collection(query.collection);
    message.set_path(query.path);
    message.set_highest_by(query.highestBy);
    message.mutable_fields()->Add(query.fields.begin(), query.fields.end());
    if (query.equals)
        message.set_equals(*query.equals);
    if (query.above)
        message.set_above(query.above->AsNumber().value());
    if (query.below)
        message.set_below(query.below->AsNumber().value());
    if (query.atLeast)
        message.set_at_least(query.atLeast->AsNumber().value());
    if (query.limit)
        message.set_limit(static_cast<uint32_t>(*query.limit));
}

wire::Credential ToWire(const Credential& credential)
{
    wire::Credential message;
    message.set_kind(static_cast<int>(credential.kind));
    message.set_token(credential.token);
    return message;
}

} // namespace lantern
