// Screens of a single stage of the towers and the adventure: its enemies, its rewards, and the button to enter it.
#pragma once

#include "features/dungeons/screens/StageLadder.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class LadderStageView : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(int index);
    void Refresh() override { Reset(m_index); }
    void OnClickEnter();

protected:
    explicit LadderStageView(BattleType type) : m_ladder(GetStageLadder(type)) {}
    virtual void ShowStage(int index) = 0; // the parts that differ between the screens

    const StageLadder& m_ladder;

private:
    int m_index = 0;
};

class UIPopupTowerView : public LadderStageView
{
public:
    UIPopupTowerView() : LadderStageView(BattleType::TOWER) {}

protected:
    void ShowStage(int index) override;
};

class UIPopupTowerCharView : public LadderStageView
{
public:
    UIPopupTowerCharView() : LadderStageView(BattleType::TOWER_CHAR) {}

protected:
    void ShowStage(int index) override;
};

// A chapter of ten stages.
class UIPopupAdventureView : public LadderStageView
{
public:
    UIPopupAdventureView() : LadderStageView(BattleType::ADVENTURE) {}
    void OnCreate() override;

protected:
    void ShowStage(int index) override;

private:
    int m_chapter = 0;
};

std::string GetFloorName(int index); // "13 F", in the player's language

} // namespace lantern
