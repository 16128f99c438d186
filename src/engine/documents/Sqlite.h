// A database file, used by one thread. Values are only ever bound, never pasted into a statement.
//
//     for (SqliteRows rows = sqlite.Select("SELECT name, value FROM field WHERE document = ?", id); rows.Next();)
//         Use(rows.GetText(0), rows.GetText(1));
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <chrono>
#include <concepts>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace lantern {

// The rows of one statement. It can be used again once they are gone.
class SqliteRows
{
public:
    template <class... Values>
    SqliteRows(sqlite3_stmt* statement, const Values&... values) : m_statement(statement)
    {
        int place = 0;
        (Bind(++place, values), ...);
    }
    SqliteRows(const SqliteRows&) = delete;
    ~SqliteRows();

    bool Next();
    int64_t GetInteger(int column) const;
    std::string_view GetText(int column) const; // until the next row

private:
    template <class T>
    void Bind(int place, const T& value)
    {
        if constexpr (std::same_as<T, Value>)
            BindValue(place, value);
        else if constexpr (std::integral<T>)
            BindInteger(place, value);
        else
            BindText(place, value);
    }
    void BindValue(int place, const Value& value); // a number or a text
    void BindInteger(int place, int64_t value);
    void BindText(int place, std::string_view value);

    sqlite3_stmt* m_statement;
};

class Sqlite
{
public:
    explicit Sqlite(const std::filesystem::path& file); // makes it when it isn't there
    Sqlite(const Sqlite&) = delete;

    template <class... Values>
    SqliteRows Select(std::string_view sql, const Values&... values)
    {
        return SqliteRows(Prepare(sql), values...);
    }
    template <class... Values>
    void Run(std::string_view sql, const Values&... values)
    {
        for (SqliteRows rows = Select(sql, values...); rows.Next();)
            ;
    }
    void RunScript(const std::string& sql); // several statements

    // All of it or nothing. What `work` throws undoes it and comes out here.
    void Read(const std::function<void()>& work);
    void Write(const std::function<void()>& work, Durability durability);

private:
    struct Close
    {
        void operator()(sqlite3* database) const;
        void operator()(sqlite3_stmt* statement) const;
    };
    sqlite3_stmt* Prepare(std::string_view sql);
    void Transact(const char* begin, const std::function<void()>& work);

    std::chrono::steady_clock::time_point m_waitingSince; // for its turn to write
    std::unique_ptr<sqlite3, Close> m_database;
    std::unordered_map<std::string, std::unique_ptr<sqlite3_stmt, Close>> m_statements; // prepared once
    Durability m_durability = Durability::ProcessEnd;
};

} // namespace lantern
