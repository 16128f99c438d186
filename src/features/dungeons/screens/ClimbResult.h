// How a stage of a tower or of the adventure ended. The next one may follow by itself.
#pragma once

#include "features/dungeons/screens/Climb.h"
#include "ui/shared/ResultScreen.h"

namespace lantern {

class ClimbResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override { return m_climb->option.IsOn(); }
    bool IsOver() const override { return !m_climb->findStage(m_climb->getNext()).rewards; }

private:
    const ClimbInfo* m_climb = nullptr;
};

class UIPopupTowerResult : public ClimbResult
{
};
class UIPopupTowerCharResult : public ClimbResult
{
};
class UIPopupAdventureResult : public ClimbResult
{
};

} // namespace lantern
