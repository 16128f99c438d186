// Runs requests to the store under an overlay that blocks the screen. After a timeout the overlay is hidden, a message
// says that the store doesn't answer, and:
//
//     co_await Requests().Run(kind, request);             // is cancelled: for reads, which the player can repeat
//     co_await Requests().RunToCompletion(kind, request); // goes on in the background: for writes
//
// A request that fails cancels the flow that awaits it. If that was under the overlay, the player gets a message.
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"

#include <cstdint>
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
        const TaskScope scope = bBlock ? GetTimeoutScope() : Scheduler::Get().Session();
        return AwaitRequest(kind, std::move(request), bBlock).CancelWith(scope);
    }
    template <class T>
    Task<T> RunToCompletion(NetworkOpKind kind, Task<T> request, bool bBlock = true);
    // Without a timeout: the overlay stays until the request ends.
    template <class T>
    Task<T> RunBlocking(NetworkOpKind kind, Task<T> request)
    {
        return AwaitRequest(kind, std::move(request), true);
    }
    // Calls `request(bBlock)` until it succeeds, only the first time under the overlay.
    template <class Request>
    std::invoke_result_t<Request&, bool> RetryUntilDone(Request request);
    // Awaits `work`, but also returns after a failure or a timeout, and at once while the store is stalled. Throws
    // TaskCancelled only when the session is over.
    template <class T>
    Task<> AwaitWithTimeout(Task<T> work);

    // The scope of flows that wait under the overlay; cancelled after a timeout.
    const TaskScope& GetTimeoutScope();
    // Ends all waits under the overlay, and shows a box until the store answers.
    void HandleTimeout();
    void ShowOutageMessage(); // a box; for later attempts in the same outage, a line that fades
    bool IsOutageShown() const { return !m_recovery.IsDone(); }
    // Whether an open screen may request missing data again without a tap: at most once a minute, and not during an
    // outage. `requestedAt`: the server's time at the last request, in seconds.
    bool MayRequestAgain(std::int64_t requestedAt) const;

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
    struct Completion // notifies ShowOverlayAsync when the request has succeeded or failed
    {
        ~Completion() { done->Set(true); }
        std::shared_ptr<Pending<bool>> done = std::make_shared<Pending<bool>>();
    };

    template <class T>
    Task<T> AwaitRequest(NetworkOpKind kind, Task<T> request, bool bBlock);
    Task<> ShowOverlayAsync(NetworkOpKind kind, std::shared_ptr<Pending<bool>> end);
    Task<> AwaitRecoveryAsync();
    // Ends the session, or tells the player why the operation has failed.
    void HandleFailure(NetworkOpKind kind, std::exception_ptr error, bool bBlock);
    void CancelTimeoutScope();
    CloudHost& Host() const;
    bool IsStalled() const;                               // the store is known not to answer
    bool HasSessionEnded(const TaskScope& session) const; // or no player is loaded

    CloudStoreService& m_cloud;
    PlayerSaves& m_saves;
    TaskScope m_timeoutScope;
    Task<> m_recovery;             // runs until the store answers again
    double m_outageShownAt = 0;    // real time of the first message
    double m_nextErrorMessage = 0; // real time; see HandleFailure
};

template <class T>
Task<T> CloudRequests::AwaitRequest(NetworkOpKind kind, Task<T> request, bool bBlock)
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
        const Completion completion;
        if (bBlock && IsStalled()) { // the player waits for one timeout in an outage, not for each
            bBlock = false;
            HandleTimeout();
        } else if (bBlock) {
            ShowOverlayAsync(kind, completion.done).CancelWith(GetTimeoutScope()).Forget();
        }
        co_return co_await request;
    } catch (const std::exception&) {
        error = std::current_exception();
    }
    HandleFailure(kind, error, bBlock);
    throw TaskCancelled{};
}

template <class Request>
std::invoke_result_t<Request&, bool> CloudRequests::RetryUntilDone(Request request)
{
    constexpr double RetryDelay = 5;
    const TaskScope session = Scheduler::Get().Session();
    for (bool bBlock = true;; bBlock = false) {
        try {
            co_return co_await request(bBlock);
        } catch (const TaskCancelled&) {
            if (HasSessionEnded(session))
                throw;
        }
        co_await DelayReal(RetryDelay);
    }
}

template <class T>
Task<> CloudRequests::AwaitWithTimeout(Task<T> work)
{
    constexpr auto await = [](Task<T> work) -> Task<> { co_await work; }; // can be cancelled while the work continues
    const TaskScope session = Scheduler::Get().Session();
    if (IsStalled())
        co_return;
    try {
        co_await await(std::move(work)).CancelWith(GetTimeoutScope());
    } catch (const TaskCancelled&) { // a box has said why
        if (HasSessionEnded(session))
            throw;
    }
}

} // namespace lantern
