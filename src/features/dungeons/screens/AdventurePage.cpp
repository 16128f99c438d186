/*
 * Fills the road of adventure chapters, eight to a row of a recycling list. Refresh redraws the
 * rows through ShowRow, which compares each chapter with the player's current one to choose its
 * look. A click on the current chapter opens the stage ladder, and other chapters only give a
 * message.
 */
#include "features/dungeons/screens/AdventurePage.h"

#include "core/constants/Dungeons.h"
#include "core/TextId.h"
#include "engine/ui/RecyclingList.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/screens/StageLadder.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr int ChaptersPerRow = 8; // along one bend of the road

// Reads the progress at the time of the click, not when the row was drawn. The ladder takes the
// stage index, not the chapter.
void OnClickChapter(int chapter)
{
    const int current = Player().Adventure().GetChapter();
    if (chapter != current)
        return ShowMessage(chapter < current ? TextId::AlreadyCleared : TextId::ClearEarlierFirst);
    GetStageLadder(BattleType::ADVENTURE).open(Player().Adventure().GetIndex());
}

} // namespace

void AdventurePage::OnCreate()
{
    m_rows = &Find<RecyclingList>("Scroll View");
    m_rows->SetOnUpdateItem([this](SceneObject& row, int index) { ShowRow(row, index); });
    // Whole rows only: the chapter count has to be a multiple of eight, or the last chapters would
    // get no row.
    m_rows->SetItemCount(GameConstants::AdventureChapterCount / ChaptersPerRow);
}

void AdventurePage::Refresh(ListScroll scroll)
{
    const int chapter = Player().Adventure().GetChapter();
    m_rows->Refresh();
    // Chapter 10, counted from 0, lies in row 10 / 8 = 1.
    if (ScrollsTo(chapter, scroll))
        m_rows->ScrollToItem(chapter / ChaptersPerRow);
}

// A row object is reused for other chapters while scrolling, so every mark is set both on and off
// here, and the click handler is replaced with one that holds its own copy of the chapter.
void AdventurePage::ShowRow(SceneObject& row, int index) const
{
    const int current = Player().Adventure().GetChapter();
    for (int slot = 0; slot < ChaptersPerRow; ++slot) {
        const int chapter = index * ChaptersPerRow + slot;
        SceneObject& item = FindChild(row, fmt::format("UIPopupAdventureItem ({})", slot + 1));
        FindWidget<Text>(item, "TextName").SetText(fmt::format("EP.{:02}", chapter + 1));
        FindChild(item, "Clear").SetActive(chapter < current);
        FindChild(item, "Bg").SetActive(chapter >= current);
        FindChild(item, "Point").SetActive(chapter == current);
        item.GetOrAddComponent<Button>().SetOnClick([chapter] { OnClickChapter(chapter); });
    }
    // The icon goes into the current chapter's slot in every row, but it hangs under Point, which
    // is active for the current chapter alone.
    if (const OwnedCharacter* hero = Player().Characters().GetCharacter(Player().Profile().GetProfileId()))
        FindWidget<Image>(row, fmt::format("UIPopupAdventureItem ({})/Point/Icon", current % ChaptersPerRow + 1))
            .SetSprite(GetSprite(hero->GetIconName()));
}

} // namespace lantern
