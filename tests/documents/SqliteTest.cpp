#include "engine/documents/Sqlite.h"

#include "../core/TempFolder.h"

#include <gtest/gtest.h>
#include <thread>

namespace lantern {
namespace {

TEST(Sqlite, LogStaysSmallDuringConcurrentWrites)
{
    const TempFolder folder;
    const std::filesystem::path file = folder.path / "data.db";
    Sqlite sql(file); // the log exists as long as a connection
    sql.RunScript("CREATE TABLE data(id INTEGER PRIMARY KEY, value)");
    std::vector<std::jthread> writers;
    for (int id = 0; id < 4; ++id)
        writers.emplace_back([&file, id] {
            Sqlite own(file);
            const auto write = [&] { own.Run("INSERT OR REPLACE INTO data VALUES (?, randomblob(200000))", id); };
            for (int i = 0; i < 100; ++i)
                own.Write(write, Durability::ProcessEnd);
        });
    writers.clear();
    EXPECT_LT(std::filesystem::file_size(file.string() + "-wal"), 40'000'000);
}

} // namespace
} // namespace lantern
