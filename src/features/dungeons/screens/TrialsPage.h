// Page of the trials: battles against fixed parties, in a fixed order. The latest victory sets the stat bonus of all
// heroes.
#pragma once

#include "features/dungeons/screens/StageListPage.h"

namespace lantern {

class TrialsPage : public StageListPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    void ShowRank() const;

    RowList<View> m_trials;
};

} // namespace lantern
