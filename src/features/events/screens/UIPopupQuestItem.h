// One quest in a list: progress, rewards, and the button to claim them.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/UIGoodsItem.h"

#include <array>
#include <cstdint>

namespace lantern {

class QuestProgress;

class UIPopupQuestItem : public View
{
public:
    void Reset(QuestProgress& quest);

    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowRewards();
    void ShowProgress();
    Task<> OnClickReceive();

    QuestProgress* m_quest = nullptr;
    std::int64_t m_shownProgress = 0;
    std::array<UIGoodsItem*, 2> m_rewards{};
    Text* m_barText = nullptr;
    Image* m_gauge = nullptr;
};

} // namespace lantern
