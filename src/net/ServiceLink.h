// A game's connection to the service of its world. Calls are repeated until they are answered; every call may arrive
// twice. Used on the store's thread.
#pragma once

#include "engine/device/Clock.h"
#include "engine/documents/WorldAddress.h"
#include "engine/documents/WorldHome.h"
#include "net/Wire.h"

#include <chrono>
#include <functional>
#include <grpcpp/grpcpp.h>
#include <memory>
#include <string>

namespace lantern {

class ServiceTrust;

class ServiceLink
{
public:
    using Service = wire::World::StubInterface::async_interface;
    template <class Request, class Answer>
    using Call = void (Service::*)(grpc::ClientContext*, const Request*, Answer*, std::function<void(grpc::Status)>);

    ServiceLink(const WorldAddress& address, WorldContact& contact);

    enum class Patience
    {
        Some,   // ConnectionLost after a while
        Endless // until the store is about to end; for a service that has answered before
    };

    template <class Request, class Answer>
    Answer Ask(Call<Request, Answer> call, const std::string& session, const Request& request,
               Patience patience = Patience::Some)
    {
        if (request.ByteSizeLong() > LargestRequest)
            throw StoreError("this is more than the world takes at once");
        Answer answer;
        Repeat(session, patience, [&](grpc::ClientContext& context, std::function<void(grpc::Status)> done) {
            answer.Clear();
            (m_stub->async()->*call)(&context, &request, &answer, std::move(done));
        });
        return answer;
    }

    // Grows whenever the connection was lost: the world may have gone back to an older state meanwhile.
    int GetBreakCount() const { return m_breakCount; }

    // The last call has written something for this session. From here on a world that lacks it doesn't answer the
    // session: WorldWentBack.
    void NoteWrite(const std::string& session);

    wire::World::Stub& GetStub() { return *m_stub; }
    static void AddEntries(grpc::ClientContext& context, const std::string& session, const std::string& written = "");
    std::string GetWritten(const std::string& session) const; // what goes along with its calls; see world.proto

private:
    using Start = std::function<void(grpc::ClientContext&, std::function<void(grpc::Status)>)>;
    using Time = std::chrono::steady_clock;

    void Repeat(const std::string& session, Patience patience, const Start& start);
    grpc::Status Try(const std::string& session, const Start& start);
    void Wait(Time::duration pause);
    void TakeTime(UtcTime asked, Time::duration roundTrip);

    WorldContact& m_contact;
    const std::shared_ptr<ServiceTrust> m_trust;
    const std::unique_ptr<wire::World::Stub> m_stub;
    struct Stamp
    {
        std::string process;
        std::string time; // by its clock
    };
    Stamp m_answer;       // the last
    std::string m_writer; // the session that wrote last
    Stamp m_written;      // when, and who has compared since
    bool m_hasAnswered = false;
    int m_breakCount = 0;
    bool m_hasGivenUp = false; // the store is about to end, and a call has failed since
};

} // namespace lantern
