#include "engine/documents/WorldTransfer.h"

#include "engine/device/PrivilegeDrop.h"
#include "engine/documents/WorldSchema.h"

#include <fmt/ranges.h>

namespace lantern {

namespace {

enum class ColumnKind
{
    Integer,
    Number,
    Text
};

struct Column
{
    const char* name;
    ColumnKind kind = ColumnKind::Text;
};

struct Table
{
    const char* name;
    const char* condition;
    std::vector<Column> columns;
};

const std::vector<Table>& GetTables()
{
    using enum ColumnKind;
    static const std::vector<Table> tables = {
        {"document", "1 = 1", {{"id", Integer}, {"collection"}, {"name"}, {"version", Integer}}},
        {"field", "1 = 1", {{"document", Integer}, {"name"}, {"value"}}},
        {"lookup", "number IS NOT NULL", {{"document", Integer}, {"path"}, {"collection"}, {"number", Number}}},
        {"lookup", "word IS NOT NULL", {{"document", Integer}, {"path"}, {"collection"}, {"word"}}},
        {"access", "1 = 1", {{"kind", Integer}, {"subject"}, {"player"}}},
        {"session",
         "1 = 1",
         {{"id", Integer}, {"token"}, {"player"}, {"game"}, {"number", Integer}, {"seen", Integer}}},
        {"identity", "1 = 1", {{"token"}, {"subject"}, {"expires", Integer}}},
    };
    return tables;
}

std::string ListColumns(const Table& table)
{
    std::vector<std::string> names;
    for (const Column& column : table.columns)
        names.emplace_back(column.name);
    return fmt::format("{}", fmt::join(names, ", "));
}

// Calls back with the values of each row.
void ReadRows(Sql& sql, const Table& table, const std::function<void(const std::vector<SqlValue>&)>& use)
{
    const SqlStatement read(fmt::format("SELECT {} FROM {} WHERE {}", ListColumns(table), table.name, table.condition));
    std::vector<SqlValue> values;
    for (SqlRows rows = sql.Select(read); rows.Next(); use(values)) {
        values.clear();
        for (int index = 0; const Column& column : table.columns) {
            if (column.kind == ColumnKind::Integer)
                values.emplace_back(rows.GetInteger(index));
            else if (column.kind == ColumnKind::Number)
                values.emplace_back(rows.GetNumber(index));
            else
                values.emplace_back(rows.GetText(index));
            ++index;
        }
    }
}

void CopyRows(Sql& from, Sql& to, const Table& table)
{
    SqlStatement write(fmt::format("INSERT INTO {}({}) VALUES (", table.name, ListColumns(table)));
    for (size_t i = 0; i < table.columns.size(); ++i)
        write.sql += i == 0 ? "?" : ", ?";
    write.sql += ")";
    ReadRows(from, table, [&](const std::vector<SqlValue>& values) {
        write.values = values;
        to.Run(write);
    });
}

// Row count and a checksum that doesn't depend on the order of the rows.
std::pair<size_t, size_t> MakeChecksum(Sql& sql, const Table& table)
{
    size_t count = 0, sum = 0;
    ReadRows(sql, table, [&](const std::vector<SqlValue>& values) {
        size_t row = 0;
        for (const SqlValue& value : values)
            row = row * 31 + std::hash<SqlValue>()(value);
        sum += std::hash<size_t>()(row) * (row | 1);
        ++count;
    });
    return {count, sum};
}

} // namespace

void TransferWorld(const std::filesystem::path& from, const std::filesystem::path& to,
                   const std::function<void()>& copyRest)
{
    const std::unique_ptr<Sql> source = OpenSql(from);
    if (source->GetTableVersion() == 0)
        throw StoreError("there is no world to copy");
    if (!source->TryLockMaintenance())
        throw StoreError("this world is in use; stop its server or close the game first");
    MigrateSchema(*source, [] {}); // may come from an earlier version of the game
    const PrivilegeDrop drop(to.parent_path());
    const std::unique_ptr<Sql> target = OpenSql(to);
    bool isNew = false;
    source->Read([&] {
        MigrateSchema(*target, [&] {
            isNew = true;
            for (const Table& table : GetTables())
                CopyRows(*source, *target, table);
            target->ResetIdSequence("document");
            target->ResetIdSequence("session");
            copyRest();
        });
        if (!isNew)
            throw StoreError("the target already contains a world");
        target->Read([&] {
            for (const Table& table : GetTables())
                if (MakeChecksum(*source, table) != MakeChecksum(*target, table))
                    throw StoreError(fmt::format("verifying the copy failed: table \"{}\" differs", table.name));
        });
    });
}

} // namespace lantern
