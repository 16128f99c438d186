// How a duel ended: in one of the arenas with the new rating, in a trial with its reward.
#pragma once

#include "ui/shared/AutoButton.h"
#include "ui/shared/ResultScreen.h"

namespace lantern {

struct ArenaLook;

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

    const ArenaLook* m_arena = nullptr; // none after a trial
};

} // namespace lantern
