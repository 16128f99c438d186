// A connection to the SQL database of a world: SQLite or PostgreSQL, which run the same statements here. Values are
// always bound as parameters. Used by one thread.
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

SqlValue BindText(std::string_view text); // refuses invalid UTF-8 and zero bytes, which not every database stores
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

// A statement that is built in parts, with the values of its parameters.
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

    SqlStatement& Add(const SqlStatement& part)
    {
        sql += part.sql;
        values.insert(values.end(), part.values.begin(), part.values.end());
        return *this;
    }

    // Writes "(?, ?, ?, ?)". The last value is repeated up to a power of two, so that few statements are prepared.
    template <class List>
    SqlStatement& AddList(std::string_view text, const List& list)
    {
        sql += text;
        for (size_t i = 0; i < std::bit_ceil(list.size()); ++i)
            Add(i == 0 ? "(?" : ", ?", list[std::min(i, list.size() - 1)]);
        sql += ")";
        return *this;
    }

    std::string sql;
    std::vector<SqlValue> values; // texts aren't copied
};

constexpr size_t MaxListLength = 512; // in one statement

// Splits longer lists into chunks.
template <class T>
std::vector<std::span<const T>> Split(const std::vector<T>& list, size_t maxLength = MaxListLength)
{
    std::vector<std::span<const T>> chunks;
    for (size_t begin = 0; begin < list.size(); begin += maxLength)
        chunks.push_back(std::span(list).subspan(begin, std::min(maxLength, list.size() - begin)));
    return chunks;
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

// The rows of one statement, which can't run again while this object exists.
class SqlRows
{
public:
    explicit SqlRows(std::unique_ptr<SqlCursor> cursor) : m_cursor(std::move(cursor)) {}

    bool Next() { return m_cursor->Next(); }
    int64_t GetInteger(int column) const { return m_cursor->GetInteger(column); }
    double GetNumber(int column) const { return m_cursor->GetNumber(column); }
    std::string_view GetText(int column) const { return m_cursor->GetText(column); } // empty for NULL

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
        return SqlRows(Query(sql, {BindAny(values)...}));
    }
    SqlRows Select(const SqlStatement& statement) { return SqlRows(Query(statement.sql, statement.values)); }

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
    // Throws WorldUnreadable when a database without a version isn't new: it was emptied, or contains other data.
    virtual void CheckIsNew() {}
    // The type of an auto-increment primary key.
    virtual std::string GetAutoIncrementType() const = 0;
    virtual void ResetIdSequence(const std::string& /*table*/) {} // after rows were inserted with their ids
    // Lets each connection reserve a block of ids, so that parallel inserts don't block each other. Ids are then no
    // longer in the order of insertion.
    virtual void PreallocateIds(const std::string& /*table*/) {}

    // Notifies the other processes, after the running transaction.
    virtual void Notify(const std::string&) {}
    // Notifications since the last call. None: anything may have changed.
    virtual std::optional<std::vector<std::string>> TakeNotifications() = 0;

    // Whether this connection has the maintenance lock. Only one has it, until it closes.
    virtual bool TryLockMaintenance() = 0;
    // Makes the daily backup, if today has none yet. Errors go to the log.
    virtual void MakeDailyBackup(std::stop_token) {}

protected:
    virtual std::unique_ptr<SqlCursor> Query(std::string_view sql, const std::vector<SqlValue>& values) = 0;
    virtual void Execute(std::string_view sql, const std::vector<SqlValue>& values) = 0; // without rows
};

// Opens an SQLite file, which is created if it is missing, or a PostgreSQL database: `path` is its address, or a file
// that contains the address.
std::unique_ptr<Sql> OpenSql(const std::filesystem::path& path);
bool IsInPostgres(const std::filesystem::path& path);

} // namespace lantern
