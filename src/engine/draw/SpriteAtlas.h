// Texture atlas: the sprites of one kind, packed onto shared pages. The index is read immediately, a page only when one
// of its sprites is first drawn. Small windows use pages of half the resolution.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/draw/Texture.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class SpriteAtlas
{
public:
    // The atlas of a kind, such as "Lobby", for the whole run.
    static SpriteAtlas& Get(std::string_view kind);

    // Null if there is no such sprite. Sprites keep their address.
    const Sprite* Find(std::string_view name) const;
    const std::map<std::string, Sprite, std::less<>>& GetSprites() const { return m_sprites; }

    // Selects the resolution. `scale`: pixels per canvas unit.
    static void SetScale(float scale);

private:
    explicit SpriteAtlas(std::string_view kind);
    void ReadIndex();

    std::string m_kind;
    std::map<std::string, Sprite, std::less<>> m_sprites;
    std::vector<std::unique_ptr<Texture>> m_pages;
};

} // namespace lantern
