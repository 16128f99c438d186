// The quests of one kind, and the button that claims what all of them pay. It drives these parts of any screen or page
// that has them:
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
