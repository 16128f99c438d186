// Taps every button while the world answers no request.
#include "cloud/AccessRules.h"
#include "engine/documents/StoreError.h"
#include "EveryScreen.h"
#include "GameFixture.h"
#include "ui/messages/UIPopupConfirm.h"

#include <atomic>
#include <fmt/ranges.h>
#include <mutex>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace lantern {
namespace {

// Logs the reads and queries that reach the world and, while it is down, fails them with an error.
// Otherwise the usual rules decide. The checks are const in the base class, so the log has to be
// mutable.
class FailingWorld : public AccessRules
{
public:
    Refusal CheckRead(const AccessContext& context, const DocumentReference& document, Document& content) const override
    {
        if (!document.id.ends_with("DeviceID")) // which saves read first, and they are repeated
            Count(document.collection + "/" + document.id);
        Fail();
        return AccessRules::CheckRead(context, document, content);
    }
    Refusal CheckQuery(const AccessContext& context, DocumentQuery& query) const override
    {
        // Logged before the failure, so that unanswered requests count too.
        Count(query.collection);
        Fail();
        return AccessRules::CheckQuery(context, query);
    }

    // Empties the log as well, so each call returns only what came since the previous one.
    std::vector<std::string> TakeRequests() const
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_requests, {});
    }
    // Starts as false, because signing in and loading the player need answers.
    std::atomic<bool> isDown = false;

private:
    void Count(std::string request) const
    {
        const std::lock_guard lock(m_mutex);
        m_requests.push_back(std::move(request));
    }
    void Fail() const
    {
        if (isDown)
            throw StoreError("no answer");
    }

    mutable std::mutex m_mutex;
    mutable std::vector<std::string> m_requests; // guarded
};

class UnansweredTapsTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        // The test keeps a pointer to the rules that it hands over, to switch them and read their
        // log later.
        SignInAsGuest(rules);
        LoadPlayer(Player(), ReadProgress("late"));
        RunFor(1);
    }

    // Also answers "Yes" when the game asks.
    bool TapButton(const WeakRef<Button>& button, const std::string& path)
    {
        Scheduler::Get().WaitForWork(); // the opened screen may be loading
        // Drops what the opening of the screen requested, which would otherwise be blamed on the
        // tap. This needs the wait above, or late requests would still arrive.
        rules->TakeRequests();
        ButtonTapper::Press(button);
        RunFor(0.3);
        if (auto* box = Opened<UIPopupConfirm>(); box && box->Find("YesNo").IsActiveSelf()) {
            box->Find<Button>("YesNo/BtnYes").OnClick();
            RunFor(0.3);
        }
        // No request at all is fine, as many buttons only change the screen.
        if (const auto requests = rules->TakeRequests(); requests.size() > 1)
            faults.insert(fmt::format("{} requests {}", path, fmt::join(requests, ", ")));
        if (UIManager::Instance().IsBlocked())
            faults.insert(path + ": the overlay stays");
        // The tap may have started a battle; leaving it lets the remaining buttons be tapped.
        if (BattleModeManager::Get().IsInDungeon())
            BattleModeManager::Get().Reset();
        return true;
    }

    const std::shared_ptr<FailingWorld> rules = std::make_shared<FailingWorld>();
    std::set<std::string> faults;
};

TEST_F(UnansweredTapsTest, EachTapSendsOneRequestAndUncoversTheScreen)
{
    // The guild and both visits need an answering world, so they come before it goes down.
    CreateGuild();
    ASSERT_TRUE(Await(Cloud().Guild().VisitAsync()));
    ASSERT_TRUE(Await(Cloud().GuildWar().VisitAsync()));
    rules->isDown = true;
    ButtonTapper([this](const auto& button, const std::string& path) { return TapButton(button, path); }).TapAll();
    EXPECT_EQ(fmt::format("{}", fmt::join(faults, "\n")), "");
}

} // namespace
} // namespace lantern
