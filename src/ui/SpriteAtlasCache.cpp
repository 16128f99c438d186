#include "ui/SpriteAtlasCache.h"

#include "core/LogUtil.h"
#include "engine/draw/SpriteAtlas.h"

namespace lantern {

SpriteAtlasCache& SpriteAtlasCache::Instance()
{
    static SpriteAtlasCache cache;
    return cache;
}

const Sprite* SpriteAtlasCache::GetSprite(AtlasKind atlas, std::string_view name)
{
    const Sprite* sprite = SpriteAtlas::Get(EnumName(atlas)).Find(name);
    if (!sprite)
        LogUtil::Log("Sprite Error(Type: {}, Name: {})", EnumName(atlas), name);
    return sprite;
}

} // namespace lantern
