#include "features/dungeons/screens/UIPopupDungeonResult.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/dungeons/screens/DungeonReward.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupDungeonResult);
LANTERN_SCREEN(UIPopupTreasureResult);
LANTERN_SCREEN(UIPopupRelicDungeonResult);

namespace {

using enum BattleType;

// What counts in a battle, and what is paid for it. NONE: it only makes a record.
struct ScoreLook
{
    BattleType type;
    bool bKills; // or damage
    GoodsType goods;
};
constexpr std::array ScoreLooks = {
    ScoreLook{GOLD_DUNGEON, true, GoodsType::GOLD},
    ScoreLook{EXP_DUNGEON, true, GoodsType::EXP},
    ScoreLook{BREAKTHROUGH_DUNGEON, true, GoodsType::BREAKTHROUGH},
    ScoreLook{WORLDBOSS, false, GoodsType::WORLDBOSS_STONE},
    ScoreLook{TRAINING, false, GoodsType::NONE},
    ScoreLook{TOUCH_DUNGEON, true, GoodsType::NONE},
};

} // namespace

// --- an amount ---

void UIPopupDungeonResult::Show(const BattleResult& result)
{
    const BattleType type = result.outcome.type;
    const ScoreLook& look = *std::ranges::find(ScoreLooks, type, &ScoreLook::type);
    PlaySound(SoundId::UI_RESULT_RELIC_DUNGEON);
    const bool bPlayed = !result.outcome.bGiveUp;
    SetShown("Background/Rays", bPlayed);
    SetShown("Background/Petals", bPlayed);
    if (bPlayed)
        Cheer();
    SetText("Title/TextResult", look.bKills ? fmt::format("{} KILL!", result.outcome.score)
                                            : GameUtil::FormatBigNumber(result.outcome.score));
    SetShown("Result", look.goods != GoodsType::NONE);
    if (look.goods == GoodsType::NONE)
        return;
    Find<Image>("Result/Score/image").SetSprite(GetSprite(GameUtil::GetGoodsIconName(look.goods)));
    SetText("Result/Score/Text", type == WORLDBOSS
                                     ? fmt::format("+{}", result.reward)
                                     : "+" + GameUtil::FormatBigNumber(static_cast<double>(result.reward)));
}

void UIPopupDungeonResult::ReturnToDungeon(BattleType type)
{
    if (type != TRAINING && type != TOUCH_DUNGEON)
        Open<UIPopupDungeonView>(type);
}

// --- cards ---

void UIPopupTreasureResult::OnCreate()
{
    m_cards.Create(*this, "Scroll View/Viewport/Content/UIPopupSummonItem", {.columns = 5, .pitch = 200, .margin = 20});
}

void UIPopupTreasureResult::Show(const BattleResult& result)
{
    const BattleType type = result.outcome.type;
    const GoodsType kind = type == FIGURE_DUNGEON ? GoodsType::FIGURE
                           : type == TREASURE_PET ? GoodsType::PET
                                                  : GoodsType::CHAR;
    ShowVictory(result.outcome.bWin);
    int best = 0;
    m_cards.Fill(result.items, [&](UIPopupSummonItem& card, const SummonResultEntry& entry) {
        card.Reset(kind, entry.GetId(), entry.GetCount(), true);
        best = std::max(best, card.GetRarity());
    });
    if (best >= 3)
        PlaySummonSound(best);
    ArrangeCards(result.items.size());
}

// Up to three rows are seen at once; the button stands below them.
void UIPopupTreasureResult::ArrangeCards(size_t count) const
{
    const size_t rows = std::min<size_t>((count + 4) / 5, 3);
    const auto height = static_cast<float>(rows);
    SetShown("Scroll View", count > 0);
    Find("Scroll View").SetSizeDelta({1080, 200 * height + (count > 15 ? 40.0f : 20.0f)});
    Find("Esc").SetY(-80 * height - 570);
    Find("TextOutTime").SetY(-80 * height - 590);
}

void UIPopupTreasureResult::ReturnToDungeon(BattleType type)
{
    Open<UIPopupDungeonView>(type);
}

// --- one thing ---

void UIPopupRelicDungeonResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    SetShown("Reward", result.outcome.bWin);
    auto& card = Find("Reward/UIPopupSummonItem").GetOrAddComponent<UIPopupSummonItem>();
    ShowDungeonReward(card, result.outcome.type, result.index);
    SetText("Reward/Text", fmt::format("+{}", result.reward));
}

void UIPopupRelicDungeonResult::ReturnToDungeon(BattleType type)
{
    Open<UIPopupDungeonView>(type);
}

} // namespace lantern
