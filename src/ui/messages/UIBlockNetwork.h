// Covers the screen while the game waits for the network, and gives up after a while. Most waits are over before there
// is anything to see of it; it takes all taps from the beginning.
#pragma once

#include "core/AppTypes.h"
#include "ui/View.h"

#include <vector>

namespace lantern {

class UIBlockNetwork : public View
{
public:
    void Reset(double timeout, bool spinner);
    void OnUpdate() override;

    // What is being waited for; one kind may be there several times.
    void AddType(NetworkOpKind kind) { m_kinds.push_back(kind); }
    void RemoveType(NetworkOpKind kind);
    void RemoveTypeAll() { m_kinds.clear(); }
    bool CheckBlockType(NetworkOpKind kind) const;

private:
    std::vector<NetworkOpKind> m_kinds;
    double m_since = 0; // real time at which the wait began
    double m_timeout = 0;
    bool m_bSpinner = false;
};

} // namespace lantern
