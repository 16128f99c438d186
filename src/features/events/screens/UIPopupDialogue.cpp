/*
 * Shows a line of dialogue with an optional portrait and holds the battle meanwhile. The two Reset
 * methods pick text and image from the current guide or story step and pass them to Show, which
 * takes the hold; OnHide releases it.
 */
#include "features/events/screens/UIPopupDialogue.h"

#include "battle/BattleModeManager.h"
#include "core/GameNumber.h"
#include "features/events/GuideProgress.h"
#include "features/events/StoryProgress.h"
#include "features/lobby/screens/UILobby.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/QuestRows.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuide);
LANTERN_SCREEN(UIPopupStory);

void UIPopupGuide::Reset()
{
    const GuideRow& row = Player().Guide().GetCurrent().GetRow();
    Show(row.GetStoryText(), row.GetStoryImage());
}

void UIPopupStory::Reset()
{
    // Without a current story step nothing is shown and the battle isn't held.
    if (const StoryStepState* step = Player().Story().GetCurrent())
        Show(step->GetRow().GetStoryText(), step->GetRow().GetStoryImage());
}

void UIPopupDialogue::Show(int text, int image)
{
    BattleModeManager::Get().SetBattleHeld(true);
    for (const TeamSide side : EnumMembers<TeamSide>())
        BattleModeManager::Get().GetTeam(side).SetStateAlive(AnimState::IDLE);
    SetText("Box/Text",
            GameUtil::Format(GetText(text), Player().Profile().GetNickName())); // some texts contain the name
    // An image number of 0 or less means no portrait; 3 loads the sprite "Story3".
    SetShown("Char", image > 0);
    if (image > 0)
        Find<Image>("Char").SetSprite(GetSprite(fmt::format("Story{}", image)));
}

void UIPopupDialogue::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    // The cast gives null if the lobby isn't a UILobby or there is none, and then the hint is
    // skipped.
    if (auto* lobby = dynamic_cast<UILobby*>(UIManager::Instance().GetLobby()))
        lobby->PointAtTask();
}

void UIPopupDialogue::OnHide()
{
    BattleModeManager::Get().SetBattleHeld(false);
}

} // namespace lantern
