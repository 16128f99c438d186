#include "features/dungeons/screens/AdventurePage.h"

#include "core/constants/Dungeons.h"
#include "core/TextId.h"
#include "engine/ui/RecyclingList.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/screens/Climb.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr int LampsInBend = 8; // there and back

void OnClickChapter(int chapter)
{
    const int current = Player().Adventure().GetChapter();
    if (chapter != current)
        return ShowMessage(chapter < current ? TextId::AlreadyCleared : TextId::ClearEarlierFirst);
    GetClimb(BattleType::ADVENTURE).open(Player().Adventure().GetIndex());
}

} // namespace

void AdventurePage::OnCreate()
{
    m_road = &Find<RecyclingList>("Scroll View");
    m_road->SetOnUpdateItem([this](SceneObject& bend, int index) { ShowBend(bend, index); });
    m_road->SetItemCount(GameConstants::AdventureChapterCount / LampsInBend);
}

void AdventurePage::Reset(ListScroll /*scroll*/)
{
    m_road->Refresh();
    m_road->ScrollToItem(Player().Adventure().GetChapter() / LampsInBend);
}

void AdventurePage::ShowBend(SceneObject& bend, int index) const
{
    const int current = Player().Adventure().GetChapter();
    for (int lamp = 0; lamp < LampsInBend; ++lamp) {
        const int chapter = index * LampsInBend + lamp;
        SceneObject& item = FindChild(bend, fmt::format("UIPopupAdventureItem ({})", lamp + 1));
        FindWidget<Text>(item, "TextName").SetText(fmt::format("EP.{:02}", chapter + 1));
        FindChild(item, "Clear").SetActive(chapter < current);
        FindChild(item, "Bg").SetActive(chapter >= current);
        FindChild(item, "Point").SetActive(chapter == current);
        item.GetOrAddComponent<Button>().SetOnClick([chapter] { OnClickChapter(chapter); });
    }
    if (const OwnedCharacter* hero = Player().Characters().GetCharacter(Player().Profile().GetProfileId()))
        FindWidget<Image>(bend, fmt::format("UIPopupAdventureItem ({})/Point/Icon", current % LampsInBend + 1))
            .SetSprite(GetSprite(hero->GetIconName()));
}

} // namespace lantern
