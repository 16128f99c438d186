// Runs requests to the store while an overlay covers the screen. After a timeout the overlay goes, a message says that
// the store doesn't answer, and:
//
//     co_await Requests().Run(kind, request);             // is cancelled: for reads, which the player can repeat
//     co_await Requests().RunToCompletion(kind, request); // goes on in the background: for writes
//
// A request that fails cancels the flow that awaits it. If that was under the overlay, the player gets a message.
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"

#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

namespace lantern {

class CloudHost;
class CloudStoreService;
class PlayerSaves;

class CloudRequests
{
public:
    CloudRequests(CloudStoreService& cloud, PlayerSaves& saves) : m_cloud(cloud), m_saves(saves) {}

    // `bBlock`: under the overlay. Without it there is no timeout.
    template <class T>
    Task<T> Run(NetworkOpKind kind, Task<T> request, bool bBlock = true)
    {
        return RunIn(bBlock ? GetTimeoutScope() : Scheduler::Get().Session(), kind, std::move(request), bBlock);
    }
    template <class T>
    Task<T> RunToCompletion(NetworkOpKind kind, Task<T> request, bool bBlock = true);
    // When there is nothing else to do: the overlay stays as long as it takes.
    template <class T>
    Task<T> RunBlocking(NetworkOpKind kind, Task<T> request)
    {
        return RunIn(Scheduler::Get().Session(), kind, std::move(request), true);
    }
    // Calls `ask(bBlock)` until it succeeds, only the first time under the overlay.
    template <class Ask>
    std::invoke_result_t<Ask&, bool> RetryUntilDone(Ask ask);
    // Awaits `work`, but also returns after a failure or a timeout, and at once while the store is stalled. Throws
    // TaskCancelled only when the session is over.
    template <class T>
    Task<> AwaitWithTimeout(Task<T> work);

    // The scope of flows that wait under the overlay; cancelled after a timeout.
    const TaskScope& GetTimeoutScope();
    // Ends all waits under the overlay, and shows a box until the store answers.
    void HandleTimeout();
    void ShowOutageMessage(); // a box; for later attempts in the same outage, a line that fades
    bool IsOutageShown() const { return !m_answer.IsDone(); }

private:
    class Overlay
    {
    public:
        Overlay(CloudHost& host, NetworkOpKind kind);
        Overlay(const Overlay&) = delete;
        ~Overlay();

    private:
        CloudHost& m_host;
        const NetworkOpKind m_eKind;
    };
    struct End // tells CoverAsync that the request has ended, well or badly
    {
        ~End() { hasCome->Set(true); }
        std::shared_ptr<Pending<bool>> hasCome = std::make_shared<Pending<bool>>();
    };

    template <class T>
    Task<T> RunIn(TaskScope scope, NetworkOpKind kind, Task<T> request, bool bBlock);
    template <class T>
    static Task<> AwaitIn(TaskScope /*scope*/, Task<T> work)
    {
        co_await work;
    }
    Task<> CoverAsync(TaskScope patience, NetworkOpKind kind, std::shared_ptr<Pending<bool>> end);
    Task<> AwaitAnswerAsync();
    // Ends the session, or tells the player why the operation has failed.
    void HandleFailure(NetworkOpKind kind, std::exception_ptr error, bool bBlock);
    void CancelTimeoutScope();
    void RefreshScreens();
    CloudHost& Host() const;
    bool IsStalled() const;                      // the store is known not to answer
    bool IsOver(const TaskScope& session) const; // there is nothing to go on with

    CloudStoreService& m_cloud;
    PlayerSaves& m_saves;
    TaskScope m_timeoutScope;
    Task<> m_answer;              // runs until the store answers again
    double m_explainedAt = 0;     // real time of the box that says so
    double m_nextExplanation = 0; // see HandleFailure
};

template <class T>
Task<T> CloudRequests::RunIn(TaskScope, NetworkOpKind kind, Task<T> request, bool bBlock)
{
    std::exception_ptr error;
    try {
        std::optional<Overlay> overlay;
        if (bBlock)
            overlay.emplace(Host(), kind);
        co_return co_await request;
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    HandleFailure(kind, error, bBlock);
    throw TaskCancelled{};
}

template <class T>
Task<T> CloudRequests::RunToCompletion(NetworkOpKind kind, Task<T> request, bool bBlock)
{
    std::exception_ptr error;
    try {
        const End end;
        if (bBlock && IsStalled()) { // the player waits for one timeout in an outage, not for each
            bBlock = false;
            HandleTimeout();
        } else if (bBlock) {
            CoverAsync(GetTimeoutScope(), kind, end.hasCome).Forget();
        }
        co_return co_await request;
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    HandleFailure(kind, error, bBlock);
    throw TaskCancelled{};
}

template <class Ask>
std::invoke_result_t<Ask&, bool> CloudRequests::RetryUntilDone(Ask ask)
{
    constexpr double SecondsBetweenAttempts = 5;
    const TaskScope session = Scheduler::Get().Session();
    for (bool bBlock = true;; bBlock = false) {
        try {
            co_return co_await ask(bBlock);
        } catch (const TaskCancelled&) {
            if (IsOver(session))
                throw;
        }
        co_await DelayReal(SecondsBetweenAttempts);
    }
}

template <class T>
Task<> CloudRequests::AwaitWithTimeout(Task<T> work)
{
    const TaskScope session = Scheduler::Get().Session();
    if (IsStalled())
        co_return;
    try {
        co_await AwaitIn(GetTimeoutScope(), std::move(work));
    } catch (const TaskCancelled&) { // a box has said why
        if (IsOver(session))
            throw;
    }
}

} // namespace lantern
