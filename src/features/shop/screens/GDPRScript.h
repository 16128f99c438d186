// Asks at the start for consent to personalised adverts, where the law requires it. The game doesn't wait for the
// answer.
#pragma once

#include "engine/scene/Component.h"
#include "engine/services/ConsentService.h"

#include <memory>

namespace lantern {

class GDPRScript : public Component
{
public:
    GDPRScript(); // for the game's built-in adverts
    explicit GDPRScript(std::unique_ptr<ConsentService> service) : m_service(std::move(service)) {}

    void OnCreate() override { AskAsync().Forget(); }

private:
    Task<> AskAsync();

    const std::unique_ptr<ConsentService> m_service;
};

} // namespace lantern
