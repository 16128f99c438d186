#include "features/dungeons/screens/TowerPage.h"

#include "engine/ui/RecyclingList.h"
#include "features/dungeons/screens/ClimbView.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

void TowerPage::OnCreate()
{
    m_count = static_cast<int>(m_climb.type == BattleType::TOWER ? Tables().GetTowerRows().size()
                                                                 : Tables().GetTowerCharRows().size());
    m_floors = &Find<RecyclingList>("DynamicScroll/Scroll View");
    m_floors->SetOnUpdateItem([this](SceneObject& row, int index) { ShowFloor(row, m_count - 1 - index); });
    m_floors->SetItemCount(m_count);
}

// The next floor stands in the middle, between the one above and the last one that was cleared.
void TowerPage::Reset(ListScroll /*scroll*/)
{
    m_floors->Refresh();
    m_floors->ScrollToItem(std::clamp(m_count - 2 - m_climb.getNext(), 0, m_count - 1));
}

void TowerPage::ShowFloor(SceneObject& row, int floor) const
{
    const bool bCleared = floor < m_climb.getNext();
    FindWidget<Text>(row, "Btn/Text").SetText(GetFloorName(floor));
    FindChild(row, "Btn/Foes").SetActive(!bCleared);
    FindChild(row, "Btn/Clear").SetActive(bCleared);
    FindChild(row, "Btn").GetOrAddComponent<Button>().SetOnClick([this, floor] { m_climb.open(floor); });
}

} // namespace lantern
