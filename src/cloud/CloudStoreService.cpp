#include "cloud/CloudStoreService.h"

#include "cloud/Collections.h"
#include "cloud/LoginDocument.h"
#include "cloud/Moderation.h"
#include "cloud/PlayerLoader.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/PlayerSettings.h"
#include "core/TextId.h"
#include "engine/device/Crypto.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldBackups.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/guild/GuildMembership.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerFields.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/ServerConfig.h"
#include "player/UserStateFlags.h"
#include "tables/GameText.h"

#include <algorithm>
#include <array>
#include <utility>

namespace lantern {

namespace {

// Whether this version of the game may be played.
Task<bool> ReadLogin(DocumentStore& store, ServerConfig& config)
{
    const DocumentSnapshot login = co_await store.Get(LoginDocument);
    if (!login.exists)
        throw StoreError("the login document is missing");
    co_return ReadLoginDocument(login.data, config);
}

// Keeps a chat ban in the document, so that a player can't lift it by starting over.
void RemoveUser(DocumentTransaction& documents, const DocumentReference& user)
{
    Document fields = documents.Get(user).data;
    if (fields.Get<std::int64_t>(ChatBanField, 0) < GameUtil::GetServerDateKey())
        return documents.Remove(user);
    fields.Erase(ChatBanField);
    Document marks;
    for (const auto& [name, value] : fields)
        marks.Set(name, DeleteField);
    documents.Merge(user, marks);
}

} // namespace

CloudStoreService& CloudStoreService::Instance()
{
    static CloudStoreService cloud(PlayerData::Instance());
    return cloud;
}

void CloudStoreService::Init(CloudHost& host, WorldDefinition world)
{
    m_host = &host;
    m_player.SetHost(&host);
    m_store = OpenWorldStore(std::move(world));
    m_accounts = std::make_unique<lantern::Accounts>(*m_store, GetAccountFolder());
    m_saves.Reset();
}

void CloudStoreService::Close()
{
    Reset();
    m_accounts.reset();
    m_store.reset();
}

void CloudStoreService::EndSessionWithError(NetworkErrorKind message, const std::exception& reason)
{
    m_player.Clear(); // the records must not be saved
    Reset();
    m_store->SetSession({}); // the title begins without one
    if (!m_host->ShowFixableError(reason, false))
        m_host->RestartWithMessage(message);
}

void CloudStoreService::RestoreWorld(const std::filesystem::path& backup)
{
    Close(); // the file must be free
    std::exception_ptr error;
    try {
        WorldBackups(GetWorldFile()).Repair(backup);
    } catch (...) {
        error = std::current_exception();
    }
    Init(*m_host);
    if (error)
        std::rethrow_exception(error);
}

void CloudStoreService::Reset()
{
    if (m_player.IsLoaded())
        WriteUserAsync({.bLast = true}, false).Forget(); // the session ends, but the write has been sent
    m_deviceListener.Stop();
    m_chat.UnsubscribeAll();
    m_saves.Reset();
    m_player.Clear();
    Scheduler::Get().EndSession();
}

ServerType CloudStoreService::GetServer(ServerType other) const
{
    if (m_player.GetServerType() == ServerType::NONE)
        throw TaskCancelled{};
    const auto& servers = EnumMembers<ServerType>(); // what others write may name one that there isn't
    return std::ranges::find(servers, other) != servers.end() ? other : m_player.GetServerType();
}

DocumentReference CloudStoreService::GetUserDocument(std::string_view suffix) const
{
    return {OfServer(Collections::User, GetServer()), m_player.Profile().GetUserId() + std::string(suffix)};
}

Task<std::optional<Document>> CloudStoreService::GetDocumentAsync(NetworkOpKind kind, DocumentReference document)
{
    DocumentSnapshot snapshot = co_await m_requests.Run(kind, m_store->Get(std::move(document)));
    if (!snapshot.exists)
        co_return std::nullopt;
    co_return std::move(snapshot.data);
}

// --- from the title to the lobby ---

Task<> CloudStoreService::CheckVersionAsync()
{
    const bool bAccepted =
        co_await m_requests.Run(NetworkOpKind::CheckVersion, ReadLogin(*m_store, m_player.ServerConfig()));
    const ServerConfig& config = m_player.ServerConfig();
    if (config.IsClosed(ServerConfigKind::Game))
        m_host->ShowQuitMessage(GetText(TextId::GameMaintenance) + "\n" + config.GetText(ServerConfigKind::Game));
    else if (!bAccepted)
        m_host->ShowPopupVersionUpdate(GetText(TextId::UpdateRequired));
    else
        co_return;
    throw TaskCancelled{};
}

Task<> CloudStoreService::LoadPlayerAsync(std::string userId, LoginType loginType, ServerType server)
{
    m_player.ResetAll();
    m_player.SetLoginType(loginType);
    m_player.SetServerType(server);
    m_player.Profile().SetUserId(std::move(userId));
    if (PlayerSettings::Get().Select(m_player.GetUserServerKey()))
        m_player.StateFlags().SetBossRetryCount(0); // which the same player keeps after a restart
    m_saves.Reset();
    co_await ClaimSessionAsync();
    co_await EnterGame(*this);
}

// Only one client at a time plays for an account: each writes its id here, which ends the previous client's session.
Task<> CloudStoreService::ClaimSessionAsync()
{
    const DocumentReference device = GetUserDocument("DeviceID");
    m_deviceId = ToHex(RandomBytes(16));
    co_await m_requests.Run(
        NetworkOpKind::SetDeviceID,
        m_store->Merge(device, {{PlayerField::UserId, m_player.Profile().GetUserId()}, {"DeviceID", m_deviceId}}));
    m_deviceListener = m_store->Listen(device, [this](const DocumentSnapshot& document) {
        if (document.data.Get("DeviceID", m_deviceId) != m_deviceId)
            EndReplacedSession();
    });
}

void CloudStoreService::EndReplacedSession()
{
    m_player.Clear(); // must not overwrite what the other client saves
    Reset();
    m_host->ShowQuitMessage(GetText(TextId::SignedInElsewhere));
}

std::function<bool(DocumentReader&)> CloudStoreService::MakeSessionCheck() const
{
    return [device = GetUserDocument("DeviceID"), mark = m_deviceId](DocumentReader& documents) {
        return documents.Get(device, {"DeviceID"}).data.Get("DeviceID", mark) == mark;
    };
}

Task<bool> CloudStoreService::WriteUserAsync(UserWrite write, bool bBlock)
{
    if (!m_player.IsLoaded()) // the records would overwrite the player with a new one
        throw TaskCancelled{};
    const NetworkOpKind kind = write.kind;
    const TaskScope untilTimeout = m_requests.GetTimeoutScope();
    const bool bWritten = co_await m_requests.RunToCompletion(kind, m_saves.WriteAsync(std::move(write)), bBlock);
    if (bBlock && untilTimeout.IsCancelled())
        co_await m_host->AwaitIdlePlayerAsync();
    co_return bWritten;
}

// --- the player ---

void CloudStoreService::Tick()
{
    if (!m_player.IsLoaded())
        return;
    if (m_store->IsRolledBack()) // the save will fail and tell the player, before more play is lost
        m_saves.Add();
    m_saves.Tick();
}

Task<bool> CloudStoreService::AwaitWrittenAsync(UserWrite write, bool bBlock)
{
    if (!m_player.IsLoaded())
        throw TaskCancelled{};
    const TaskScope untilTimeout = m_requests.GetTimeoutScope();
    const auto saved = std::make_shared<Pending<bool>>();
    write.onSaved = [saved] { saved->Set(true); };
    WriteUserAsync(std::move(write), bBlock).Forget();
    co_await *saved;
    co_return untilTimeout.IsCancelled() && bBlock;
}

Task<> CloudStoreService::AwaitSavedAsync(UserWrite write, bool bBlock)
{
    if (co_await AwaitWrittenAsync(std::move(write), bBlock))
        co_await m_host->AwaitIdlePlayerAsync();
}

Task<> CloudStoreService::SaveOrCancelAsync(bool bBlock)
{
    if (!m_player.IsLoaded())
        throw TaskCancelled{};
    co_await m_requests.Run(NetworkOpKind::SetUser, m_saves.WriteAsync({}), bBlock);
}

Task<RewardList> CloudStoreService::ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup,
                                                      std::vector<PurchaseReceipt> receipts)
{
    if (rewards.empty() && receipts.empty())
        co_return rewards;
    if (!m_player.IsLoaded())
        throw TaskCancelled{}; // a purchase stays unconfirmed then, and comes again
    rewards = GrantRewards(m_player, std::move(rewards), source);
    const bool bPurchase = !receipts.empty();
    UserWrite write;
    if (bPurchase)
        write = MakePurchase(std::move(receipts));
    const bool bLate = co_await AwaitWrittenAsync(std::move(write), true);
    if (bLate && !bPurchase) // the store refunds purchases that aren't confirmed soon
        co_await m_host->AwaitIdlePlayerAsync();
    if (bPopup)
        m_host->ShowPopupBuyComplete(rewards);
    co_return rewards;
}

