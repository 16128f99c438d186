// One call of a game, on the service's side. Nothing is read before somebody has looked at who asks: the library alone
// would take in whatever a stranger sends. A call lasts until its answer has been taken.
#pragma once

#include <functional>
#include <google/protobuf/message_lite.h>
#include <grpcpp/generic/async_generic_service.h>
#include <grpcpp/grpcpp.h>
#include <memory>

namespace lantern {

class HangingCalls;

class ServiceCall : public grpc::ServerGenericBidiReactor
{
public:
    using Message = std::unique_ptr<google::protobuf::MessageLite>;

    ServiceCall(grpc::CallbackServerContext& context, HangingCalls& hanging) : m_context(context), m_hanging(hanging) {}

    void SetMessages(Message request, Message answer); // which the call fills and sends
    void Read(std::function<void()> onRead);           // `onRead` is kept as long as the call
    void End(const grpc::Status& status);              // with the answer, if that is fine

    // Once it has been read.
    size_t GetSize() const { return m_requestBytes.Length(); }
    void Unpack(); // fills the request; throws ValueUnreadable

private:
    void OnReadDone(bool ok) override;
    void OnDone() override;

    grpc::CallbackServerContext& m_context;
    HangingCalls& m_hanging;
    std::function<void()> m_onRead;
    Message m_request, m_answer;
    grpc::ByteBuffer m_requestBytes, m_answerBytes;
};

} // namespace lantern
