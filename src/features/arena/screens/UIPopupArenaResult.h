// The result of a duel: the new rating after an arena match, the reward after a trial.
#pragma once

#include "ui/shared/AutoButton.h"
#include "ui/shared/ResultScreen.h"

namespace lantern {

struct ArenaInfo;

class UIPopupArenaResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override;

private:
    void ShowTrial(const BattleResult& result) const;
    void ShowArena(const BattleResult& result) const;

    const ArenaInfo* m_arena = nullptr; // none after a trial
};

} // namespace lantern
