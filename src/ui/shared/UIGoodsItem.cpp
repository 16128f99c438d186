/*
 * Turns a reward into what its square shows. FindGoodsLook takes rarity, icon and shape from the
 * player's collections, FindText makes the amount or a name, and Reset writes both into the child
 * objects. Reset sets every part anew, so a square can be reused for another reward. It also hides
 * the event mark, so ShowEventMark has to be called after it.
 */
#include "ui/shared/UIGoodsItem.h"

#include "core/constants/Party.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {

using enum GoodsType;

constexpr Vec2 PortraitSize = {194, 194};
constexpr Vec2 IconSize = {141, 141};
constexpr float IconY = 8; // above the middle, so that the amount has room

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
        // Id 1 leaves the switch and shows its count like ordinary goods; the other ids share the
        // text of the monthly goods.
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

GoodsLook FindGoodsLook(GoodsType type, int id)
{
    // An id that its collection doesn't know leaves the switch and gets the general icon of its
    // type below, so callers receive a look in that case too.
    switch (type) {
    case CHAR:
        if (const OwnedCharacter* hero = Player().Characters().GetCharacter(id))
            return {hero->GetRarity(), hero->GetRow().GetIconName(), true};
        break;
    case PET:
        if (const OwnedPet* pet = Player().Pets().GetPet(id))
            return {pet->GetRarity(), pet->GetRow().GetIconName(), true};
        break;
    case FIGURE:
        if (const OwnedFigure* figure = Player().Figures().GetFigure(id))
            return {figure->GetRarity(), figure->GetRow().GetIconName(), false};
        break;
    case RELIC:
        if (const RelicRecord* relic = Player().Relics().FindRelic(id))
            return {relic->GetRow().GetRarity(), relic->GetIconName(), false};
        break;
    case COSTUME:
        if (const CostumeData* costume = Player().Costumes().FindCostumeById(id))
            return {Player().Characters().GetCharacter(costume->GetCharId())->GetRarity(),
                    costume->GetRow().GetIconName(), true};
        break;
    default:
        break;
    }
    // For types without a case above and for ids that weren't found: rarity 2, or the top rarity
    // for the two MYTH types.
    const bool bMyth = type == CHAR_MYTH || type == PET_MYTH;
    return {bMyth ? GameConstants::TopRarity : 2, std::string(GameUtil::GetGoodsIconName(type)), false};
}

void UIGoodsItem::Reset(const RewardEntry& entry)
{
    const GoodsLook look = FindGoodsLook(entry.GetGoodsType(), entry.GetGoodsId());
    Find<Image>("Bg").SetSprite(GetRarityFrame(look.rarity));
    auto& icon = Find<Image>("Icon");
    icon.SetSprite(GetSprite(look.icon));
    // Size and height are set for both shapes, since a reused square may still have those of the
    // other: a portrait is 194 wide and in the middle, an icon 141 wide and 8 higher.
    icon.GetObject().SetSizeDelta(look.bPortrait ? PortraitSize : IconSize);
    icon.GetObject().SetY(look.bPortrait ? 0 : IconY);
    SetText("Text", FindText(entry));
    SetShown("Event", false);
    SetShown("Costume", entry.GetGoodsType() == COSTUME);
}

} // namespace lantern
