// Trials against prepared parties, one after the other. The last one that was passed makes every hero stronger.
#pragma once

#include "features/dungeons/screens/DungeonPage.h"

namespace lantern {

class TrialsPage : public DungeonPage
{
public:
    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    void ShowRank() const;

    RowList<View> m_trials;
};

} // namespace lantern
