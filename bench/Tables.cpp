// Loading time of the game's tables.
#include "Limits.h"
#include "tables/TableManager.h"

namespace lantern {

static void TablesLoad(benchmark::State& state)
{
    for (auto _ : state) {
        TableManager tables;
        tables.Load(LanguageType::ENG);
    }
}
LIMIT(TablesLoad, 150, "ms");

} // namespace lantern
