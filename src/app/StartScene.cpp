#include "app/StartScene.h"

#include "app/GameHost.h"
#include "battle/PlayerBattleHost.h"
#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "cloud/NameClaims.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "core/GameOptions.h"
#include "engine/documents/DocumentDatabase.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "player/PlayerFile.h"
#include "ui/GameManager.h"
#include "ui/ObjectManager.h"
#include "ui/SignIn.h"

namespace lantern {

namespace {

constexpr ServerType Server = ServerType::GLO2;

// Imports a player from a file, past the access rules, which would refuse progress that wasn't earned. If the name is
// taken, the default one replaces it.
void ImportPlayer(const std::string& userId, Document document)
{
    DocumentDatabase world(GetWorldFile(), MakeGameWorld());
    world.Write([&](DocumentTransaction& documents) {
        Document& profile = document.Map(PlayerField::Profile);
        const std::string name = GetNickName(document);
        const DocumentReference claim{std::string(Collections::NickName), userId + GetServerSuffix(Server)};
        if (IsNameTaken(documents, NickNames, name, claim.id))
            profile.Set(PlayerField::NickName, GameConstants::DefaultNickName);
        else
            documents.Merge(claim, MakeNickNameClaim(userId, name));
        documents.Merge({OfServer(Collections::User, Server), userId}, document);
    });
}

// Signs in as a guest with this player's progress, past the questions of the title.
Task<> PlayAs(Document document)
{
    GameOptions::Instance().SetTerms(true);
    SignIn::Instance().SaveServer(Server);
    const std::string userId = co_await SignIn::Instance().SignInAsync(LoginType::GUEST);
    document.Set(PlayerField::UserId, userId);
    ImportPlayer(userId, std::move(document));
    co_await Cloud().LoadPlayerAsync(userId, LoginType::GUEST, Server);
}

} // namespace

void StartScene::OnStart()
{
    static GameHost host(Cloud());
    static PlayerBattleHost battle(Player());
    GameManager::Instance().Init(host, battle);
    if (m_player.empty())
        GameManager::Instance().ChangeGameScene(GameScene::TITLE);
    else
        PlayAs(ReadPlayerFile(m_player)).Forget();
}

void StartScene::OnUpdate()
{
    GameManager::Instance().Tick();
}

void StartScene::OnPause(bool paused)
{
    GameManager::Instance().OnPause(paused);
}

void StartScene::OnQuit()
{
    ObjectManager::Instance().Clear(); // screens restore what they have changed, which needs the rest of the game
    Cloud().Close();
}

} // namespace lantern
