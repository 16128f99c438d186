// The pictures that screens set while the game runs: icons, frames, emoticons.
#pragma once

#include "core/ScreenTypes.h"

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

} // namespace lantern
