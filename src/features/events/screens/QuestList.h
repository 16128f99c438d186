// The quests of one type, and the button to claim all their rewards. Can be added to any screen or page whose layout
// has these parts:
//
//     m_quests = &GetObject().AddComponent<QuestList>();
//     m_quests->Reset(QuestType::DAY, ListScroll::ToStart);
#pragma once

#include "core/FeatureTypes.h"
#include "features/events/screens/UIPopupQuestItem.h"
#include "ui/shared/RowList.h"

namespace lantern {

class QuestList : public View
{
public:
    void Reset(QuestType type, ListScroll scroll);

    void OnCreate() override;

private:
    Task<> OnClickAll();

    QuestType m_eType = QuestType::NONE;
    RowList<UIPopupQuestItem> m_quests;
};

} // namespace lantern
