// The game's only access to the documents that all players share: loads, saves and rewards the player, and reads what
// belongs to others.
//
//     Player().Profile().SetProfileId(charId);        // change the records first,
//     co_await Cloud().SaveAsync();                   // then save them,
//     Refresh();                                      // then update the screen
//
// Callers needn't handle errors: a failed operation shows a message and cancels the flow that awaits it. Unsaved
// changes stay in the records and are saved once the store works again. The session ends only when the records can't be
// saved at all: another client has taken over the account, or the world refuses the write.
//
// Timeouts: see CloudRequests.
#pragma once

#include "cloud/ArenaEntries.h"
#include "cloud/ChatChannels.h"
#include "cloud/CloudHost.h"
#include "cloud/CloudRequests.h"
#include "cloud/GuildDocuments.h"
#include "cloud/GuildWarDocuments.h"
#include "cloud/NameClaims.h"
#include "cloud/PlayerSaves.h"
#include "cloud/WorldStore.h"
#include "engine/documents/DocumentStore.h"
#include "engine/services/Accounts.h"
#include "player/PlayerData.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace lantern {

class CloudStoreService
{
public:
    static CloudStoreService& Instance();

    explicit CloudStoreService(PlayerData& player) : m_player(player) {}

    // Opens the world. `host` becomes the PlayerHost of the player's records.
    void Init(CloudHost& host, WorldDefinition world = MakeGameWorld());
    // Before the program ends: completes pending operations and closes the world.
    void Close();
    // Replaces an unreadable world with a backup, or with a new world if the path is empty. Not during play.
    void RestoreWorld(const std::filesystem::path& backup);
    lantern::Accounts& Accounts() const { return *m_accounts; } // signing in comes before loading

    // --- from the title to the lobby and back ---

    // Reads the operators' switches. Returns only if this version of the game may play now; otherwise a message says
    // why not.
    Task<> CheckVersionAsync();
    // Fills the records from the player's document, or writes a new player's first one, and leads into the lobby.
    Task<> LoadPlayerAsync(std::string userId, LoginType loginType, ServerType server);
    // Ends the session and all its flows. A last save is sent in the background.
    void Reset();
    void Tick(); // each frame in which the game plays: delayed saves

    // --- the player ---

    // Saves everything that has changed. Returns once it is saved; after a timeout, it also waits until the player is
    // idle. `bBlock`: under the overlay.
    Task<> SaveAsync(bool bBlock = true) { return AwaitSavedAsync({}, bBlock); }
    // The same for flows that must not continue after a timeout: it cancels them.
    Task<> SaveOrCancelAsync(bool bBlock = true);
    // The same without overlay, and without waiting for it.
    void SaveInBackground() { m_saves.Add(); }
    // Saves later (debounced): another call for the same kind restarts the delay.
    void ScheduleSave(SaveKind kind, double seconds = 1) { m_saves.Schedule(kind, seconds); }
    PlayerSaves& Saves() { return m_saves; }
    // Grants rewards, saves them, and shows them. See PlayerHost. Purchases with money come with their receipts, which
    // prevent that one is granted twice.
    Task<RewardList> ApplyRewardsAsync(RewardList rewards, RewardAddType source, bool bPopup = true,
                                       std::vector<PurchaseReceipt> receipts = {});
    // Whether the purchase was granted already: a store delivers it again until it is confirmed.
    Task<bool> HasReceiptAsync(std::string transactionId);
    // False when the name is taken; a message says so. `mileage` is the price, or 0.
    Task<bool> SetNickNameAsync(std::string nickName, int mileage);
    // Deletes the player's data on this server, the entries in guild and arenas included.
    Task<> DeleteUserAsync();

    // --- other players ---

    ArenaEntries& Arena() { return m_arena; }
    ChatChannels& Chat() { return m_chat; }
    GuildDocuments& Guild() { return m_guild; }
    GuildWarDocuments& GuildWar() { return m_guildWar; }
    // One of the rankings, such as "Stage"; none before its first update.
    Task<std::optional<Document>> GetRankingDocumentAsync(BattleType ranking, std::string name);
    // The public fields of a player's document. NONE is the own server.
    Task<std::optional<Document>> GetUserChatInfoAsync(std::string userId, ServerType server);

    // --- for the other classes of this folder ---

    CloudRequests& Requests() { return m_requests; }
    Task<std::optional<Document>> GetDocumentAsync(NetworkOpKind kind, DocumentReference document);
    DocumentStore& Store() const { return *m_store; }
    PlayerData& Player() const { return m_player; }
    CloudHost& Host() const { return *m_host; }

    // The player's server, unless another one is given. Throws TaskCancelled when no player has signed in.
    ServerType GetServer(ServerType other = ServerType::NONE) const;
    // The player's document, or one of its companions: "DeviceID" or "ReceiptID".
    DocumentReference GetUserDocument(std::string_view suffix = "") const;

    // Whether this client still plays for the account, to be checked in the transaction that writes. A client that has
    // taken over has read the player's document already: its next save would undo later writes.
    std::function<bool(DocumentReader&)> MakeSessionCheck() const;
    void EndReplacedSession(); // another client has taken over
    // Ends the session and tells the player why: the records no longer agree with what may be saved.
    void EndSessionWithError(NetworkErrorKind message, const std::exception& reason);
    // See PlayerSaves::WriteAsync. Waits until an outage is over.
    Task<bool> WriteUserAsync(UserWrite write, bool bBlock = true);
    // After a refused write that claims a name: returns if another player has taken it meanwhile. Any other cause ends
    // the session with a message, as it does for other writes.
    Task<> ConfirmNameTakenAsync(NetworkOpKind kind, NameRegister names, std::string name);
    // Returns once all of it is saved: true after a timeout, when the player may be doing something else by now.
    Task<bool> AwaitWrittenAsync(UserWrite write, bool bBlock);

private:
    Task<> ClaimSessionAsync();
    Task<> AwaitSavedAsync(UserWrite write, bool bBlock);
    UserWrite MakePurchase(std::vector<PurchaseReceipt> receipts) const;

    PlayerData& m_player;
    CloudHost* m_host = nullptr;
    std::unique_ptr<DocumentStore> m_store;
    std::unique_ptr<lantern::Accounts> m_accounts;
    PlayerSaves m_saves{*this};
    CloudRequests m_requests{*this, m_saves};
    DocumentListener m_deviceListener;
    std::string m_deviceId; // see ClaimSessionAsync
    ArenaEntries m_arena{*this};
    ChatChannels m_chat{*this};
    GuildDocuments m_guild{*this};
    GuildWarDocuments m_guildWar{*this};
};

inline CloudStoreService& Cloud()
{
    return CloudStoreService::Instance();
}

} // namespace lantern
