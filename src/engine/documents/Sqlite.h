// A database file of one thread. Values are only ever bound, never pasted into a statement.
//
//     for (SqliteRows rows = sqlite.Select("SELECT name, value FROM field WHERE document = ?", id); rows.Next();)
//         Use(rows.GetText(0), rows.GetText(1));
#pragma once

#include "engine/documents/DocumentTransaction.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace lantern {

class SqliteRows
{
public:
    template <class... Values>
    SqliteRows(sqlite3* database, sqlite3_stmt* statement, const Values&... values)
        : m_database(database), m_statement(statement)
    {
        int place = 0;
        (Bind(++place, values), ...);
    }
    SqliteRows(const SqliteRows&) = delete;
    ~SqliteRows(); // the statement can be used again

    bool Next();
    int64_t GetInteger(int column) const;
    std::string_view GetText(int column) const; // until the next row

private:
    void Bind(int place, int64_t value);
    void Bind(int place, std::string_view value);
    void Bind(int place, const Value& value); // a number or a text

    sqlite3* m_database;
    sqlite3_stmt* m_statement;
};

class Sqlite
{
public:
    explicit Sqlite(const std::filesystem::path& file);
    Sqlite(const Sqlite&) = delete;
    ~Sqlite();

    template <class... Values>
    SqliteRows Select(std::string_view sql, const Values&... values)
    {
        return SqliteRows(m_database, Prepare(sql), values...);
    }
    // Runs one statement to its end.
    template <class... Values>
    void Run(std::string_view sql, const Values&... values)
    {
        SqliteRows rows = Select(sql, values...);
        while (rows.Next())
            ;
    }
    void RunScript(const char* sql);

    int64_t GetLastId() const;

private:
    sqlite3_stmt* Prepare(std::string_view sql);

    sqlite3* m_database = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> m_statements;
};

} // namespace lantern
