#include "features/growth/screens/GrowTrainingPage.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/growth/GrowStatData.h"
#include "player/PlayerData.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

constexpr GrowStatType First = GrowStatType::ATTACK_TRAINING;
constexpr GrowStatType Last = GrowStatType::DAMAGE_UP_TRAINING;
constexpr int Count = ToInt(Last) - ToInt(First) + 1;
constexpr TextId Names[Count] = {TextId::StatAttack, TextId::StatDefense, TextId::StatHp,     TextId::StatHpRecovery,
                                 TextId::GoldGain,   TextId::ExpGain,     TextId::DamageBonus};

} // namespace

void GrowTrainingPage::OnCreate()
{
    Find("LevelUp").AddComponent<RepeatButton>().SetStep({.delay = 0.2}, [this] { LevelUp(); });
}

void GrowTrainingPage::Refresh(ListScroll)
{
    const GrowStatData& growth = Player().GrowStats();
    const GrowStatType next = Player().Training().GetNextTrainingStat();
    const bool bAffordable = growth.CanLevelUp(next);
    SetText("LevelUp/Text", GameUtil::FormatThousands(growth.GetLevelUpCost(next)));
    SetShown("LevelUp/Dimmed", !bAffordable);
    SetShown("LevelUp/Noti", bAffordable);
    SetShown("LevelUp/Bg2", next == Last && bAffordable); // the last one costs more
    for (int number = 0; number < Count; ++number) {
        const auto stat = static_cast<GrowStatType>(ToInt(First) + number);
        SetText(fmt::format("Stat/Item ({})/Text", number + 1),
                fmt::format("{} Lv.{}\n<color=yellow>+{}%</color>", GetText(Names[number]), growth.GetStatLevel(stat),
                            GameUtil::FormatDecimals(growth.GetStatBonus(stat))));
        ShowLantern(stat, next == First ? stat == Last : stat < next);
        if (next == First) // a round is complete: the whole string is lit
            SetShown(fmt::format("Stat/LineOn ({})", number + 1), true);
    }
}

void GrowTrainingPage::ShowLantern(GrowStatType stat, bool bLit) const
{
    const int number = ToInt(stat) - ToInt(First) + 1;
    SetShown(fmt::format("Stat/Item ({})/Dimmed", number), !bLit);
    SetShown(fmt::format("Stat/Item ({})/Shine", number), bLit);
    SetShown(fmt::format("Stat/LineOn ({})", number), bLit);
    SetShown(fmt::format("Stat/LineOn ({})", number + Count), bLit);
}

void GrowTrainingPage::LevelUp()
{
    if (Player().GrowStats().LevelUp(Player().Training().GetNextTrainingStat())) {
        const ScopedChangePop pop(Find("Stat"));
        Refresh(ListScroll::Keep);
        SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
        SoundService::Instance().PlaySound(SoundId::UI_LEVEL_UP);
    } else if (!UIManager::Instance().GetMessageSystemActive()) {
        ShowMessage(TextId::NotEnoughTrainingTokens);
    }
}

} // namespace lantern
