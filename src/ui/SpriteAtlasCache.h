// The pictures that screens set while the game runs: icons, frames, emoticons.
#pragma once

#include "core/ScreenTypes.h"

#include <string>
#include <string_view>

namespace lantern {

struct Sprite;

class SpriteAtlasCache
{
public:
    static SpriteAtlasCache& Instance();

    // None, and a note, when the atlas has no such picture. The sprite keeps its address.
    const Sprite* GetSprite(AtlasKind atlas, std::string_view name);
};

// Most pictures stand in the lobby's atlas.
inline const Sprite* GetSprite(std::string_view name)
{
    return SpriteAtlasCache::Instance().GetSprite(AtlasKind::Lobby, name);
}

// Of the card of a hero, pet, figure, relic or reward.
inline const Sprite* GetRarityFrame(int rarity)
{
    return GetSprite("Rarity" + std::to_string(rarity));
}

} // namespace lantern
