#include "ui/pieces/UIGoodsItem.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {

using enum GoodsType;

struct Look
{
    std::string frame;
    std::string icon;
};

Look FindLook(GoodsType type, int id)
{
    switch (type) {
    case CHAR:
        if (const OwnedCharacter* hero = Player().Characters().GetCharacter(id))
            return {hero->GetRarityIconName(), hero->GetRow().GetIconName()};
        break;
    case PET:
        if (const OwnedPet* pet = Player().Pets().GetPet(id))
            return {pet->GetRow().GetRarityText(), pet->GetRow().GetIconName()};
        break;
    case FIGURE:
        if (const OwnedFigure* figure = Player().Figures().GetFigure(id))
            return {figure->GetRow().GetRarityFrameName(), figure->GetRow().GetIconName()};
        break;
    case RELIC:
        if (const RelicRecord* relic = Player().Relics().FindRelic(id))
            return {relic->GetRarityFrame(), relic->GetIconName()};
        break;
    case COSTUME:
        if (const CostumeData* costume = Player().Costumes().FindCostumeById(id))
            return {Player().Characters().GetCharacter(costume->GetCharId())->GetRarityIconName(),
                    costume->GetRow().GetIconName()};
        break;
    default:
        break;
    }
    const bool bMyth = type == CHAR_MYTH || type == PET_MYTH;
    return {bMyth ? "Rarity4" : "Rarity2", std::string(GameUtil::GetGoodsIconName(type))};
}

std::string FindText(const RewardEntry& entry)
{
    switch (entry.GetGoodsType()) {
    case GOLD:
    case EXP:
    case GOLD_STAGE:
    case BREAKTHROUGH:
        return "x" + GameUtil::FormatBigNumber(static_cast<double>(entry.GetMaxCount()));
    case PASS:
        return GetText(entry.GetGoodsId());
    case MONTH_HOTTIME:
        if (entry.GetGoodsId() == 1)
            break;
        [[fallthrough]];
    case MONTH_CRYSTAL:
    case MONTH_DUNGEON:
        return GetText(TextId::Monthly);
    default:
        break;
    }
    return "x" + GameUtil::FormatThousands(entry.GetMaxCount());
}

} // namespace

void UIGoodsItem::Reset(const RewardEntry& entry)
{
    const Look look = FindLook(entry.GetGoodsType(), entry.GetGoodsId());
    Find<Image>("Bg").SetSprite(GetSprite(look.frame));
    Find<Image>("Icon").SetSprite(GetSprite(look.icon));
    SetText("Text", FindText(entry));
    SetShown("Event", false);
    SetShown("Costume", entry.GetGoodsType() == COSTUME);
}

} // namespace lantern
