// Asks with which other team a team swaps its round.
#pragma once

#include "ui/UIPopupBase.h"

#include <array>

namespace lantern {

class UIPopupCharArenaGlobalDeckChange : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(int team);

private:
    void Choose(int other);
    void OnClickOk();

    int m_team = 0;
    std::array<int, 2> m_others{};
    int m_chosen = 0; // index in m_others
};

} // namespace lantern
