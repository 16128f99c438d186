/*
 * Introduces a round with both sides' data and a short animation, then closes itself. Reset fills
 * in the texts and starts the routine, which widens the camera's view, scales the popup in and out
 * and ends in OnClickEsc. OnHide undoes the camera change even if the routine was cut short.
 */
#include "features/arena/screens/UIPopupArenaReady.h"

#include "battle/BattleModeManager.h"
#include "engine/motion/Tween.h"
#include "features/arena/ArenaPlayer.h"
#include "features/arena/screens/UIPopupArenaRound.h"
#include "player/PlayerData.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupArenaReady);

namespace {

void SetWideView(bool bWide)
{
    // Without a battle display there is no camera to change, and the call does nothing.
    if (BattleDisplay::HasInstance())
        BattleDisplay::Instance().GetCamera().SetWideView(bWide);
}

} // namespace

void UIPopupArenaReady::OnCreate()
{
    Find("Root/UIPopupArenaRound").AddComponent<UIPopupArenaRound>();
}

void UIPopupArenaReady::Reset()
{
    const BattleModeManager& battle = BattleModeManager::Get();
    const bool bRounds = battle.GetBattleType() == BattleType::ARENA_GLOBAL;
    ShowSide("Root/Player", TeamSide::PLAYER);
    ShowSide("Root/Enemy", TeamSide::ENEMY);
    // GetRound counts from 0, so the first round reads ROUND1.
    SetText("Root/Start/TextStart", bRounds ? fmt::format("ROUND{}", battle.GetRound() + 1) : "START!");
    SetShown("Root/UIPopupArenaRound", bRounds);
    Find<UIPopupArenaRound>("Root/UIPopupArenaRound").Reset(true);

    SceneObject& root = Find("Root");
    SceneObject& start = Find("Root/Start");
    // Both start out of sight, because the routine waits half a second before it scales the root
    // up and shows the start text only after that.
    root.SetScale(0);
    start.SetActive(false);
    m_intro = StartRoutine(GetTaskScope(), [this, &root, &start]() -> Task<> { // as long as the parties wait
        co_await Delay(0.5);
        SetWideView(true);
        co_await Tween::Scale(root, 1, 0.2f);
        start.SetActive(true);
        co_await Tween::ShakeScale(start, 0.5f, 1, 10);
        co_await Delay(1);
        SetWideView(false);
        co_await Tween::Scale(root, 0, 0.2f);
        OnClickEsc();
    });
}

void UIPopupArenaReady::OnHide()
{
    // Stopped first, so that the routine can't widen the view again after the reset below.
    m_intro.Stop();
    SetWideView(false);
}

void UIPopupArenaReady::ShowSide(const std::string& path, TeamSide side) const
{
    const ArenaPlayer player = GetArenaPlayer(Player(), BattleModeManager::Get().GetBattleType(), side);
    Find<Image>(path + "/ImgRank").SetSprite(GetSprite(fmt::format("RankIcon_{}", player.tier)));
    SetText(path + "/TextRank", std::to_string(player.tier));
    SetText(path + "/TextName", player.name);
    // Rounded to a whole number: 1523.6 reads 1524.
    SetText(path + "/TextRating", fmt::format("{:.0f}", player.rating));
}

} // namespace lantern
