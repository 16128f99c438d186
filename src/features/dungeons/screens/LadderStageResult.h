// Result screens of the stage ladders: the towers and the adventure. With "auto" on, the next stage starts by itself.
#pragma once

#include "features/dungeons/screens/StageLadder.h"
#include "ui/shared/ResultScreen.h"

namespace lantern {

class LadderStageResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override { return m_ladder->autoOption.IsOn(); }
    bool IsDungeonComplete() const override { return !m_ladder->findStage(m_ladder->getNext()).rewards; }

private:
    const StageLadder* m_ladder = nullptr;
};

class UIPopupTowerResult : public LadderStageResult
{
};
class UIPopupTowerCharResult : public LadderStageResult
{
};
class UIPopupAdventureResult : public LadderStageResult
{
};

} // namespace lantern
