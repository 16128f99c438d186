#include "features/arena/screens/UIPopupArenaReady.h"

#include "battle/BattleModeManager.h"
#include "engine/motion/Tween.h"
#include "features/arena/Duellist.h"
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

void Survey(bool bWide)
{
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
    SetText("Root/Start/TextStart", bRounds ? fmt::format("ROUND{}", battle.GetRound() + 1) : "START!");
    SetShown("Root/UIPopupArenaRound", bRounds);
    Find<UIPopupArenaRound>("Root/UIPopupArenaRound").Reset(true);

    SceneObject& root = Find("Root");
    SceneObject& start = Find("Root/Start");
    root.SetScale(0);
    start.SetActive(false);
    m_show = StartRoutine(GetTaskScope(), [this, &root, &start]() -> Task<> { // as long as the parties wait
        co_await Delay(0.5);
        Survey(true);
        co_await Tween::Scale(root, 1, 0.2f);
        start.SetActive(true);
        co_await Tween::ShakeScale(start, 0.5f, 1, 10);
        co_await Delay(1);
        Survey(false);
        co_await Tween::Scale(root, 0, 0.2f);
        OnClickEsc();
    });
}

void UIPopupArenaReady::OnHide()
{
    m_show.Stop();
    Survey(false);
}

void UIPopupArenaReady::ShowSide(const std::string& place, TeamSide side) const
{
    const Duellist duellist = GetDuellist(Player(), BattleModeManager::Get().GetBattleType(), side);
    Find<Image>(place + "/ImgRank").SetSprite(GetSprite(fmt::format("RankIcon_{}", duellist.tier)));
    SetText(place + "/TextRank", std::to_string(duellist.tier));
    SetText(place + "/TextName", duellist.name);
    SetText(place + "/TextRating", fmt::format("{:.0f}", duellist.rating));
}

} // namespace lantern
