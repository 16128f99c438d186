// Dungeon page of the guild screen: leads to the guild boss and the guild war, and shows their tickets.
#pragma once

#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GuildDungeonPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;
};

} // namespace lantern
