// Finds the sprites that screens set at runtime: icons, frames, emoticons.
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

    // Logs and returns null if the atlas has no such sprite. The pointer stays valid.
    const Sprite* GetSprite(AtlasKind atlas, std::string_view name);
};

// From the lobby's atlas, which has most sprites.
inline const Sprite* GetSprite(std::string_view name)
{
    return SpriteAtlasCache::Instance().GetSprite(AtlasKind::Lobby, name);
}

// The frame for the card of a hero, pet, figure, relic or reward.
inline const Sprite* GetRarityFrame(int rarity)
{
    return GetSprite("Rarity" + std::to_string(rarity));
}

} // namespace lantern
