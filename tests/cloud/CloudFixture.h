// Clients of one world, each with its own player and store, and a host that records what the screen would show.
#pragma once

#include "../documents/TestStore.h"
#include "cloud/AccessRules.h"
#include "cloud/CloudStoreService.h"
#include "cloud/Collections.h"
#include "core/constants/Social.h"
#include "core/GameOptions.h"
#include "core/Random.h"
#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/documents/DocumentDatabase.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/dungeons/DungeonDataSet.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"
#include "tables/TableManager.h"

#include <fmt/format.h>
#include <functional>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <vector>

namespace lantern {

class RecordingCloudHost : public CloudHost
{
public:
    using CloudHost::CloudHost;

    void ShowBlockNetwork(bool bShow, NetworkOpKind) override
    {
        blockCount += bShow ? 1 : -1;
        wasBlocked |= bShow;
    }
    void RestartWithMessage(NetworkErrorKind error) override { errors.push_back(error); }
    void ShowPopupOK(std::string text) override { boxes.push_back(std::move(text)); }
    void ShowQuitMessage(std::string text) override { boxes.push_back(std::move(text)); }
    void ShowPopupVersionUpdate(std::string text) override { boxes.push_back(std::move(text)); }
    void ShowPopupBlockUser() override { boxes.push_back("blocked"); }
    void ShowPopupBuyComplete(RewardList rewards) override { shown.push_back(std::move(rewards)); }
    void ShowMessageSystem(std::string text, double) override { said.push_back(std::move(text)); }
    void OpenScreen(PopupId screen) override { opened.push_back(screen); }
    Task<bool> ShowAdvertAsync() override { co_return true; }
    Task<> AwaitIdlePlayerAsync() override
    {
        while (isBusy)
            co_await NextFrame();
    }
    std::vector<ArenaUserCharEntry> GetTeam(std::optional<int>) override { return team; }
    void EnterLobby() override
    {
        isInLobby = true;
        if (onEnterLobby)
            onEnterLobby();
    }

    bool isBusy = false; // a match is running
    int blockCount = 0;
    bool wasBlocked = false;
    std::vector<NetworkErrorKind> errors;
    std::vector<std::string> boxes;
    std::vector<std::string> said;
    std::vector<RewardList> shown;
    std::vector<PopupId> opened;
    std::vector<ArenaUserCharEntry> team;
    bool isInLobby = false;
    std::function<void()> onEnterLobby; // the records stand as they were loaded
};

// The game's access rules. After a number of calls one fails, as a broken disk would.
class FaultyRules : public AccessRules
{
public:
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const override
    {
        if (!onlyWrites)
            CountDown();
        return AccessRules::CheckRead(context, document, content);
    }
    Refusal CheckWrite(const AccessContext& context, std::span<const DocumentChange> changes) const override
    {
        if (!onlyWrites || !changes.empty())
            CountDown();
        return AccessRules::CheckWrite(context, changes);
    }

    void CountDown() const
    {
        if (callsUntilFault > 0 && --callsUntilFault == 0)
            fail();
    }

    mutable std::atomic<int> callsUntilFault = 0; // 0: none comes
    std::atomic<bool> onlyWrites = false;         // count as calls
    std::function<void()> fail = [] { throw StoreError("the disk is on fire"); };
};

// A client, which the world can't tell from a separate process.
struct TestClient
{
    TestClient(const std::filesystem::path& folder, const std::string& name,
               WorldDefinition world = MakeWorldWithoutBots())
    {
        Paths::Get().world = folder;
        Paths::Get().worldAddress.clear();
        Paths::Get().profile = folder / name;
        world.rules = rules;
        if (IsBehindService()) {
            service = std::make_unique<TestService>(GetWorldFile(), world);
            Paths::Get().worldAddress = service->address.GetText();
            Paths::Get().worldTimeout = 600; // a busy machine is slow, not wrong
        }
        cloud.Init(host, std::move(world));
    }
    ~TestClient() { cloud.Close(); }

    // False when the way into the game ended before the lobby.
    bool SignIn(ServerType server = ServerType::KOR1)
    {
        const AccountResult account = Finish(cloud.Accounts().SignInAsGuest());
        return Succeeds(cloud.LoadPlayerAsync(account.userId, LoginType::GUEST, server));
    }

    template <class T>
    static bool Succeeds(Task<T> task)
    {
        try {
            Finish(std::move(task));
            return true;
        } catch (const TaskCancelled&) {
            return false;
        }
    }

    std::unique_ptr<TestService> service;
    const std::shared_ptr<FaultyRules> rules = std::make_shared<FaultyRules>();
    PlayerData player;
    CloudStoreService cloud{player};
    RecordingCloudHost host{cloud};
};

// Adds so many points in an arena, and spends the tickets for them.
inline void WinMatches(PlayerData& player, BattleType arena, int points)
{
    DungeonProgress& record = player.Dungeons().GetDungeonRecord(arena);
    record.SetValue(0, record.GetValue(0) + points);
    record.SpendTickets(points / GameConstants::ArenaRatingStake + 1);
}

class CloudFixture : public testing::Test
{
protected:
    static void SetUpTestSuite() { Tables().Load(LanguageType::ENG); }

    CloudFixture()
    {
        using namespace std::chrono;
        Clock::Get().SetUtcNow(sys_days{2026y / December / 25} + 10h + 15min); // a Friday
        Random::Get().Seed(1);
        GameOptions::Instance().SetChatCountry(ChatCountry::ENGLISH);
    }

    TestClient MakeClient(const std::string& name) { return TestClient(folder.path, name); }

    // Reads without access rules.
    Document Read(const DocumentReference& document)
    {
        Document data;
        DocumentDatabase(folder.path / "world.db", MakeWorldWithoutBots()).Read([&](DocumentReader& documents) {
            data = documents.Get(document).data;
        });
        return data;
    }
    void Write(const DocumentReference& document, const Document& fields)
    {
        DocumentDatabase(folder.path / "world.db", MakeWorldWithoutBots()).Write([&](DocumentTransaction& documents) {
            documents.Merge(document, fields);
        });
    }

    // Adds other members to a guild.
    void TakePlaces(const std::string& guild, int count)
    {
        Document members;
        for (int other = 0; other < count; ++other)
            members.Set(fmt::format("other{}_KOR1", other), Document{{"AAUID", fmt::format("other{}", other)},
                                                                     {"ServerType", 1},
                                                                     {"ProfileID", 40001},
                                                                     {"NickName", "Other"},
                                                                     {"Level", 1},
                                                                     {"AttendDate", 0},
                                                                     {"RefreshTime", 0},
                                                                     {"MemberGradeType", 0},
                                                                     {"JoinState", 1}});
        Write({"7Guild", guild}, {{"GuildMember", members}});
    }

    const TestFolder folder;
};

} // namespace lantern
