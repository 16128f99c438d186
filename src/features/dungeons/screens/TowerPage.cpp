/*
 * Lists a tower's floors with the highest on top. OnCreate sizes the list from the tables once;
 * Refresh updates the rows and scrolls when the page opens or the next floor has changed.
 */
#include "features/dungeons/screens/TowerPage.h"

#include "engine/ui/RecyclingList.h"
#include "features/dungeons/screens/LadderStageView.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

void TowerPage::OnCreate()
{
    m_count = static_cast<int>(m_ladder.type == BattleType::TOWER ? Tables().GetTowerRows().size()
                                                                  : Tables().GetTowerCharRows().size());
    m_floors = &Find<RecyclingList>("DynamicScroll/Scroll View");
    // Item 0 is the top floor: of 100 floors it shows index 99.
    m_floors->SetOnUpdateItem([this](SceneObject& row, int index) { ShowFloor(row, m_count - 1 - index); });
    m_floors->SetItemCount(m_count);
}

// Centres the next floor, between the one above it and the last one that was cleared.
void TowerPage::Refresh(ListScroll scroll)
{
    m_floors->Refresh();
    // Aims one row above the next floor. Of 100 floors with index 10 next, item 88 is index 11,
    // followed by 10 and 9. With the top floor next, -1 is clamped to 0.
    if (ScrollsTo(m_ladder.getNext(), scroll))
        m_floors->ScrollToItem(std::clamp(m_count - 2 - m_ladder.getNext(), 0, m_count - 1));
}

void TowerPage::ShowFloor(SceneObject& row, int floor) const
{
    const bool bCleared = floor < m_ladder.getNext();
    FindWidget<Text>(row, "Btn/Text").SetText(GetFloorName(floor));
    FindChild(row, "Btn/Foes").SetActive(!bCleared);
    FindChild(row, "Btn/Clear").SetActive(bCleared);
    // Bound anew with each update, because the row may now stand for a different floor. A tap
    // opens locked floors too; their screen decides whether they can be entered.
    FindChild(row, "Btn").GetOrAddComponent<Button>().SetOnClick([this, floor] { m_ladder.open(floor); });
}

} // namespace lantern
