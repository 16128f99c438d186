#include "ui/shared/RarityLabel.h"

#include "core/constants/Colours.h"
#include "core/TextId.h"
#include "tables/GameText.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/View.h"

#include <fmt/format.h>

namespace lantern {

void ShowRarity(SceneObject& icon, int rarity)
{
    icon.GetOrAddComponent<Image>().SetSprite(GetSprite(fmt::format("RarityMark{}", rarity)));
    auto& name = FindWidget<Text>(icon, "Text");
    name.SetText(GetText(ToInt(TextId::RarityCommon) + rarity));
    name.SetColour(GameConstants::RarityColors.at(static_cast<size_t>(rarity)));
}

} // namespace lantern
