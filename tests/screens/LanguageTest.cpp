// Changing the language in the running game has the same result as starting with it.
#include "core/GameOptions.h"
#include "engine/script/SceneSearch.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/LadderStageView.h"
#include "features/dungeons/TowerProgress.h"
#include "GameFixture.h"
#include "ui/ScreenClasses.h"

#include <algorithm>
#include <regex>
#include <set>

namespace lantern {
namespace {

using Texts = std::set<std::string>;

class LanguageTest : public GameFixture
{
protected:
    void TearDown() override
    {
        GameOptions::Instance().SetLanguage(LanguageType::ENG);
        GameFixture::TearDown();
    }
};

// Adds the texts of the object and its descendants, hidden or not, that contain a word in Latin letters.
void FindLatin(const SceneObject& object, Texts& found)
{
    static const std::regex tags("<[^>]*>");
    static const std::regex words("[A-Za-z][a-z]{2}");
    if (const Text* text = object.GetComponent<Text>())
        if (const std::string shown = std::regex_replace(text->GetText(), tags, ""); std::regex_search(shown, words))
            found.insert(object.GetName() + ": " + shown);
    for (const auto& child : object.GetChildren())
        FindLatin(*child, found);
}

// Opens every screen, one after the other.
Texts LookAtEverything()
{
    Texts found;
    for (const ScreenClass* screen : GetScreenClasses())
        if (const auto id = ParseEnum<PopupId>(screen->name); id && screen->reset) {
            UIManager::Instance().OpenScreen(*id);
            FindLatin(Scene::Get().GetRoot(), found);
            UIManager::Instance().CloseScreens();
        }
    return found;
}

TEST_F(LanguageTest, NoTextStaysInThePreviousLanguage)
{
    const auto begin = [this] {
        GameManager::Instance().ReStart();
        LoadPlayer(Player(), late);
        Player().SetLoaded(true);
        host.EnterLobby();
        return LookAtEverything();
    };
    EXPECT_GT(begin().size(), 500u);
    GameOptions::Instance().SetLanguage(LanguageType::KOR);
    const Texts changed = begin();

    GameFixture::TearDown();
    GameFixture::SetUp();
    const Texts begun = begin();
    Texts left;
    std::ranges::set_difference(changed, begun, std::inserter(left, left.end()));
    EXPECT_EQ(left, Texts());
}

TEST_F(LanguageTest, NumbersOfFloorsAndAscensionsFollowWordOrder)
{
    struct Case
    {
        LanguageType language;
        const char* floor;
        const char* ascension;
    };
    for (const auto& [language, floor, ascension] :
         {Case{LanguageType::ENG, "42 F", "Ascension 1"}, Case{LanguageType::Spanish, "Piso 42", "Ascensión 1"},
          Case{LanguageType::KOR, "42층", "초월 1단계"}}) {
        SCOPED_TRACE(EnumName(language));
        GameOptions::Instance().SetLanguage(language);
        GameFixture::TearDown();
        GameFixture::SetUp();
        Player().Tower().SetIndex(41);
        UIManager& ui = UIManager::Instance();
        ui.OpenScreen(PopupId::UIPopupCharPotential);
        EXPECT_TRUE(IsTextShown(ascension));
        ui.CloseScreens();
        Open<UIPopupTowerView>(Player().Tower().GetIndex());
        EXPECT_TRUE(IsTextShown(floor));
        ui.CloseScreens();
        EXPECT_FALSE(IsTextShown(floor));
        EnterBattleAsync(BattleType::TOWER).Forget();
        RunFor(0.5);
        EXPECT_TRUE(IsTextShown(floor));
    }
}

} // namespace
} // namespace lantern
