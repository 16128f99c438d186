// The page of another player: heroes in order, without impossible ones.
#include "features/social/screens/UIPopupUserInfo.h"
#include "GameFixture.h"

namespace lantern {
namespace {

class UserInfoTest : public GameFixture
{
protected:
    static std::string GetText(std::string_view path) { return Opened<UIPopupUserInfo>()->Find<Text>(path).GetText(); }
    static std::vector<std::string> GetCards()
    {
        std::vector<std::string> levels;
        for (const auto& card : Opened<UIPopupUserInfo>()->Find("MainTab1/Scroll View/Viewport/Content").GetChildren())
            if (card->IsActiveSelf())
                levels.push_back(card->Find("TextLevel")->GetComponent<Text>()->GetText());
        return levels;
    }
};

TEST_F(UserInfoTest, PartyIsSortedByLevel)
{
    const auto hero = [](int level) { return Document{{"Level", level}, {"Transcend", 3}}; };
    const auto place = [](int charId) { return Document{{"ID", charId}}; };
    const Document party{{"0", place(40001)}, {"7", place(40401)},  {"8", place(40001)}, // stands there twice
                         {"9", place(41000)}, {"99", place(40002)}, {"10", "nobody"}};   // a monster, no place, no hero
    const Document user{
        {"AAUserData", Document{{"NickName", "Haneul"}, {"Level", 12}, {"StageBest", 34}, {"DeckID", 2}}},
        {"Guild", Document{{"GuildName", "Night Owls"}, {"JoinState", 2}}}, // only asks to join
        {"CharDeck", Document{{"2", party}}},
        {"Char", Document{{"40001", hero(80)}, {"40401", hero(120)}, {"40002", hero(500)}}}};
    Open<UIPopupUserInfo>(user, ServerType::KOR1);
    EXPECT_EQ(GetText("Info/TextName"), "Haneul");
    EXPECT_EQ(GetText("Info/TextGuild"), "");
    EXPECT_EQ(GetCards(), (std::vector<std::string>{"Lv.120", "Lv.80"}));

    Open<UIPopupUserInfo>(Document(), ServerType::KOR1);
    EXPECT_TRUE(GetCards().empty());
}

} // namespace
} // namespace lantern
