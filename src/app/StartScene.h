// Starts the game and forwards the application's callbacks to it. It is the first object in the scene, so that each
// frame simulates the battle before anything draws it.
#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <utility>

namespace lantern {

class StartScene : public Component
{
public:
    // `player` is a preset or file, as for --player: the game signs in as a guest with its progress. If it is empty,
    // the game starts at the title.
    explicit StartScene(std::string player) : m_player(std::move(player)) {}

    void OnStart() override;
    void OnUpdate() override;
    void OnPause(bool paused) override;
    void OnQuit() override;

private:
    const std::string m_player;
};

} // namespace lantern
