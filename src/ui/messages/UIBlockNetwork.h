// Network overlay: blocks input while the game waits for the network, and reports a timeout. The spinner appears after
// a moment, so that short waits stay invisible.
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

    // The outstanding operations. There may be several of a kind.
    void AddType(NetworkOpKind kind) { m_kinds.push_back(kind); }
    void RemoveType(NetworkOpKind kind);
    void RemoveTypeAll() { m_kinds.clear(); }
    bool CheckBlockType(NetworkOpKind kind) const;

private:
    std::vector<NetworkOpKind> m_kinds;
    double m_start = 0; // of the wait, in real time
    double m_timeout = 0;
    bool m_bSpinner = false;
};

} // namespace lantern
