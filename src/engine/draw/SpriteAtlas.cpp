/*
 * Keeps one atlas of sprites for each kind, created on the first request from a JSON index of
 * pages and the sprites on them. All atlases share the choice between half and full resolution,
 * and SetScale reads every index again when it changes. That replaces the pages but updates the
 * sprites in their entries, so callers can hold on to a sprite while its texture changes.
 */
#include "engine/draw/SpriteAtlas.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <utility>

namespace lantern {

namespace {

constexpr float MaxHalfScale = 0.55f; // pixels per canvas unit, up to which half the resolution is as sharp
constexpr double KeepPageSeconds = 600;
constexpr double KeepSinglePageSeconds = 20; // of a page with a single large sprite

using Atlases = std::map<std::string, std::unique_ptr<SpriteAtlas>, std::less<>>;

Atlases& GetAtlases()
{
    static Atlases atlases;
    return atlases;
}

// Also decides what an atlas created later reads first.
bool g_half = true;

Box ReadBox(const nlohmann::json& numbers)
{
    return {{numbers.at(0), numbers.at(1)}, {numbers.at(2), numbers.at(3)}};
}

// The origin is the upper left corner in the file, and the lower left one in a sprite.
Sprite ReadSprite(const nlohmann::json& entry, Vec2 page)
{
    Sprite sprite;
    const auto& size = entry.at("size");
    sprite.size = {size.at(0), size.at(1)};
    sprite.trimmed = ReadBox(entry.at("drawn"));
    // A part 30 high that begins 20 below the top of a sprite 100 high begins 50 above its bottom.
    sprite.trimmed.corner.y = sprite.size.y - sprite.trimmed.corner.y - sprite.trimmed.size.y;
    if (const auto slice = entry.find("slice"); slice != entry.end())
        sprite.insets = {slice->at(0), slice->at(1), slice->at(2), slice->at(3)};
    const Box pixels = ReadBox(entry.at("pixels"));
    // Turns pixels into shares of the page: 512 on a page 2048 wide is 0.25.
    const Vec2 unit{1 / page.x, 1 / page.y};
    sprite.uv = {pixels.corner * unit, pixels.size * unit};
    return sprite;
}

} // namespace

SpriteAtlas& SpriteAtlas::Get(std::string_view kind)
{
    const auto found = GetAtlases().find(kind);
    if (found != GetAtlases().end())
        return *found->second;
    std::unique_ptr<SpriteAtlas> atlas(new SpriteAtlas(kind));
    // An atlas whose index can't be read is kept too, without sprites, so the file isn't tried
    // again at each call.
    return *GetAtlases().emplace(kind, std::move(atlas)).first->second;
}

SpriteAtlas::SpriteAtlas(std::string_view kind) : m_kind(kind)
{
    ReadIndex();
}

const Sprite* SpriteAtlas::Find(std::string_view name) const
{
    const auto found = m_sprites.find(name);
    return found == m_sprites.end() ? nullptr : &found->second;
}

void SpriteAtlas::SetScale(float scale)
{
    const bool half = scale <= MaxHalfScale;
    // Reads again only when the limit is crossed: from 0.5 to 0.6, but not from 0.6 to 0.9.
    if (std::exchange(g_half, half) != half)
        for (const auto& [kind, atlas] : GetAtlases())
            atlas->ReadIndex();
}

void SpriteAtlas::ReadIndex()
{
    const auto folder = Paths::Get().assets / "atlas" / (g_half ? "half" : "full");
    const auto file = folder / (m_kind + ".json");
    // Filled apart from the members, so that a failure halfway leaves the old pages and sprites in
    // use.
    std::vector<std::unique_ptr<Texture>> pages;
    std::vector<Sprite> sprites;
    try {
        const nlohmann::json index = nlohmann::json::parse(std::ifstream(file));
        std::vector<int> counts(index.at("pages").size());
        // Throws for a page that isn't in the list, so the loops below can index pages without a
        // check.
        for (const auto& [name, entry] : index.at("sprites").items())
            ++counts.at(entry.at("page"));
        for (const auto& page : index.at("pages")) {
            const double keep = counts[pages.size()] > 1 ? KeepPageSeconds : KeepSinglePageSeconds;
            pages.push_back(std::make_unique<Texture>(folder / page.at("file").get<std::string>(), keep));
        }
        for (const auto& [name, entry] : index.at("sprites").items()) {
            const size_t page = entry.at("page");
            const auto& size = index["pages"][page].at("size");
            sprites.push_back(ReadSprite(entry, {size.at(0), size.at(1)}));
            sprites.back().name = name;
            sprites.back().texture = pages[page].get();
            // Painter uses this point for plain boxes within a batch. The middle is farthest from
            // the neighbours on the page.
            if (name == "white")
                pages[page]->SetWhiteTexel(sprites.back().uv.Middle());
        }
    } catch (const std::exception& error) {
        LogProblem(fmt::format("The sprite atlas {} can't be read: {}", file.string(), error.what()));
        return;
    }
    // Sprites missing from the new index stay as entries without a texture, rather than pointing
    // to a page about to be destroyed.
    for (auto& [name, sprite] : m_sprites)
        sprite.texture = nullptr; // unless the new index has it
    for (Sprite& sprite : sprites)
        m_sprites[sprite.name] = sprite;
    // Comes last, since it destroys the old pages, which no sprite here refers to any more.
    m_pages = std::move(pages);
}

} // namespace lantern
