// Pictures of one kind, packed onto common pages. Their places are known at once; a page is read when something on it
// is drawn. Small windows use smaller pages.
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

    // None when there is no such picture. The sprite keeps its address.
    const Sprite* Find(std::string_view name) const;
    const std::map<std::string, Sprite, std::less<>>& GetSprites() const { return m_sprites; }

    // Takes the pages that fit a window with that many pixels for a canvas unit.
    static void SetScale(float scale);

private:
    explicit SpriteAtlas(std::string_view kind);
    void Read();

    std::string m_kind;
    std::map<std::string, Sprite, std::less<>> m_sprites;
    std::vector<std::unique_ptr<Texture>> m_pages;
};

} // namespace lantern
