/*
 * Shows the end of a duel in one of two layouts. Show looks the battle type up in Arenas and keeps
 * the match in m_arena, which steers the rest: with a match ShowArena fills in rating, stones and
 * tickets, without one ShowTrial shows win or loss and a reward. IsAuto and ReturnToDungeon read
 * the same pointer, so they depend on the last Show.
 */
#include "features/arena/screens/UIPopupArenaResult.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/arena/ArenaPlayer.h"
#include "features/arena/screens/UIPopupArenaRound.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupArenaResult);

// Stays outside the unnamed namespace because the header declares it and keeps a pointer to it.
struct ArenaInfo
{
    BattleType type;
    GoodsType ticket;
    GoodsType stones;
    const AutoOption& option;
};

namespace {

constexpr std::array Arenas = {
    ArenaInfo{BattleType::ARENA, GoodsType::ARENA_TICKET, GoodsType::ARENA_STONE, AutoOptions::Arena},
    ArenaInfo{BattleType::ARENA_GLOBAL, GoodsType::ARENA_GLOBAL_TICKET, GoodsType::ARENA_GLOBAL_STONE,
              AutoOptions::ArenaGlobal},
};

constexpr float EscBesideSwitch = 106;
constexpr float TimeBesideEsc = 324;

} // namespace

void UIPopupArenaResult::OnCreate()
{
    Find("btnAuto").AddComponent<AutoButton>();
    Find("UIPopupArenaRound").AddComponent<UIPopupArenaRound>();
}

void UIPopupArenaResult::Show(const BattleResult& result)
{
    const auto* arena = std::ranges::find(Arenas, result.outcome.type, &ArenaInfo::type);
    // Points into the constant array, so the entry outlives the screen. A type that isn't listed
    // gives null, which selects the trial layout.
    m_arena = arena != Arenas.end() ? arena : nullptr;
    ShowVictory(result.outcome.bWin);
    for (const char* child : {"Result", "btnAuto", "Goods"})
        SetShown(child, m_arena);
    SetShown("ResultAdvancement", !m_arena);
    SetShown("UIPopupArenaRound", result.outcome.type == BattleType::ARENA_GLOBAL);
    // Esc sits at 106 and the time at 430 in an arena, where the auto switch is shown; after a
    // trial they sit at 0 and 324.
    const float escX = m_arena ? EscBesideSwitch : 0;
    Find("Esc").SetX(escX);
    Find("TextOutTime").SetX(escX + TimeBesideEsc);
    if (m_arena)
        ShowArena(result);
    else
        ShowTrial(result);
}

void UIPopupArenaResult::ShowTrial(const BattleResult& result) const
{
    SetShown("ResultAdvancement/Win", result.outcome.bWin);
    SetShown("ResultAdvancement/Lose", !result.outcome.bWin);
    // Only the first reward is shown, and its item lies under Win, so a loss hides it.
    if (!result.rewards.empty())
        Find("ResultAdvancement/Win/UIGoodsItem").GetOrAddComponent<UIGoodsItem>().Reset(result.rewards.front());
}

void UIPopupArenaResult::ShowArena(const BattleResult& result) const
{
    const ArenaPlayer player = GetArenaPlayer(Player(), m_arena->type, TeamSide::PLAYER);
    Find<Image>("Result/Score/ImgRank").SetSprite(GetSprite(fmt::format("RankIcon_{}", player.tier)));
    SetText("Result/Score/TextRank", std::to_string(player.tier));
    // A rating of 1500 after a change of -12 reads 1500(-12). Gains get a plus sign, and a change
    // of 0 is shown like a gain, as +0.
    SetText("Result/Score/Text", fmt::format("{:.0f}(<color={}>{:+}</color>)", player.rating,
                                             result.ratingChange < 0 ? "#ff6a5a" : "#6fdc7a", result.ratingChange));
    Find<Image>("Result/Reward/image").SetSprite(GetSprite(GameUtil::GetGoodsIconName(m_arena->stones)));
    SetText("Result/Reward/Text", "+" + GameUtil::FormatThousands(result.reward));
    Find<Image>("Goods/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(m_arena->ticket)));
    SetText("Goods/Text", std::to_string(Player().Dungeons().GetDungeonRecord(m_arena->type).GetTickets()));
    Find<AutoButton>("btnAuto").Reset(m_arena->option);
    // The duel is over, so no round is marked as current.
    Find<UIPopupArenaRound>("UIPopupArenaRound").Reset(false);
}

bool UIPopupArenaResult::IsAuto() const
{
    return m_arena && m_arena->option.IsOn();
}

void UIPopupArenaResult::ReturnToDungeon(BattleType type)
{
    if (!m_arena)
        return;
    auto* view = Open<UIPopupDungeonView>(type);
    // With the switch on, the next match is entered without waiting for a tap.
    if (IsAuto())
        view->OnClickEnter();
}

} // namespace lantern
