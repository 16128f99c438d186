// The document store: saved and shared data as documents in collections, in a database file that all games on this
// machine use at the same time, or on a server. Operations run on the store's own thread, in the order in which they
// were started, and resume their task on the game's thread. They throw a StoreError when they fail. Cancelling the task
// doesn't undo its write.
//
//     DocumentSnapshot user = co_await store.Get({"2User", uid});     // user.exists, user.data
//     co_await store.Merge({"2User", uid}, std::move(fields));        // creates or changes the document
//     co_await store.Remove({"4Arena", uid});
//     auto found = co_await store.Query(DocumentQuery("3NickName", "NickName").Equals(name));
//     co_await store.Commit(std::move(batch), Durability::PowerCut);  // several writes, all or none
//
//     // A transaction. The function runs on the store's thread, after a conflict once more: it captures copies and
//     // changes nothing outside.
//     bool claimed = co_await store.Transact([=](DocumentTransaction& documents) {
//         if (!documents.Query(DocumentQuery("3NickName", "NickName").Equals(name)).empty())
//             return false;
//         documents.Merge(reference, {{"NickName", name}});
//         return true;
//     });
//
//     m_listener = store.Listen({"6Chat", "KOREAN"}, [this](const DocumentSnapshot& chat) { ... });
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/DocumentTransaction.h"
#include "engine/documents/WorldDefinition.h"

#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace lantern {

class AccountRegister;
class StoreWorker;
class WorldBackend;
struct BackendStatus;

// Several writes that happen together or not at all.
class WriteBatch
{
public:
    WriteBatch& Merge(DocumentReference document, Document fields)
    {
        m_writes.push_back({std::move(document), std::move(fields)});
        return *this;
    }
    WriteBatch& Remove(DocumentReference document)
    {
        m_writes.push_back({std::move(document), std::nullopt});
        return *this;
    }
    void Apply(DocumentTransaction& documents) const;

private:
    struct Write
    {
        DocumentReference document;
        std::optional<Document> fields; // none: remove it
    };
    std::vector<Write> m_writes;
};

// A subscription to a document, which ends with this object. After that no callback arrives, not even a pending one.
class DocumentListener
{
public:
    DocumentListener() = default;
    explicit DocumentListener(std::shared_ptr<std::atomic<bool>> active) : m_active(std::move(active)) {}
    DocumentListener(DocumentListener&&) noexcept = default;
    DocumentListener& operator=(DocumentListener&& other) noexcept
    {
        Stop();
        m_active = std::move(other.m_active);
        return *this;
    }
    ~DocumentListener() { Stop(); }

    void Stop()
    {
        if (const auto active = std::exchange(m_active, nullptr))
            *active = false;
    }
    explicit operator bool() const { return m_active != nullptr; }

private:
    std::shared_ptr<std::atomic<bool>> m_active;
};

class DocumentStore
{
public:
    // The file is created on first use, with its folder.
    DocumentStore(std::filesystem::path file, WorldDefinition world);
    // With another backend. `open` runs on the store's thread, and again after a failure.
    explicit DocumentStore(std::function<std::unique_ptr<WorldBackend>(BackendStatus&)> open);
    ~DocumentStore(); // finishes all operations first

    Task<DocumentSnapshot> Get(DocumentReference document);
    Task<> Merge(DocumentReference document, Document fields);
    Task<> Remove(DocumentReference document);
    Task<std::vector<DocumentSnapshot>> Query(DocumentQuery query);
    Task<> Commit(WriteBatch batch, Durability durability = Durability::ProcessEnd);

    template <class Function>
    Task<std::invoke_result_t<Function&, DocumentTransaction&>>
    Transact(Function function, Durability durability = Durability::ProcessEnd);

    // Subscribes to a document. Calls back on the game's thread: once soon after this call, whether the document exists
    // or not, then with the newest state after changes by any player. There is no callback where reading is denied.
    DocumentListener Listen(DocumentReference document, std::function<void(const DocumentSnapshot&)> callback);

    // The session of all operations from here on: the token from sign-in, or an empty text.
    void SetSession(std::string token) { m_session = std::move(token); }

    // False while a remote world doesn't answer. Pending operations wait until it does.
    bool IsReachable() const;
    // True once a remote world was restored from a backup that lacks writes of this client: every operation throws
    // WorldRolledBack until the next sign-in. Listening to a document is enough to find out.
    bool IsRolledBack() const;

    // For the accounts, which are stored in the same world.
    Task<> UseAccounts(std::function<void(AccountRegister&)> work);

private:
    Task<> Run(std::function<void(WorldBackend&)> work);
    Task<> Read(std::function<void(DocumentReader&)> work);
    Task<> Write(std::function<void(DocumentTransaction&)> work, Durability durability = Durability::ProcessEnd);

    std::string m_session;
    std::unique_ptr<StoreWorker> m_worker;
};

template <class Function>
Task<std::invoke_result_t<Function&, DocumentTransaction&>> DocumentStore::Transact(Function function,
                                                                                    Durability durability)
{
    using Result = std::invoke_result_t<Function&, DocumentTransaction&>;
    if constexpr (std::is_void_v<Result>) {
        co_await Write(std::move(function), durability);
    } else {
        const auto result = std::make_shared<std::optional<Result>>(); // outlives a cancelled task
        co_await Write([result, function = std::move(function)](
                           DocumentTransaction& documents) mutable { result->emplace(function(documents)); },
                       durability);
        co_return std::move(**result);
    }
}

} // namespace lantern
