// A database that keeps a world. Every kind understands the statements of this folder. Values are only ever bound,
// never pasted into a statement. Used by one thread.
//
//     for (SqlRows rows = sql.Select("SELECT name, value FROM field WHERE document = ?", id); rows.Next();)
//         Use(rows.GetText(0), rows.GetText(1));
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace lantern {

using SqlValue = std::variant<int64_t, double, std::string_view>;

SqlValue BindText(std::string_view text); // refuses what not every database keeps: broken letters and zero bytes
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

// A statement that is put together, with the values for its places.
//
//     SqlStatement("SELECT name FROM document WHERE collection = ?", collection).AddList(" AND id IN ", ids)
struct SqlStatement
{
    template <class... Values>
    explicit SqlStatement(std::string_view text, const Values&... values)
    {
        Add(text, values...);
    }

    template <class... Values>
    SqlStatement& Add(std::string_view text, const Values&... more)
    {
        sql += text;
        (values.push_back(BindAny(more)), ...);
        return *this;
    }

    // Writes "(?, ?, ?, ?)". The last value is repeated up to a power of two, so that few statements are prepared.
    template <class List>
    SqlStatement& AddList(std::string_view text, const List& list)
    {
        sql += text;
        for (size_t place = 0; place < std::bit_ceil(list.size()); ++place)
            Add(place == 0 ? "(?" : ", ?", list[std::min(place, list.size() - 1)]);
        sql += ")";
        return *this;
    }

    std::string sql;
    std::vector<SqlValue> values; // texts stand elsewhere
};

constexpr size_t MostListed = 512; // in one statement

// Longer lists in parts.
template <class Part>
std::vector<std::span<const Part>> Split(const std::vector<Part>& list, size_t most = MostListed)
{
    std::vector<std::span<const Part>> parts;
    for (size_t begin = 0; begin < list.size(); begin += most)
        parts.push_back(std::span(list).subspan(begin, std::min(most, list.size() - begin)));
    return parts;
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
        return SqlRows(Ask(sql, {BindAny(values)...}));
    }
    SqlRows Select(const SqlStatement& statement) { return SqlRows(Ask(statement.sql, statement.values)); }

    template <class... Values>
    void Run(std::string_view sql, const Values&... values)
    {
        Execute(sql, {BindAny(values)...});
    }
    void Run(const SqlStatement& statement) { Execute(statement.sql, statement.values); }
    virtual void RunScript(const std::string& sql) = 0; // several statements

    // One transaction. `work` may run again after a conflict; an exception of `work` rolls it back and is rethrown.
    virtual void Read(const std::function<void()>& work) = 0;
    virtual void Write(const std::function<void()>& work, Durability durability) = 0;
    virtual void AllowAsyncCommit() {} // inside a transaction, which may then be lost in a crash of the database
    virtual bool HasSingleWriter() const { return false; } // else writers only conflict over the same rows
    // Like Write, at isolation level READ COMMITTED: for changes that unique keys alone keep consistent.
    virtual void WriteReadCommitted(const std::function<void()>& work, Durability durability) = 0;

    // The version of the schema; 0 before there are tables.
    virtual int64_t GetTableVersion() = 0;
    virtual void SetTableVersion(int64_t version) = 0;
    // Throws WorldUnreadable when a database without a version isn't new: it was emptied, or holds something else.
    virtual void CheckIsNew() {}
    // The type of an auto-increment primary key.
    virtual std::string GetAutoIncrementType() const = 0;
    virtual void ResetIdSequence(const std::string& /*table*/) {} // after the highest key that it was given
    // Lets each connection reserve a block of ids, so that parallel inserts don't block each other. Ids are then no
    // longer in the order of insertion.
    virtual void PreallocateIds(const std::string& /*table*/) {}

    // Notifies the other users of the database, after the running transaction.
    virtual void Notify(const std::string&) {}
    // The notifications since the last call. None: anything may have changed.
    virtual std::optional<std::vector<std::string>> TakeNotifications() = 0;

    // Whether this connection maintains the world. Only one does, until it closes.
    virtual bool TryLockMaintenance() = 0;
    // Makes the daily backup, if today has none yet. Errors go to the log.
    virtual void CopyDaily(std::stop_token) {}

protected:
    virtual std::unique_ptr<SqlCursor> Ask(std::string_view sql, const std::vector<SqlValue>& values) = 0;
    virtual void Execute(std::string_view sql, const std::vector<SqlValue>& values) = 0; // without an answer
};

// Opens an SQLite file, which is made when it is missing, or a PostgreSQL database: `place` is its address, or a file
// that holds the address.
std::unique_ptr<Sql> OpenSql(const std::filesystem::path& place);
bool StandsInPostgres(const std::filesystem::path& place);

} // namespace lantern
