// What documents are made of: whole numbers, fractions, yes or no, texts, and maps of these by name.
//
//     Document user;
//     user.Set("AAUID", uid);
//     Document& data = user.Map("AAUserData"); // the nested map, made when it isn't there
//     data.Set("Level", 5);                    // 5 is a whole number and stays one; 5.0 is a fraction
//     data.Set("OldKey", DeleteField);         // in a merge: removes the field
//     user.Set("Guild", Document{{"GuildName", name}, {"JoinState", 1}});
//
//     for (const auto& [id, value] : user.GetMap("Char")) // names ascend; no "Char" reads as an empty map
//     if (const int64_t* level = user.Find<int64_t>("Level"))
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace lantern {

class Document;

// In a merge: removes the field that it is written to.
struct DeletedField
{
    bool operator==(const DeletedField&) const = default;
};
inline constexpr DeletedField DeleteField;

class Value
{
public:
    Value(DeletedField marker) : m_data(marker) {}
    Value(std::same_as<bool> auto flag) : m_data(flag) {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    Value(T number) : m_data(static_cast<int64_t>(number))
    {
    }
    Value(std::floating_point auto number) : m_data(static_cast<double>(number)) {}
    Value(std::string text) : m_data(Boxed<std::string>(std::move(text))) {}
    Value(std::string_view text) : Value(std::string(text)) {}
    Value(const char* text) : Value(std::string(text)) {}
    Value(Document map);

    bool operator==(const Value& other) const = default; // 2 and 2.0 differ

    // The content when it is of just this kind: bool, int64_t, double, std::string, Document or DeletedField.
    template <class T>
    const T* As() const;
    template <class T>
    T* As()
    {
        return const_cast<T*>(std::as_const(*this).As<T>());
    }

    // A whole number or a fraction.
    std::optional<double> AsNumber() const;

private:
    // Texts and maps live on the heap: most values are numbers, and documents have thousands of them.
    template <class T>
    class Boxed
    {
    public:
        explicit Boxed(T content) : m_content(std::make_unique<T>(std::move(content))) {}
        Boxed(const Boxed& other) : m_content(std::make_unique<T>(*other.m_content)) {}
        Boxed(Boxed&&) noexcept = default;
        Boxed& operator=(const Boxed& other) { return *this = Boxed(other); }
        Boxed& operator=(Boxed&&) noexcept = default;
        ~Boxed() = default;
        bool operator==(const Boxed& other) const { return *m_content == *other.m_content; }
        T* Get() const { return m_content.get(); }

    private:
        std::unique_ptr<T> m_content;
    };

    std::variant<DeletedField, bool, int64_t, double, Boxed<std::string>, Boxed<Document>> m_data;
};

class Document
{
public:
    struct Field
    {
        std::string name;
        Value value;
        bool operator==(const Field&) const = default;
    };

    Document() = default;
    Document(std::initializer_list<Field> fields);

    bool operator==(const Document&) const = default;

    Document& Set(std::string_view name, Value value);
    Document& Map(std::string_view name); // replaces what is there when it is no map
    bool Erase(std::string_view name);
    void Clear() { m_fields.clear(); }
    void Reserve(size_t count) { m_fields.reserve(count); }

    const Value* Find(std::string_view name) const;
    Value* Find(std::string_view name) { return const_cast<Value*>(std::as_const(*this).Find(name)); }
    bool Has(std::string_view name) const { return Find(name) != nullptr; }

    // The field's content when it is there and of just this kind.
    template <class T>
    const T* Find(std::string_view name) const
    {
        const Value* value = Find(name);
        return value ? value->As<T>() : nullptr;
    }
    template <class T>
    T Get(std::string_view name, T otherwise) const
    {
        const T* content = Find<T>(name);
        return content ? *content : std::move(otherwise);
    }
    const Document& GetMap(std::string_view name) const; // an empty one when there is none

    auto begin() const { return m_fields.begin(); }
    auto end() const { return m_fields.end(); }
    size_t Size() const { return m_fields.size(); }
    bool IsEmpty() const { return m_fields.empty(); }

private:
    std::vector<Field>::const_iterator FindPlace(std::string_view name) const;

    std::vector<Field> m_fields; // by ascending name, byte for byte
};

// Writes `written` over `stored`: maps merge field by field, anything else replaces what is there, fields that
// `written` lacks stay, DeleteField removes. An empty map only makes sure that there is one. Tells whether anything
// changed.
bool Merge(Document& stored, const Document& written);
bool MergeField(Document& stored, const std::string& name, const Value& written);

// False for a map that holds nothing but marks for deletion, at any depth: there is nothing in it to create.
bool HasContent(const Document& written);

// --- inline ---

inline Value::Value(Document map) : m_data(Boxed<Document>(std::move(map))) {}

template <class T>
const T* Value::As() const
{
    if constexpr (std::same_as<T, std::string> || std::same_as<T, Document>) {
        const auto* boxed = std::get_if<Boxed<T>>(&m_data);
        return boxed ? boxed->Get() : nullptr;
    } else {
        return std::get_if<T>(&m_data);
    }
}

} // namespace lantern
