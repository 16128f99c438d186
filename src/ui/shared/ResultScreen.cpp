#include "ui/shared/ResultScreen.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/MainScreen.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

// Hides the lobby and the effects, so that only the party is visible behind the result.
void ShowOnlyParty(bool bOnlyParty)
{
    if (!BattleDisplay::HasInstance())
        return; // the game is closing
    UIManager& ui = UIManager::Instance();
    const float opacity = bOnlyParty ? 0 : 1;
    BattleDisplay::Instance().GetCamera().SetLookingUp(bOnlyParty);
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
    constexpr double CloseDelay = 3;
    m_eType = result.outcome.type;
    m_bSweep = bSweep;
    Show(result);
    if (StartsNextMatch() && UIManager::Instance().GetPopupCount() > 1)
        GetObject().MoveToSibling(0); // behind open screens, so that automatic matches don't interrupt the player
    BeginCountdown(CloseDelay);
}

bool ResultScreen::StartsNextMatch() const
{
    return !m_bSweep && IsAuto();
}

// Behind it is the party, or a dimmed screen if one is open.
void ResultScreen::OnUpdate()
{
    const bool bOverScreen = !StartsNextMatch() && UIManager::Instance().GetPopupCount() > 1;
    SetShown("Background/Dim", bOverScreen);
    ShowOnlyParty(!bOverScreen);
    if (StartsNextMatch() ||
        !UIManager::Instance().GetOpenPopup(PopupId::UIPopupConfirm)) // the countdown waits while a message is open
        TimedScreen::OnUpdate();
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
        PlayWinAnimation();
}

void ResultScreen::PlayWinAnimation() const
{
    if (m_bSweep)
        return;
    BattleTeam& party = BattleModeManager::Get().GetTeam(TeamSide::PLAYER);
    party.PlaceFormation(party.GetLeader().GetPosition()); // they have spread in the fight
    party.SetStateAlive(AnimState::WIN);
}

void ResultScreen::OnHide()
{
    ShowOnlyParty(false);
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
    if (IsDungeonComplete() || (!IsAuto() && ui.GetPopupCount() > 0))
        return;
    ui.OpenBehind([&] {
        if (UIPopupBase* dungeon = ui.LoadScreen(GetDungeonScreen()))
            dungeon->Refresh(); // keeps its page
        ReturnToDungeon(m_eType);
        ui.ShowScreenFadeDark(1);
    });
}

} // namespace lantern
