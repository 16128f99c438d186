// The stream of one game that listens to documents, on the service's side.
#pragma once

#include "engine/documents/DocumentTransaction.h"
#include "net/Wire.h"

#include <atomic>
#include <deque>
#include <functional>
#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/grpcpp.h>
#include <memory>
#include <mutex>
#include <string>

namespace lantern {

class Listener : public grpc::ServerGenericBidiReactor
{
public:
    using Ask = std::function<void(std::shared_ptr<Listener>, DocumentReference)>;

    // `ask` hears what the game wants to listen to.
    static std::shared_ptr<Listener> Open(Ask ask, std::function<void()> onEnd);

    void Begin(std::string user);
    void Send(std::shared_ptr<const grpc::ByteBuffer> news);
    void End(const grpc::Status& status);

    bool IsOver() const { return m_isOver; }
    const std::string& GetUser() const { return m_user; } // once it has begun

private:
    Listener() = default;
    void OnReadDone(bool ok) override;
    void OnWriteDone(bool ok) override;
    void OnCancel() override { End(grpc::Status::CANCELLED); }
    void OnDone() override;

    Ask m_ask;
    std::function<void()> m_onEnd;
    std::shared_ptr<Listener> m_self; // until the stream ends
    std::string m_user;
    grpc::ByteBuffer m_asked;
    int m_askedCount = 0;
    std::atomic<bool> m_isOver = false;

    std::mutex m_mutex;
    std::deque<std::shared_ptr<const grpc::ByteBuffer>> m_news; // guarded; the first one is on its way
};

} // namespace lantern
