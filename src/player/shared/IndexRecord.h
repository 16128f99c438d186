// Progress in a sequence of stages or rewards: the index of the next one, from 0.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class IndexRecord : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init() { m_index = 0; }
    int GetIndex() const { return m_index; }
    void SetIndex(int index) { m_index = index; }

    void VisitFields(DocumentFields& fields) { fields.Required("Index", m_index); }

private:
    int m_index = 0;
};

} // namespace lantern
