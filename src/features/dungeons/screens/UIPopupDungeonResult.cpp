#include "features/dungeons/screens/UIPopupDungeonResult.h"

#include "core/DungeonTable.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/dungeons/screens/DungeonReward.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupDungeonResult);
LANTERN_SCREEN(UIPopupTreasureResult);
LANTERN_SCREEN(UIPopupRelicDungeonResult);

// --- an amount ---

void UIPopupDungeonResult::Show(const BattleResult& result)
{
    const BattleType type = result.outcome.type;
    const DungeonInfo* dungeon = FindDungeonInfo(type); // null for the training and the tap hunt
    const bool bDamage = dungeon ? dungeon->rewardRule == DungeonRewardRule::Damage : type == BattleType::TRAINING;
    PlaySound(SoundId::UI_RESULT_RELIC_DUNGEON);
    const bool bScored = result.outcome.score > 0;
    SetShown("Background/Rays", bScored);
    SetShown("Background/Petals", bScored);
    if (bScored)
        PlayWinAnimation();
    SetText("Title/TextResult",
            bDamage ? GameUtil::FormatBigNumber(result.outcome.score) : fmt::format("{} KILL!", result.outcome.score));
    const bool bFramed = type != BattleType::TOUCH_DUNGEON;
    SetShown("Esc/Bg", bFramed);
    Find<Text>("Esc/Text").SetColour(bFramed ? TextPalette::Dark : TextPalette::Cream);
    SetShown("Result", dungeon != nullptr);
    if (!dungeon)
        return;
    Find<Image>("Result/Score/image").SetSprite(GetSprite(GameUtil::GetGoodsIconName(dungeon->reward)));
    SetText("Result/Score/Text", bDamage ? fmt::format("+{}", result.reward)
                                         : "+" + GameUtil::FormatBigNumber(static_cast<double>(result.reward)));
}

void UIPopupDungeonResult::ReturnToDungeon(BattleType type)
{
    if (FindDungeonInfo(type))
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
    const GoodsType kind = FindDungeonInfo(type)->reward;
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

// Up to three rows are visible at once, with the button below them.
void UIPopupTreasureResult::ArrangeCards(size_t count) const
{
    const size_t rows = std::min<size_t>((count + 4) / 5, 3);
    const auto height = static_cast<float>(rows);
    SetShown("Scroll View", count > 0);
    Find("Scroll View").SetSizeDelta({1080, 200 * height + (count > 15 ? 40.0f : 20.0f)});
    const float buttonY = count > 0 ? -80 * height - 570 : -550;
    Find("Esc").SetY(buttonY);
    Find("TextOutTime").SetY(buttonY - 30);
}

void UIPopupTreasureResult::ReturnToDungeon(BattleType type)
{
    Open<UIPopupDungeonView>(type);
}

// --- one kind of item ---

void UIPopupRelicDungeonResult::Show(const BattleResult& result)
{
    ShowVictory(result.outcome.bWin);
    SetShown("Reward", result.outcome.bWin);
    auto& card = Find("Reward/UIPopupSummonItem").GetOrAddComponent<UIPopupSummonItem>();
    ShowDungeonReward(card, *FindDungeonInfo(result.outcome.type), result.index);
    SetText("Reward/Text", fmt::format("+{}", result.reward));
}

void UIPopupRelicDungeonResult::ReturnToDungeon(BattleType type)
{
    Open<UIPopupDungeonView>(type);
}

} // namespace lantern
