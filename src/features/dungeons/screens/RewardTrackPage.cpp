/*
 * Shows a reward track and lets the player claim its steps. One page class serves the three
 * tracks: a RewardTrackInfo supplies the track, its number format, its goods and optional
 * callbacks, and the page asks getTrack anew for each refresh, claim and boast. OnCreate wires the
 * buttons once and Refresh redraws the numbers. A successful Claim then refreshes the whole
 * dungeon popup, since the numbers on it were drawn before the claim.
 */
#include "features/dungeons/screens/RewardTrackPage.h"

#include "core/constants/Dungeons.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupBoast.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/shared/CostText.h"
#include "ui/shared/RepeatButton.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

std::string FormatSeconds(double seconds)
{
    return GameUtil::FormatDecimals(seconds, 2) + "s";
}
std::string FormatCount(double count)
{
    return GameUtil::FormatThousands(count);
}

std::string FormatKillsBoast(double kills)
{
    return GameUtil::Format(GetText(TextId::TapHuntBoast), kills);
}
std::string FormatSecondsBoast(double seconds)
{
    return GameUtil::Format(GetText(TextId::DodgeRunBoast), GameUtil::FormatDecimals(seconds, 2));
}

} // namespace

// The getter runs when the page calls it, so initialising this global doesn't touch the player's
// data. Training has no boast, and the page leaves the dot on its start button alone.
const RewardTrackInfo TrainingTrack{.type = BattleType::TRAINING,
                                    .getTrack = []() -> RewardTrack& { return Player().Training(); },
                                    .format = GameUtil::FormatBigNumber,
                                    .goods = GoodsType::TRAINING,
                                    .reward = GameConstants::TrainingStepReward,
                                    .bHasNotification = false};
const RewardTrackInfo TouchTrack{.type = BattleType::TOUCH_DUNGEON,
                                 .getTrack = []() -> RewardTrack& { return Player().TouchDungeon(); },
                                 .format = FormatCount,
                                 .goods = GoodsType::DAILY_DUNGEON_COIN,
                                 .reward = GameConstants::TouchStepReward,
                                 .boast = FormatKillsBoast};
// No battle type belongs to this track, so enter must stay set: without it the button would start
// a battle of type NONE.
const RewardTrackInfo AvoidTrack{.type = BattleType::NONE,
                                 .getTrack = []() -> RewardTrack& { return Player().AvoidDungeon(); },
                                 .format = FormatSeconds,
                                 .goods = GoodsType::DAILY_DUNGEON_COIN,
                                 .reward = GameConstants::AvoidStepReward,
                                 .enter = [] { UIManager::Instance().OpenScreen(PopupId::UIPopupAvoidDungeon); },
                                 .boast = FormatSecondsBoast};

void RewardTrackPage::OnCreate()
{
    // Each step runs the whole of Claim, so the target is checked anew for every reward.
    Find("Target/BtnReward").AddComponent<RepeatButton>().SetStep({.delay = 0.2}, [this] { Claim(); });
    Find<Button>("btnEnter").SetOnClick([this] {
        if (m_info.enter)
            m_info.enter();
        else
            EnterBattleAsync(m_info.type).Forget();
    });
    SetText("Target/BtnReward/Text", "+" + GameUtil::FormatThousands(m_info.reward));
    // Optional in the layout, like the balance in Refresh: the text is set just where the node
    // exists.
    if (GetObject().Find("TextReset"))
        SetText("TextReset", GameUtil::GetLocalTimeText());
    // The button is looked up just for tracks with a boast, so their layouts need it. The text is
    // made at the tap, from the best result at that moment.
    if (m_info.boast)
        Find<Button>("btnBoast").SetOnClick([this] {
            Open<UIPopupBoast>(m_info.boast(m_info.getTrack().GetDamageMax()));
        });
}

void RewardTrackPage::Refresh(ListScroll /*scroll*/)
{
    const RewardTrack& track = m_info.getTrack();
    SetText("Best/TextDamage", m_info.format(track.GetDamageMax()));
    SetText("Target/TextDamage", // rounded up like a price, if the best result would read the same
            m_info.type == BattleType::TRAINING
                ? FormatPrice({.held = track.GetDamageMax(), .needed = track.GetDamageTarget()})
                : m_info.format(track.GetDamageTarget()));
    SetShown("Target/BtnReward/Dimmed", !track.CanLevelUp());
    SetShown("Target/BtnReward/Noti", track.CanLevelUp());
    // A best result of 0 counts as none yet.
    if (m_info.bHasNotification)
        SetShown("btnEnter/Noti", track.GetDamageMax() <= 0);
    // Compares addresses, not contents: a page built on a copy of AvoidTrack would lose this line.
    if (&m_info == &AvoidTrack)
        SetText("Clear/TextDesc", GameUtil::Format(GetText(TextId::CloversToday),
                                                   GameUtil::FormatThousands(Player().AvoidDungeon().GetCloverGet()),
                                                   GameUtil::FormatThousands(GameConstants::AvoidCloverCap)));
    if (GetObject().Find("Goods/Text"))
        SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(m_info.goods)));
}

void RewardTrackPage::Claim()
{
    // A refused claim leaves before the sound, the receipt and the refresh.
    if (!m_info.getTrack().Claim())
        return ShowMessage(TextId::TargetNotReached);
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    // Two names cover the goods of the three tracks. Anything but training goods is announced as
    // daily coins, so a track with new goods needs a name here.
    const TextId name = m_info.goods == GoodsType::TRAINING ? TextId::TrainingToken : TextId::DailyCoin;
    UIManager::Instance().ShowMessageSystem(
        GameUtil::Format(GetText(TextId::GoodsReceived), GetText(name), GameUtil::FormatThousands(m_info.reward)));
    UIManager::Instance().RefreshScreen(PopupId::UIPopupDungeon);
}

} // namespace lantern
