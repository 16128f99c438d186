// Covers the screen while the game waits for the network, and gives up after a while.
#pragma once

#include "core/AppTypes.h"
#include "ui/View.h"

#include <vector>

namespace lantern {

class UIBlockNetwork : public View
{
public:
    void Reset(double timeout, bool spinner);

    // What is being waited for; one kind may be there several times.
    void AddType(NetworkOpKind kind) { m_kinds.push_back(kind); }
    void RemoveType(NetworkOpKind kind);
    void RemoveTypeAll() { m_kinds.clear(); }
    bool CheckBlockType(NetworkOpKind kind) const;

private:
    std::vector<NetworkOpKind> m_kinds;
};

} // namespace lantern
