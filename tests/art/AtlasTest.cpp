// The pages as the packer left them.
#include "engine/device/Paths.h"

#include <array>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <nlohmann/json.hpp>

namespace lantern {

namespace {

using Rectangle = std::array<int, 4>; // left, top, width, height

// Pictures need a free pixel between them, or texture filtering would mix in their neighbours.
bool Touch(const Rectangle& a, const Rectangle& b)
{
    return a[0] <= b[0] + b[2] && b[0] <= a[0] + a[2] && a[1] <= b[1] + b[3] && b[1] <= a[1] + a[3];
}

void CheckAtlas(const std::filesystem::path& file)
{
    const nlohmann::json atlas = nlohmann::json::parse(std::ifstream(file));
    std::vector<std::map<Rectangle, std::string>> pages(atlas.at("pages").size()); // equal pictures share a place
    for (const auto& [name, sprite] : atlas.at("sprites").items())
        if (const Rectangle pixels = sprite.at("pixels"); pixels[2] > 0)
            pages.at(sprite.at("page")).emplace(pixels, name);
    for (size_t i = 0; i < pages.size(); ++i) {
        const auto& page = atlas["pages"][i];
        EXPECT_TRUE(exists(file.parent_path() / page.at("file").get<std::string>())) << file << ' ' << page.at("file");
        for (auto a = pages[i].begin(); a != pages[i].end(); ++a) {
            const auto [left, top, width, height] = a->first;
            EXPECT_TRUE(left > 0 && top > 0 && left + width < page.at("size").at(0) &&
                        top + height < page.at("size").at(1))
                << file << ' ' << a->second;
            for (auto b = std::next(a); b != pages[i].end() && b->first[0] <= left + width; ++b)
                EXPECT_FALSE(Touch(a->first, b->first)) << file << ' ' << a->second << ' ' << b->second;
        }
    }
}

} // namespace

TEST(Atlas, StoryPortraitsAreNotCropped)
{
    const nlohmann::json atlas = nlohmann::json::parse(std::ifstream(Paths::Get().assets / "atlas/full/Lobby.json"));
    for (const auto& [name, sprite] : atlas.at("sprites").items()) {
        if (!name.starts_with("Story") && !name.starts_with("Glim"))
            continue;
        const Rectangle drawn = sprite.at("drawn"); // down to the box with the words
        EXPECT_TRUE(drawn[0] > 0 && drawn[1] > 0 && drawn[0] + drawn[2] < sprite.at("size").at(0)) << name;
    }
}

TEST(Atlas, PicturesStandApartOnTheirPages)
{
    for (const char* scale : {"full", "half"})
        for (const auto& entry : std::filesystem::directory_iterator(Paths::Get().assets / "atlas" / scale))
            if (entry.path().extension() == ".json")
                CheckAtlas(entry.path());
}

} // namespace lantern