// Goods and receipts are saved in one transaction.
UserWrite CloudStoreService::MakePurchase(std::vector<PurchaseReceipt> receipts) const
{
    std::vector<std::string> keys;
    for (const PurchaseReceipt& receipt : receipts)
        keys.push_back(receipt.GetKey());
    const auto isNew = [document = GetUserDocument("ReceiptID"), keys](DocumentTransaction& documents) {
        if (!documents.Get(document, keys).data.IsEmpty())
            throw AccessDenied("this purchase was granted before");
        return true;
    };
    return {.kind = NetworkOpKind::SetReceipt, .writeOthers = isNew, .receipts = std::move(receipts)};
}

Task<bool> CloudStoreService::HasReceiptAsync(std::string transactionId)
{
    const DocumentSnapshot receipts = co_await m_requests.RetryUntilDone([this](bool bBlock) {
        return m_requests.RunToCompletion(NetworkOpKind::SetReceipt, m_store->Get(GetUserDocument("ReceiptID")),
                                          bBlock);
    });
    co_return receipts.data.Has(PurchaseReceipt{.transactionId = std::move(transactionId)}.GetKey());
}

Task<bool> CloudStoreService::SetNickNameAsync(std::string nickName, int mileage)
{
    PlayerProfile& profile = m_player.Profile();
    const DocumentReference claim{std::string(Collections::NickName),
                                  profile.GetUserId() + GetServerSuffix(GetServer())};
    // The player's present name counts as taken, but not the one from before the progress was deleted.
    const std::string own = profile.GetNickName() == GameConstants::DefaultNickName ? claim.id : "";
    const bool bTaken =
        co_await m_requests.Run(NetworkOpKind::SetNickName, m_store->Transact([=](DocumentTransaction& documents) {
            return IsNameTaken(documents, NickNames, nickName, own);
        }));
    if (bTaken) {
        m_host->ShowPopupOK(GetText(TextId::NicknameTaken));
        co_return false;
    }

    co_await m_saves.AwaitReversibleWriteAsync();
    constexpr int NickNameProduct = 50210;
    ShopPurchaseState& shop = m_player.ShopPurchases();
    const auto takeBack = [=, this, before = profile.GetNickName(), bought = shop.GetBuyCount(NickNameProduct)] {
        m_player.Profile().SetNickName(before);
        m_player.Profile().UndoSpending(GoodsType::MILEAGE, mileage);
        m_player.ShopPurchases().SetBuyCount(NickNameProduct, bought);
    };
    profile.SetNickName(nickName);
    if (mileage > 0) {
        profile.AddGoods(GoodsType::MILEAGE, -mileage);
        shop.SetBuyCount(NickNameProduct, 1);
    }
    // When the name has been taken meanwhile, the access rules refuse the whole transaction.
    const auto claimIt =
        [=, fields = MakeNickNameClaim(profile.GetUserId(), nickName),
         teams = std::array{m_arena.GetOwnDocument(BattleType::ARENA),
                            m_arena.GetOwnDocument(BattleType::ARENA_GLOBAL)}](DocumentTransaction& documents) {
            documents.Merge(claim, fields);
            for (const DocumentReference& team : teams) // the search for opponents leaves out the own name
                if (documents.Get(team, {PlayerField::UserId}).exists)
                    documents.Merge(team, {{ArenaField::NickName, nickName}});
            return true;
        };
    const bool bNamed =
        co_await WriteUserAsync({.kind = NetworkOpKind::SetNickName, .writeOthers = claimIt, .rollBack = takeBack});
    if (!bNamed) {
        co_await ConfirmNameTakenAsync(NetworkOpKind::SetNickName, NickNames, nickName);
        m_host->ShowPopupOK(GetText(TextId::NicknameTaken));
        co_return false;
    }
    co_return true;
}

