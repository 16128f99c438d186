// Two clients of one world without access rules.
#pragma once

#include "TestStore.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <memory>

namespace lantern {

inline WorldDefinition MakeOpenWorld()
{
    return {.indexes = {{"Name*", "Name"},
                        {"Arena*", "Rating"},
                        {"Guild*", "Week_*.Rating"},
                        {"Guild*", "Data.Free"},
                        {"Guild*", "Data.Time"}},
            .appendOnlyRules = {{{"Chat", "*"}, 20}},
            .rules = std::make_shared<OpenRules>(),
            .seed = 1};
}

class DocumentStoreFixture : public testing::Test
{
protected:
    Document Get(const DocumentReference& document) { return Finish(store.Get(document)).data; }

    TestFolder folder;
    const std::filesystem::path file = folder.path / "world.db";
    TestStore store{file, MakeOpenWorld()};
    TestStore otherGame{file, MakeOpenWorld()};
};

} // namespace lantern
