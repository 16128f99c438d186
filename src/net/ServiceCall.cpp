#include "net/ServiceCall.h"

#include "net/HangingCalls.h"
#include "net/Wire.h"

#include <utility>

namespace lantern {

void ServiceCall::SetMessages(Message request, Message answer)
{
    m_request = std::move(request);
    m_answer = std::move(answer);
}

void ServiceCall::Read(std::function<void()> onRead)
{
    m_onRead = std::move(onRead);
    m_hanging.AddReader(m_context);
    StartRead(&m_requestBytes);
}

void ServiceCall::End(const grpc::Status& status)
{
    if (!status.ok())
        return Finish(status);
    m_answerBytes = Pack(*m_answer);
    m_hanging.AddWriter(m_context, m_answerBytes.Length());
    StartWriteAndFinish(&m_answerBytes, {}, status);
}

void ServiceCall::Unpack()
{
    if (!lantern::Unpack(m_requestBytes, *m_request))
        throw ValueUnreadable("this is no request");
}

void ServiceCall::OnReadDone(bool ok)
{
    m_hanging.Remove(m_context);
    if (!ok)
        return Finish(
            {grpc::StatusCode::RESOURCE_EXHAUSTED, "a call is one message that comes whole, and isn't too large"});
    m_hanging.CountRequest(m_context, GetSize());
    m_onRead();
}

void ServiceCall::OnDone()
{
    m_hanging.Remove(m_context);
    delete this;
}

} // namespace lantern
