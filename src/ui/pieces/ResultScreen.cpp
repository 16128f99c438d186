#include "ui/pieces/ResultScreen.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/MainScreen.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

// Only the party is to be seen then, below the result: nothing else that lies over the battle.
void ShowPartyAlone(bool bAlone)
{
    UIManager& ui = UIManager::Instance();
    const float opacity = bAlone ? 0 : 1;
    if (BattleDisplay::HasInstance())
        BattleDisplay::Instance().GetCamera().SetLookingUp(bAlone);
    ui.GetTfUIEffect().SetOpacity(opacity);
    if (MainScreen* lobby = ui.GetLobby())
        lobby->GetObject().SetOpacity(opacity);
}

} // namespace

void ShowResult(const BattleResult& result, bool bSweep)
{
    const PopupId id = GetBattleTypeInfo(result.outcome.type).result;
    if (auto* screen = dynamic_cast<ResultScreen*>(UIManager::Instance().LoadScreen(id)))
        screen->Reset(result, bSweep);
    else if (!bSweep)
        BattleModeManager::Get().LeaveBattle();
}

TextId GetDefeatText()
{
    return BattleModeManager::Get().IsTimeUp() ? TextId::TimeIsUp : TextId::Defeat;
}

void ResultScreen::Reset(const BattleResult& result, bool bSweep)
{
    constexpr double Seconds = 3;
    m_eType = result.outcome.type;
    m_bSweep = bSweep;
    SetShown("Background/Dim", bSweep); // there is a screen below, in place of the battle
    if (!bSweep)
        ShowPartyAlone(true);
    Show(result);
    BeginCountdown(Seconds);
}

void ResultScreen::ShowVictory(bool bWin) const
{
    SetShown("TitleWin", bWin);
    SetShown("TitleLose", !bWin);
    SetText("TitleLose/Text", GetText(GetDefeatText()));
    SetShown("Background/Rays", bWin);
    SetShown("Background/Petals", bWin);
    PlaySound(bWin ? SoundId::UI_RESULT_WIN : SoundId::UI_RESULT_LOSE);
    if (bWin)
        Cheer();
}

void ResultScreen::Cheer() const
{
    if (m_bSweep)
        return;
    BattleTeam& party = BattleModeManager::Get().GetTeam(TeamSide::PLAYER);
    party.PlaceFormation(party.GetLeader().GetPosition()); // wherever the fight has led them
    party.SetStateAlive(AnimState::WIN);
}

void ResultScreen::OnHide()
{
    ShowPartyAlone(false);
}

void ResultScreen::PlaySound(SoundId sound) const
{
    if (!m_bSweep)
        SoundService::Instance().PlaySound(sound);
}

void ResultScreen::OnClickEsc()
{
    TimedScreen::OnClickEsc();
    if (m_bSweep)
        return;
    BattleModeManager::Get().LeaveBattle();
    UIManager& ui = UIManager::Instance();
    if (IsOver() || (!IsAuto() && ui.GetPopupCount() > 0))
        return;
    if (UIPopupBase* origin = ui.LoadScreen(GetOrigin()))
        origin->Refresh(); // as it was left
    ReturnToDungeon(m_eType);
    ui.ShowScreenFadeDark(1);
}

} // namespace lantern
