// The guild boss and the guild war.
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
