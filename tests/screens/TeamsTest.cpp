// Putting the global arena's teams together, the way a player does it.
#include "core/constants/Party.h"
#include "engine/ui/PointerInput.h"
#include "features/arena/screens/UIPopupCharArenaGlobal.h"
#include "features/arena/screens/UIPopupCharArenaGlobalDeckChange.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/UIPopupChar.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "GameFixture.h"
#include "player/CharDeck.h"

#include <fmt/format.h>

namespace lantern {
namespace {

class TeamsTest : public GameFixture
{
protected:
    static void Tap(const View& screen, const std::string& path) { screen.Find<Button>(path).OnClick(); }
    static void Tap(const std::string& path) { Tap(*Opened<UIPopupCharArenaGlobal>(), path); }

    // On the hero's own screen, then on a place of the team that is shown.
    static void Place(int charId, int slot)
    {
        const auto* hero = Open<UIPopupCharView>(*Player().Characters().GetCharacter(charId));
        Tap(*hero, "ButtonInfo/btnEquip");
        Tap(fmt::format("MainTab1/Equip/Point/UIPopupCharPointItem ({})", slot + 1));
    }
};

TEST_F(TeamsTest, AHeroFightsInOneTeamAndEveryTeamHasALeader)
{
    SignInAsGuest();
    CharDeck& teams = Player().ArenaGlobalDeck(); // one hero in each: 40001, 40002, 40003
    Open<UIPopupCharArenaGlobal>(DeckKind::ARENA_GLOBAL);
    Place(40002, 7); // refused: the old team would be empty
    EXPECT_EQ(teams.FindDeckOf(40002), 1);

    Place(40004, 7);
    EXPECT_EQ(teams.FindDeckOf(40004), 0);
    Tap("TabMain/Tab2");
    Place(40004, 0); // in place of 40002
    EXPECT_EQ(teams.FindDeckOf(40004), 1);
    EXPECT_EQ(teams.FindDeckOf(40002), -1);
    EXPECT_EQ(teams.GetMainChar(1), 40004);
    Place(40002, 1);
    Tap("TabMain/Tab3");
    Place(40004, 1);
    EXPECT_EQ(teams.GetMainChar(1), 40002);

    // A full team takes no more heroes, and the hero stays in the old one.
    Tap("TabMain/Tab1");
    for (int slot = 10; teams.CountFilledSlots(0) < GameConstants::DeckMemberLimit; ++slot)
        teams.GetDeck(0).SetSlot(slot, 40101 + slot);
    Place(40004, 24);
    EXPECT_EQ(teams.FindDeckOf(40004), 2);
    teams.GetDeck(0).ClearExceptMain();

    // The first and the third change places, and so it is saved.
    Opened<UIPopupCharArenaGlobal>()->Refresh();
    Tap("MainTab1/Equip/btnChange");
    Tap(*Opened<UIPopupCharArenaGlobalDeckChange>(), "BtnTeam2");
    Tap(*Opened<UIPopupCharArenaGlobalDeckChange>(), "BtnOK");
    Opened<UIPopupCharArenaGlobal>()->OnClickEsc();
    RunFor(1);
    teams.Init();
    SignInAsGuest();
    EXPECT_EQ(teams.CountFilledSlots(0), 2);
    EXPECT_EQ(teams.GetMainChar(0), 40003);
    EXPECT_EQ(teams.GetMainChar(2), 40001);
}

// Sixteen heroes in three rows: each is tapped on the head, which those in front leave free.
TEST_F(TeamsTest, TapOpensTheHeroDrawnThere)
{
    const auto* screen = Open<UIPopupChar>();
    RunFor(1);
    const Deck& party = Player().Characters().GetCurrentDeck();
    int tapped = 0;
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const int charId = party.GetSlots()[static_cast<size_t>(slot)];
        if (charId <= 0)
            continue;
        const SceneObject& figure = screen->Find(fmt::format("MainTab1/Equip/Char/Char/{}", slot));
        const Vec2 head = figure.GetTransform().Apply({0, 1.5f});
        PointerInput::Get().Press(head);
        PointerInput::Get().Release(head);
        auto* opened = Opened<UIPopupCharView>();
        ASSERT_TRUE(opened) << slot;
        EXPECT_EQ(UIPopupCharView::FindHero().GetId(), charId) << slot;
        opened->OnClickEsc();
        RunFor(0.5);
        ++tapped;
    }
    EXPECT_EQ(tapped, GameConstants::TeamUnitCount);
}

} // namespace
} // namespace lantern
