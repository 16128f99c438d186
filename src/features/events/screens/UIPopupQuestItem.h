// One quest in a list: progress, rewards, and the button to claim them.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/UIGoodsItem.h"

#include <array>

namespace lantern {

class QuestProgress;

class UIPopupQuestItem : public View
{
public:
    void Reset(QuestProgress& quest);

    void OnCreate() override;

private:
    void ShowRewards();
    Task<> OnClickReceive();

    QuestProgress* m_quest = nullptr;
    std::array<UIGoodsItem*, 2> m_rewards{};
};

} // namespace lantern
