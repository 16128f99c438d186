#include "features/growth/screens/UIPopupGrow.h"

#include "core/constants/UnlockStages.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/growth/screens/GrowDicePage.h"
#include "features/growth/screens/GrowFigurePage.h"
#include "features/growth/screens/GrowGoods.h"
#include "features/growth/screens/GrowRelicPage.h"
#include "features/growth/screens/GrowStatPage.h"
#include "features/growth/screens/GrowTrainingPage.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGrow);

namespace {

using enum GrowTabType;

constexpr EnumArray<GrowTabType, PageRow> Pages{{
    PageRow{.make = MakePage<GrowStatPage, ENCHANT>},
    PageRow{.make = MakePage<GrowStatPage, LEVEL>},
    PageRow{.make = MakePage<GrowStatPage, WORLDBOSS>},
    PageRow{.make = MakePage<GrowTrainingPage>,
            .stage = GameConstants::TrainingUnlockStage,
            .hasNotification = [] { return Player().Training().CanTrain(); }},
    PageRow{.make = MakePage<GrowRelicPage>,
            .stage = GameConstants::RelicUnlockStage,
            .hasNotification = [] { return Player().Relics().CanLevelUpAny(); }},
    PageRow{.make = MakePage<GrowStatPage, TOTEM>, .stage = GameConstants::TotemUnlockStage},
    PageRow{.make = MakePage<GrowFigurePage>,
            .stage = GameConstants::FigureUnlockStage,
            .hasNotification = [] { return Player().Figures().HasEnoughCardsNoti(); }},
    PageRow{.make = MakePage<GrowStatPage, EMBLEM>, .stage = GameConstants::GuildUnlockStage},
    PageRow{.make = MakePage<GrowStatPage, SEAL>, .stage = GameConstants::GuildUnlockStage},
    PageRow{.make = MakePage<GrowDicePage>,
            .stage = GameConstants::BossRaidUnlockStage,
            .hasNotification = [] { return Player().BossRaidDice().CanRoll(); }},
}};

// Currency above each page; none for relics, which are paid with their own copies.
constexpr EnumArray<GrowTabType, std::optional<GoodsType>> PageGoods{
    {GoodsType::GOLD, GoodsType::NONE, GoodsType::WORLDBOSS_STONE, GoodsType::TRAINING, std::nullopt, GoodsType::TOTEM,
     GoodsType::EXP_FIGURE, GoodsType::GUILD_EMBLEM, GoodsType::GUILD_SEAL, GoodsType::BOSS_RAID_COIN}};

} // namespace

void UIPopupGrow::OnCreate()
{
    CreatePages({.page = "Tab{}", .button = "Tab/Scroll View/Viewport/Content/Tab{}"}, Pages);
}

void UIPopupGrow::Reset()
{
    OpenPage(ToInt(ENCHANT));
}

// --- currency above the page ---

void UIPopupGrow::ShowFrame(int page)
{
    const auto goods = PageGoods[static_cast<GrowTabType>(page)];
    SetShown("Goods", goods.has_value());
    if (!goods)
        return;
    Find<Image>("Goods/Icon").SetSprite(GetSprite(GetGrowGoodsIcon(*goods)));
    ShowGoods(*goods);
}

void UIPopupGrow::ShowGoods(GoodsType goods)
{
    m_held = GetGrowGoods(goods);
    SetText("Goods/Text", FormatGrowGoods(goods, m_held));
}

// Also while the player holds a button, when no screen is refreshed.
void UIPopupGrow::OnUpdate()
{
    const auto goods = PageGoods[static_cast<GrowTabType>(GetPageIndex())];
    if (goods && GetGrowGoods(*goods) != m_held)
        ShowGoods(*goods);
}

} // namespace lantern