Task<> CloudStoreService::ConfirmNameTakenAsync(NetworkOpKind kind, NameRegister names, std::string name)
{
    const auto confirm = [names, name = std::move(name)](DocumentTransaction& documents) {
        if (!IsNameTaken(documents, names, name))
            throw AccessDenied("the rules refused a name that isn't taken");
    };
    co_await m_requests.Run(kind, m_store->Transact(confirm));
}

Task<> CloudStoreService::DeleteUserAsync()
{
    const auto remove = [user = GetUserDocument(), arena = m_arena.GetOwnDocument(BattleType::ARENA),
                         arenaGlobal = m_arena.GetOwnDocument(BattleType::ARENA_GLOBAL),
                         guild = m_guild.GetDocument(m_player.Guild().GetGuildName()),
                         key = m_player.GetUserServerKey()](DocumentTransaction& documents) {
        RemoveUser(documents, user);
        documents.Remove(arena);
        documents.Remove(arenaGlobal);
        LeaveGuild(documents, guild, key);
    };
    co_await SaveOrCancelAsync(); // while the world is unreachable, the player stays and plays on
    m_player.SetLoaded(false);    // a later save would restore a part of the player
    co_await m_requests.RunBlocking(
        NetworkOpKind::SetUserDelete,
        m_store->Transact(remove, Durability::PowerCut)); // no timeout: the player can't do anything else
}

// --- other players ---

Task<std::optional<Document>> CloudStoreService::GetRankingDocumentAsync(BattleType ranking, std::string name)
{
    const std::string collection = ranking == BattleType::ARENA_GLOBAL
                                       ? OfGroup(Collections::RankingArenaGlobal, GetServer())
                                       : OfServer(Collections::Ranking, GetServer());
    co_return co_await GetDocumentAsync(NetworkOpKind::GetRanking, {collection, std::move(name)});
}

Task<std::optional<Document>> CloudStoreService::GetUserChatInfoAsync(std::string userId, ServerType server)
{
    const std::string collection = OfServer(Collections::User, GetServer(server));
    co_return co_await GetDocumentAsync(NetworkOpKind::GetUserChatInfo, {collection, std::move(userId)});
}

} // namespace lantern
