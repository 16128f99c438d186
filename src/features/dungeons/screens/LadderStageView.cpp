/*
 * Drives the screens of a single ladder stage. Reset stores the index, looks the stage up in the
 * ladder and fills the shared parts, then lets ShowStage add what the tower or the adventure
 * needs; Refresh repeats this for the stored index. OnClickEnter judges that same index against
 * the ladder's next stage before a battle starts, whether the call comes from the button or from a
 * result screen with auto on.
 */
#include "features/dungeons/screens/LadderStageView.h"

#include "core/constants/Dungeons.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/TowerProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/IconLabel.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupTowerView);
LANTERN_SCREEN(UIPopupTowerCharView);
LANTERN_SCREEN(UIPopupAdventureView);

namespace {

constexpr Colour Bright{1, 1, 1, 1};
constexpr Colour Dark{0.5f, 0.5f, 0.5f, 1};

bool HasKey()
{
    return Player().Profile().GetGoods(GoodsType::GOLDEN_KEY) > 0;
}

} // namespace

std::string GetFloorName(int index)
{
    // Indexes start at 0 and floors at 1, so index 12 is floor 13.
    return GameUtil::Format(GetText(TextId::FloorNumber), index + 1);
}

void LadderStageView::OnCreate()
{
    Bind("btnEnter", &LadderStageView::OnClickEnter);
    Find("btnAuto").AddComponent<AutoButton>();
}

void LadderStageView::Reset(int index)
{
    m_index = index;
    const LadderStage stage = m_ladder.findStage(index);
    SetText("TextStage", GameUtil::Format(GetText(TextId::EnemyStage), stage.enemyStage));
    // A layout may lack one of these nodes, which is then skipped; a slot without a reward is
    // hidden.
    for (size_t slot = 0; slot < 2; ++slot) {
        SceneObject* item = GetObject().Find(fmt::format("Reward/UIGoodsItem{}", slot + 1));
        if (!item)
            continue;
        const bool bShown = stage.rewards && slot < stage.rewards->size();
        item->SetActive(bShown);
        if (bShown)
            item->GetOrAddComponent<UIGoodsItem>().Reset((*stage.rewards)[slot]);
    }
    CentreIconLabel(Find("btnEnter"));
    // Dimmed in just the cases that OnClickEnter refuses, so the two sets of conditions must
    // change together.
    SetShown("btnEnter/Dimmed", !HasKey() || index != m_ladder.getNext() || !stage.rewards);
    Find<AutoButton>("btnAuto").Reset(m_ladder.autoOption);
    ShowStage(index);
}

void LadderStageView::OnClickEnter()
{
    if (m_index < m_ladder.getNext())
        return ShowMessage(TextId::AlreadyCleared);
    // Once the ladder is finished, the next index can lie past the table. Its rewards are null
    // then, which keeps a battle from starting.
    if (m_index > m_ladder.getNext() || !m_ladder.findStage(m_index).rewards)
        return ShowMessage(TextId::ClearEarlierFirst);
    if (!HasKey())
        return ShowMessage(TextId::NoGoldenKeys, 3); // it has two lines
    EnterBattleAsync(m_ladder.type).Forget();
}

// --- towers ---

void UIPopupTowerView::ShowStage(int index)
{
    SetText("TextTitle", GetFloorName(index));
}

void UIPopupTowerCharView::ShowStage(int index)
{
    SetText("TextTitle", GetFloorName(index));
    // The boss is asked of the player's tower progress, not read from the floor's table row.
    const CharacterRow& boss = Tables().GetCharacter(Player().TowerChar().GetBoss(index));
    Find<Image>("Boss/Bg").SetSprite(GetRarityFrame(boss.GetRarity()));
    Find<Image>("Boss/Icon").SetSprite(GetSprite(boss.GetIconName()));
}

// --- adventure ---

void UIPopupAdventureView::OnCreate()
{
    LadderStageView::OnCreate();
    // The handlers read m_chapter when tapped, so they are bound once and still follow a change of
    // chapter. With ten slots, slot 5 in chapter 2 resets the screen to stage 25.
    for (int slot = 0; slot < GameConstants::AdventureViewSlotCount; ++slot)
        Find(fmt::format("Scroll View/Viewport/Content/Item ({})", slot + 1))
            .GetOrAddComponent<Button>()
            .SetOnClick([this, slot] { Reset(m_chapter * GameConstants::AdventureViewSlotCount + slot); });
}

void UIPopupAdventureView::ShowStage(int index)
{
    constexpr int Slots = GameConstants::AdventureViewSlotCount;
    // Integer division: with ten slots, index 23 lies in chapter 2, which holds the indexes 20 to
    // 29.
    m_chapter = index / Slots;
    SetText("TextTitle", fmt::format("Chapter.{:02}", index % Slots + 1));
    for (int slot = 0; slot < Slots; ++slot) {
        const std::string path = fmt::format("Scroll View/Viewport/Content/Item ({})", slot + 1);
        const int stage = m_chapter * Slots + slot;
        SetText(path + "/TextName", std::to_string(slot + 1));
        SetShown(path + "/Clear", stage < m_ladder.getNext());
        SetShown(path + "/Select", stage == index);
        // Cleared and locked stages are both dark; the clear mark tells them apart.
        Find<Image>(path + "/Icon").SetColour(stage == m_ladder.getNext() ? Bright : Dark);
    }
}

} // namespace lantern
