// A database that keeps a world. Every kind understands the statements of this folder. Values are only ever bound,
// never pasted into a statement. Used by one thread.
//
//     for (SqlRows rows = sql.Select("SELECT name, value FROM field WHERE document = ?", id); rows.Next();)
//         Use(rows.GetText(0), rows.GetText(1));
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <concepts>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace lantern {

using SqlValue = std::variant<int64_t, double, std::string_view>;

SqlValue BindText(std::string_view text); // no database keeps a text that holds a zero byte
SqlValue BindValue(const Value& value);   // a number or a text

template <class T>
SqlValue BindAny(const T& value)
{
    if constexpr (std::same_as<T, Value>)
        return BindValue(value);
    else if constexpr (std::integral<T>)
        return static_cast<int64_t>(value);
    else if constexpr (std::floating_point<T>)
        return static_cast<double>(value);
    else
        return BindText(value);
}

class SqlCursor
{
public:
    virtual ~SqlCursor() = default;
    virtual bool Next() = 0;
    virtual int64_t GetInteger(int column) const = 0;
    virtual double GetNumber(int column) const = 0;
    virtual std::string_view GetText(int column) const = 0; // until the next row
};

// The rows of one statement. It can be used again once they are gone.
class SqlRows
{
public:
    explicit SqlRows(std::unique_ptr<SqlCursor> cursor) : m_cursor(std::move(cursor)) {}

    bool Next() { return m_cursor->Next(); }
    int64_t GetInteger(int column) const { return m_cursor->GetInteger(column); }
    double GetNumber(int column) const { return m_cursor->GetNumber(column); }
    std::string_view GetText(int column) const { return m_cursor->GetText(column); } // empty for none

private:
    std::unique_ptr<SqlCursor> m_cursor;
};

class Sql
{
public:
    virtual ~Sql() = default;

    template <class... Values>
    SqlRows Select(std::string_view sql, const Values&... values)
    {
        return Select(sql, std::vector<SqlValue>{BindAny(values)...});
    }
    SqlRows Select(std::string_view sql, const std::vector<SqlValue>& values) { return SqlRows(Ask(sql, values)); }

    template <class... Values>
    void Run(std::string_view sql, const Values&... values)
    {
        Tell(sql, {BindAny(values)...});
    }
    virtual void RunScript(const std::string& sql) = 0; // several statements

    // All of it or nothing. `work` may run again when somebody else was faster; what it throws undoes it and comes out
    // here.
    virtual void Read(const std::function<void()>& work) = 0;
    virtual void Write(const std::function<void()>& work, Durability durability) = 0;
    // The same for tables whose unique keys alone keep things right. Outlives a power cut.
    virtual void WriteKeyed(const std::function<void()>& work) = 0;

    // Which form the tables have; 0 before there are any.
    virtual int64_t GetTableVersion() = 0;
    virtual void SetTableVersion(int64_t version) = 0;
    virtual std::string WriteCountedKey() const = 0; // the type of a column that counts by itself and names the row

    virtual int64_t GetForeignChangeCount() = 0; // differs after every change that another connection made

    // Whether this connection looks after the world. One does, until it ends, however it ends.
    virtual bool TakeUpkeep() = 0;

protected:
    virtual std::unique_ptr<SqlCursor> Ask(std::string_view sql, const std::vector<SqlValue>& values) = 0;
    virtual void Tell(std::string_view sql, const std::vector<SqlValue>& values) = 0; // wants no answer
};

std::unique_ptr<Sql> OpenSql(const std::filesystem::path& place); // a file, made when it isn't there

} // namespace lantern
