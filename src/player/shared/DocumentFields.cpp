/*
 * Moves values between records and a document, in the direction the instance was created for. A
 * nested map gets an instance of its own that refers to its parent, so an error deep inside can
 * name the full path. Values are checked as they are read: a wrong type or an int out of range
 * throws DocumentError, while oversized 64-bit numbers are clamped.
 */
#include "player/shared/DocumentFields.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace lantern {

// The nested instance lives on the stack and refers to this one and to the caller's key, so the
// visitor must not keep it.
void DocumentFields::Map(std::string_view key, const std::function<void(DocumentFields&)>& visit)
{
    DocumentFields fields = *this;
    fields.m_parent = this;
    fields.m_name = key;
    if (IsWriting()) {
        fields.m_written = &m_written->Map(key);
    } else {
        const Value* stored = Find(key, false);
        if (!stored)
            return;
        fields.m_loaded = &Content<Document>(key, *stored);
    }
    visit(fields);
}

double DocumentFields::ToFinite(double number)
{
    if (std::isfinite(number))
        return number;
    // NaN fails the comparison too and becomes the largest double.
    return number < 0 ? std::numeric_limits<double>::lowest() : std::numeric_limits<double>::max();
}

const Value* DocumentFields::Find(std::string_view key, bool bRequired) const
{
    const Value* stored = m_loaded->Find(key);
    if (!stored && bRequired)
        Fail(key, "is missing");
    return stored;
}

int DocumentFields::ToInt(std::string_view key, const Value& value) const
{
    const std::int64_t number = Content<std::int64_t>(key, value);
    if (number < std::numeric_limits<int>::min() || number > std::numeric_limits<int>::max())
        Fail(key, "is out of range");
    return static_cast<int>(number);
}

std::int64_t DocumentFields::ToClampedInt64(std::string_view key, const Value& value) const
{
    constexpr std::int64_t Limit = 100'000'000'000'000;
    return std::clamp(Content<std::int64_t>(key, value), -Limit, Limit);
}

double DocumentFields::ToNumber(std::string_view key, const Value& value) const
{
    const std::optional<double> number = value.AsNumber();
    if (!number)
        Fail(key, "isn't a number");
    return *number;
}

// Walks up to the root, which adds no name: Level in map 7 of Pets is reported as "Pets/7/Level".
void DocumentFields::Fail(std::string_view key, std::string_view problem) const
{
    std::string path(key);
    for (const DocumentFields* fields = this; fields->m_parent; fields = fields->m_parent)
        path = std::string(fields->m_name) + "/" + path;
    throw DocumentError("\"" + path + "\" " + std::string(problem));
}

} // namespace lantern
