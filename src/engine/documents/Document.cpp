#include "engine/documents/Document.h"

#include <algorithm>

namespace lantern {

std::optional<double> Value::AsNumber() const
{
    if (const int64_t* whole = As<int64_t>())
        return static_cast<double>(*whole);
    if (const double* fraction = As<double>())
        return *fraction;
    return std::nullopt;
}

Document::Document(std::initializer_list<Field> fields)
{
    Reserve(fields.size());
    for (const Field& field : fields)
        Set(field.name, field.value);
}

std::vector<Document::Field>::const_iterator Document::FindPlace(std::string_view name) const
{
    if (m_fields.empty() || m_fields.back().name < name) // most maps are built in order
        return m_fields.end();
    return std::lower_bound(m_fields.begin(), m_fields.end(), name,
                            [](const Field& field, std::string_view name) { return field.name < name; });
}

Document& Document::Set(std::string_view name, Value value)
{
    const auto place = FindPlace(name);
    if (place != m_fields.end() && place->name == name)
        m_fields[place - m_fields.begin()].value = std::move(value);
    else
        m_fields.emplace(place, Field{std::string(name), std::move(value)});
    return *this;
}

Document& Document::Map(std::string_view name)
{
    auto place = FindPlace(name);
    if (place == m_fields.end() || place->name != name)
        place = m_fields.emplace(place, Field{std::string(name), Document()});
    Value& value = m_fields[place - m_fields.begin()].value;
    if (!value.As<Document>())
        value = Document();
    return *value.As<Document>();
}

bool Document::Erase(std::string_view name)
{
    const auto place = FindPlace(name);
    if (place == m_fields.end() || place->name != name)
        return false;
    m_fields.erase(place);
    return true;
}

const Value* Document::Find(std::string_view name) const
{
    const auto place = FindPlace(name);
    return place != m_fields.end() && place->name == name ? &place->value : nullptr;
}

const Document& Document::GetMap(std::string_view name) const
{
    static const Document empty;
    const Document* map = Find<Document>(name);
    return map ? *map : empty;
}

bool HasContent(const Document& written)
{
    return written.IsEmpty() || std::any_of(written.begin(), written.end(), [](const Document::Field& field) {
               const Document* map = field.value.As<Document>();
               return map ? HasContent(*map) : !field.value.As<DeletedField>();
           });
}

bool MergeField(Document& stored, const std::string& name, const Value& written)
{
    if (written.As<DeletedField>())
        return stored.Erase(name);
    Value* old = stored.Find(name);
    if (const Document* map = written.As<Document>()) {
        if (old && old->As<Document>())
            return Merge(*old->As<Document>(), *map);
        if (!HasContent(*map))
            return false;
        Merge(stored.Map(name), *map);
        return true;
    }
    if (old && *old == written)
        return false;
    stored.Set(name, written);
    return true;
}

bool Merge(Document& stored, const Document& written)
{
    bool changed = false;
    for (const auto& [name, value] : written)
        changed |= MergeField(stored, name, value);
    return changed;
}

} // namespace lantern
