// A stage of a tower or of the adventure: its enemies, what it gives, and the way in.
#pragma once

#include "features/dungeons/screens/Climb.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class ClimbView : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(int index);
    void OnClickEnter();

protected:
    explicit ClimbView(BattleType type) : m_climb(GetClimb(type)) {}
    virtual void ShowStage(int index) = 0; // what only this kind has

    const ClimbInfo& m_climb;

private:
    int m_index = 0;
};

class UIPopupTowerView : public ClimbView
{
public:
    UIPopupTowerView() : ClimbView(BattleType::TOWER) {}

protected:
    void ShowStage(int index) override;
};

class UIPopupTowerCharView : public ClimbView
{
public:
    UIPopupTowerCharView() : ClimbView(BattleType::TOWER_CHAR) {}

protected:
    void ShowStage(int index) override;
};

// A chapter of ten stages.
class UIPopupAdventureView : public ClimbView
{
public:
    UIPopupAdventureView() : ClimbView(BattleType::ADVENTURE) {}
    void OnCreate() override;

protected:
    void ShowStage(int index) override;

private:
    int m_chapter = 0;
};

std::string GetFloorName(int index); // "13 F"

} // namespace lantern
