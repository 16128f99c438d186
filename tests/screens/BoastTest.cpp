// Telling the world chat of a record.
#include "features/dungeons/screens/UIPopupBoast.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "features/social/ChatData.h"
#include "GameFixture.h"

#include <algorithm>

namespace lantern {
namespace {

using BoastTest = GameFixture;

TEST_F(BoastTest, SharingARecordPostsItAndClosesTheDungeonScreen)
{
    SignInAsGuest();
    Cloud().SetNickNameAsync("Juniper7", 0).Forget();
    RunFor(1);
    Open<UIPopupDungeon>();
    const auto* boast = Open<UIPopupBoast>("40 monsters");
    boast->Find<Button>("BtnOk").OnClick();
    RunFor(1);
    const auto& told = Player().Chat().GetChannel(ChatChannelType::WORLD).back(); // from the chat's document
    EXPECT_EQ(told.text, "40 monsters");
    EXPECT_EQ(told.type, ChatSystemType::TOUCH_DUNGEON);
    EXPECT_EQ(Opened<UIPopupBoast>(), nullptr);
    EXPECT_EQ(Opened<UIPopupDungeon>(), nullptr);
}

} // namespace
} // namespace lantern
