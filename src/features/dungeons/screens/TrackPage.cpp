/*
 * Runs the page of a reward track from a TrackInfo. The info's function pointers fetch the track,
 * turn its results into text and may replace the normal way into battle; the page holds the info
 * by reference, so the info has to outlive it. Reset draws from the live track, and a successful
 * Claim asks the dungeon popup to refresh, so that the target and the balance don't go stale.
 */
#include "features/dungeons/screens/TrackPage.h"

#include "core/GameConstants.h"
#include "core/GameNumber.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/pieces/HoldButton.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

std::string FormatSeconds(double seconds)
{
    // Fixed at two decimals, so 12.5 reads 12.50s.
    return fmt::format("{:.2f}s", seconds);
}
std::string FormatCount(double count)
{
    return GameUtil::FormatThousands(count);
}

} // namespace

// The values follow the field order of TrackInfo, so a field moved there must move here too. The
// final false turns off the dot for a missing result.
const TrackInfo TrainingTrack{BattleType::TRAINING,
                              []() -> RewardTrack& { return Player().Training(); },
                              GameUtil::FormatBigNumber,
                              GoodsType::TRAINING,
                              GameConstants::TrainingStepReward,
                              false};
// With no enter callback, the button starts the battle of this type.
const TrackInfo TouchTrack{BattleType::TOUCH_DUNGEON, []() -> RewardTrack& { return Player().TouchDungeon(); },
                           FormatCount, GoodsType::DAILY_DUNGEON_COIN, GameConstants::TouchStepReward};
// The true repeats the default, but is needed to reach enter, the field after it. As the type is
// NONE, the button depends on that callback.
const TrackInfo AvoidTrack{BattleType::NONE,
                           []() -> RewardTrack& { return Player().AvoidDungeon(); },
                           FormatSeconds,
                           GoodsType::DAILY_DUNGEON_COIN,
                           GameConstants::AvoidStepReward,
                           true,
                           [] { UIManager::Instance().OpenScreen(PopupId::UIPopupAvoidDungeon); }};

void TrackPage::OnCreate()
{
    Find("Target/BtnReward").AddComponent<HoldButton>().SetStep({.delay = 0.2}, [this] { Claim(); });
    Find<Button>("btnEnter").SetOnClick([this] {
        if (m_info.enter)
            m_info.enter();
        else
            EnterBattleAsync(m_info.type).Forget();
    });
    SetText("Target/BtnReward/Text", "+" + GameUtil::FormatThousands(m_info.reward));
    if (GetObject().Find("TextReset"))
        SetText("TextReset", GameUtil::GetLocalTimeText());
    // Layouts without the button are skipped.
    if (GetObject().Find("btnBoast"))
        Find<Button>("btnBoast").SetOnClick([] { UIManager::Instance().OpenScreen(PopupId::UIPopupBoast); });
}

void TrackPage::Reset(ListScroll /*scroll*/)
{
    const RewardTrack& track = m_info.getTrack();
    SetText("Best/TextDamage", m_info.format(track.GetDamageMax()));
    SetText("Target/TextDamage", m_info.format(track.GetDamageTarget()));
    // One answer drives both nodes: a step that can be claimed loses the cover and gains the dot.
    SetShown("Target/BtnReward/Dimmed", !track.CanLevelUp());
    SetShown("Target/BtnReward/Noti", track.CanLevelUp());
    // The dot goes once the best result is above 0. Where bHasNews is false the node isn't
    // touched, so such a layout may do without it.
    if (m_info.bHasNews)
        SetShown("btnEnter/Noti", track.GetDamageMax() <= 0);
    // Recognised by identity: the page must have been given this very object, not an equal one.
    if (&m_info == &AvoidTrack)
        SetText("Clear/TextDesc", GameUtil::Format(GetText(TextId::CloversToday),
                                                   GameUtil::FormatThousands(Player().AvoidDungeon().GetCloverGet()),
                                                   GameUtil::FormatThousands(GameConstants::AvoidCloverCap)));
    if (GetObject().Find("Goods/Text"))
        SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(m_info.goods)));
}

void TrackPage::Claim()
{
    // Without a step to claim, the player gets just the message; sound, receipt and refresh are
    // kept for success.
    if (!m_info.getTrack().Claim())
        return ShowMessage(TextId::TargetNotReached);
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    // The receipt knows two names, so goods added to a track beyond training and daily coins need
    // a case here.
    const TextId name = m_info.goods == GoodsType::TRAINING ? TextId::TrainingToken : TextId::DailyCoin;
    UIManager::Instance().ShowMessageSystem(
        GameUtil::Format(GetText(TextId::GoodsReceived), GetText(name), m_info.reward));
    UIManager::Instance().RefreshScreen(PopupId::UIPopupDungeon);
}

} // namespace lantern
