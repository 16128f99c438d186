// Serialization of records: each lists its saved fields once, for writing and for loading.
//
//     void OwnedPet::VisitFields(DocumentFields& fields)
//     {
//         fields.Required("Level", m_level);
//         fields.Required("Quantity", m_quantity, [this](int64_t count) { SetQuantity(count); }); // loads by setter
//         fields.Optional("BreakThrough", m_breakThrough); // older documents lack it
//         if (IsTopRarity())
//             fields.Map("Ifrit", [this](DocumentFields& ifrit) { m_ifrit.VisitFields(ifrit); });
//     }
//
// One list serves both directions in the same order, so every written field is also loaded. The member's type decides
// the type of the value; enumerations are stored by number. Stored documents contain the keys, so they may never
// change.
#pragma once

#include "engine/documents/Document.h"

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace lantern {

// A required field is missing, or a field has a wrong type or is out of range.
struct DocumentError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

class DocumentFields
{
public:
    static DocumentFields Writer(Document& document) { return DocumentFields(&document, nullptr); }
    static DocumentFields Loader(const Document& document) { return DocumentFields(nullptr, &document); }

    bool IsWriting() const { return m_written != nullptr; }
    bool IsLoading() const { return m_loaded != nullptr; }
    // Whether the loaded document has the field. Always true while writing, so that it can guard optional sections.
    bool Holds(std::string_view key) const { return IsWriting() || m_loaded->Has(key); }

    template <class T>
    void Required(std::string_view key, T& member)
    {
        Field(key, member, Assign(member), true);
    }
    template <class T, class Set>
    void Required(std::string_view key, const T& value, Set set)
    {
        Field(key, value, set, true);
    }

    // While loading, a missing field leaves the member unchanged.
    template <class T>
    void Optional(std::string_view key, T& member)
    {
        Field(key, member, Assign(member), false);
    }
    template <class T, class Set>
    void Optional(std::string_view key, const T& value, Set set)
    {
        Field(key, value, set, false);
    }

    // For other readers of the document; not loaded.
    template <class T>
    void WriteOnly(std::string_view key, const T& value)
    {
        if (IsWriting())
            m_written->Set(key, ToValue(value));
    }

    // A nested map. While loading, `visit` runs only if the map exists.
    void Map(std::string_view key, const std::function<void(DocumentFields&)>& visit);
    void Map(int id, const std::function<void(DocumentFields&)>& visit) { Map(std::to_string(id), visit); }

    // A map with a nested map for each record, by id. Loading leaves missing records unchanged and skips unknown ids.
    template <class Records>
    void Each(std::string_view key, Records& records)
    {
        Map(key, [&records](DocumentFields& fields) {
            for (auto& item : records) {
                auto& record = Dereference(item);
                fields.Map(record.GetId(), [&record](DocumentFields& entry) { record.VisitFields(entry); });
            }
        });
    }

private:
    template <class Item>
    static auto& Dereference(Item& item)
    {
        if constexpr (std::is_pointer_v<Item>)
            return *item;
        else
            return item;
    }

    DocumentFields(Document* written, const Document* loaded) : m_written(written), m_loaded(loaded) {}

    template <class T>
    static auto Assign(T& member)
    {
        return [&member](T value) { member = std::move(value); };
    }

    template <class T, class Set>
    void Field(std::string_view key, const T& value, const Set& set, bool bRequired)
    {
        if (IsWriting())
            m_written->Set(key, ToValue(value));
        else if (const Value* stored = Find(key, bRequired))
            set(FromValue<T>(key, *stored));
    }

    template <class T>
    static Value ToValue(const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            return static_cast<std::int64_t>(value);
        else if constexpr (std::is_same_v<T, double>)
            return ToFinite(value);
        else
            return value;
    }

    template <class T>
    T FromValue(std::string_view key, const Value& value) const
    {
        if constexpr (std::is_enum_v<T>)
            return static_cast<T>(ToInt(key, value));
        else if constexpr (std::is_same_v<T, int>)
            return ToInt(key, value);
        else if constexpr (std::is_same_v<T, std::int64_t>)
            return ToClampedInt64(key, value);
        else if constexpr (std::is_same_v<T, double>)
            return ToNumber(key, value);
        else
            return Content<T>(key, value);
    }

    template <class T>
    const T& Content(std::string_view key, const Value& value) const
    {
        const T* content = value.As<T>();
        if (!content)
            Fail(key, "has the wrong type");
        return *content;
    }

    static double ToFinite(double number); // documents can't contain infinity
    const Value* Find(std::string_view key, bool bRequired) const;
    int ToInt(std::string_view key, const Value& value) const;
    // Clamps to a limit that no honest player reaches (10^14), so that calculations don't overflow.
    std::int64_t ToClampedInt64(std::string_view key, const Value& value) const;
    double ToNumber(std::string_view key, const Value& value) const;
    [[noreturn]] void Fail(std::string_view key, std::string_view problem) const;

    Document* m_written;
    const Document* m_loaded;
    const DocumentFields* m_parent = nullptr; // for the path in error messages
    std::string_view m_name;
};

} // namespace lantern
