#include "features/characters/screens/UIPopupChar.h"

#include "battle/BattleModeManager.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/CharCollectionPage.h"
#include "features/characters/screens/CharPartyPage.h"
#include "features/pets/PetCollection.h"
#include "features/pets/screens/PetPage.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupChar);

namespace {

enum Page
{
    Party,
    Pets,
    Collection
};

constexpr std::array Pages = {
    PageRow{.make = MakePage<CharPartyPage>, .hasNotification = [] { return Player().Characters().CanTranscendAny(); }},
    PageRow{.make = MakePage<PetPage>,
            .stage = GameConstants::PetUnlockStage,
            .hasNotification = [] { return Player().Pets().CanTranscendAny(); }},
    PageRow{.make = MakePage<CharCollectionPage>,
            .hasNotification = [] { return Player().Characters().HasAnyCollectionReward(); }},
};

} // namespace

void UIPopupChar::OnCreate()
{
    CreatePages({.page = "MainTab{}", .button = "TabMain/Tab{}"}, Pages);
}

void UIPopupChar::Reset()
{
    OpenPage(Party);
}

void UIPopupChar::ShowFrame(int page)
{
    const double power = BattleModeManager::Get().GetTeam(TeamSide::PLAYER).GetPower();
    SetShown("Power", page != Collection);
    SetText("Power/TextAtk",
            fmt::format("<color=cyan>{}</color> {}", GetText(TextId::PartyPower), GameUtil::FormatBigNumber(power)));
}

void UIPopupChar::OnClickEsc()
{
    TabbedScreen::OnClickEsc();
    if (auto* party = Find("MainTab1").GetComponent<CharPartyPage>())
        party->SaveChanges();
}

} // namespace lantern
