#include "engine/documents/DocumentDatabase.h"

#include "engine/documents/WorldTables.h"
#include "engine/documents/WriteTurn.h"

#include <algorithm>
#include <utility>

namespace lantern {

DocumentDatabase::DocumentDatabase(const std::filesystem::path& place, const DocumentWorld& world)
    : m_sql(OpenSql(place)),
      m_news(*m_sql, world),
      m_transaction(*m_sql, world)
{
    PrepareWorldTables(*m_sql, [&] {
        m_transaction.Begin(AnySize);
        if (world.found)
            world.found(m_transaction);
        m_transaction.Finish(false);
    });
}

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work, size_t mostRead)
{
    m_sql->Read([&] {
        m_transaction.Begin(mostRead);
        work(m_transaction);
    });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability,
                             const ExpectedWrite& expected)
{
    bool isReadAhead = m_sql->WritersTakeTurns() && !expected.written.empty();
    if (isReadAhead) // what is read before one's turn keeps nobody waiting
        m_sql->Read([&] {
            m_transaction.Begin(expected.mostRead);
            m_transaction.ReadAhead(expected);
            m_transaction.LearnSizes(expected.written);
        });

    const auto isChannel = [this](const DocumentReference& document) { return IsChannel(document); };
    const bool isTalk = !expected.written.empty() && std::ranges::all_of(expected.written, isChannel);
    bool isRepeated = false;
    std::optional<WriteTurn> turn;
    const auto attempt = [&] {
        if (std::exchange(isRepeated, true) && !turn)
            turn.emplace(GetChanges()); // others want the same documents
        if (std::exchange(isReadAhead, false))
            m_transaction.BeginWithKnown(expected.mostRead);
        else
            m_transaction.Begin(expected.mostRead);
        work(m_transaction);
        m_transaction.Finish(isTalk);
        m_news.Announce(GetChanges());
        if (durability == Durability::ProcessEnd &&
            std::ranges::all_of(GetChanges(), isChannel, &DocumentChange::document))
            m_sql->Hurry(); // talk may be lost, and a channel can't wait for the disk after each word
    };
    if (isTalk) // lines don't depend on each other
        return m_sql->WriteKeyed(attempt, durability);
    m_sql->Write(attempt, durability);
    m_transaction.RememberSizes();
}

} // namespace lantern
