// A world whose three players, Ann, Bob and Eve, write documents directly, to test the access rules.
#pragma once

#include "../documents/StoreFixture.h"
#include "cloud/Collections.h"
#include "cloud/NameClaims.h"
#include "cloud/WorldStore.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "engine/documents/DatabaseWorld.h"
#include "features/guild/GuildInfo.h"
#include "tables/TableManager.h"

#include <functional>
#include <optional>
#include <string>

namespace lantern {

#define ALLOWED(...) EXPECT_EQ(__VA_ARGS__, "")
#define REFUSED(...) EXPECT_NE(__VA_ARGS__, "")

class RulesTest : public testing::Test
{
protected:
    struct Player
    {
        std::string id;
        std::string session;
        std::string name;
    };
    using Work = std::function<void(DocumentTransaction&)>;

    static void SetUpTestSuite() { Tables().Load(LanguageType::ENG); }

    RulesTest()
    {
        for (Player* player : {&ann, &bob, &eve}) {
            world.UseAccounts([&](AccountRegister& accounts) {
                const auto session = accounts.SignIn({CredentialKind::Guest, MakeUserId()});
                player->id = session->userId;
                player->session = session->token;
            });
            ALLOWED(Merge(*player, GetUser(*player), {{"AAUserData", Document{{"NickName", "No Name"}}}}));
        }
        ALLOWED(Name(ann, "Ann"));
        ALLOWED(Name(bob, "Bob"));
    }
    ~RulesTest() override { Clock::Get().SetUtcNow(start); }

    // Why it was refused; an empty text when it was not.
    std::string Write(const Player& player, const Work& work)
    {
        try {
            world.Write(player.session, work, Durability::ProcessEnd);
            return "";
        } catch (const AccessDenied& refusal) {
            return refusal.what();
        }
    }
    std::string Merge(const Player& player, const DocumentReference& document, const Document& fields)
    {
        return Write(player, [&](DocumentTransaction& documents) { documents.Merge(document, fields); });
    }
    std::string Remove(const Player& player, const DocumentReference& document)
    {
        return Write(player, [&](DocumentTransaction& documents) { documents.Remove(document); });
    }
    // The document as the player sees it; none if access is denied.
    std::optional<Document> Read(const Player& player, const DocumentReference& document)
    {
        std::optional<Document> seen;
        try {
            world.Read(player.session, [&](DocumentReader& documents) { seen = documents.Get(document).data; });
        } catch (const AccessDenied&) {
        }
        return seen;
    }
    void AsOperator(const Work& work) { DocumentDatabase(file, MakeWorldWithoutBots()).Write(work); }
    void AsOperator(const DocumentReference& document, const Document& fields)
    {
        AsOperator([&](DocumentTransaction& documents) { documents.Merge(document, fields); });
    }
    void LetPass(std::chrono::milliseconds time) { Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time); }

    static DocumentReference GetUser(const Player& player) { return {"2User", player.id}; }

    // Like an unmodified client: claims the name and sets it in one transaction.
    std::string Name(Player& player, const std::string& name)
    {
        const std::string refusal = Write(player, [&](DocumentTransaction& documents) {
            documents.Merge({"3NickName", player.id}, MakeNickNameClaim(player.id, name));
            documents.Merge(GetUser(player), {{"AAUserData", Document{{"NickName", name}}}});
        });
        if (refusal.empty())
            player.name = name;
        return refusal;
    }

    const UtcTime start = Clock::Get().GetUtcNow();
    const TestFolder folder;
    const std::filesystem::path file = folder.path / "world.db";
    DatabaseWorld world{file, MakeWorldWithoutBots()};
    const Player nobody;
    Player ann, bob, eve{.name = "No Name"};
};

} // namespace lantern
