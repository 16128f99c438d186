// Asks once in each run, where it is required, what adverts may know of the player. The rest of the game doesn't wait.
#pragma once

#include "engine/scene/Component.h"
#include "engine/services/ConsentService.h"

#include <memory>

namespace lantern {

class GDPRScript : public Component
{
public:
    GDPRScript(); // about our own adverts
    explicit GDPRScript(std::unique_ptr<ConsentService> service) : m_service(std::move(service)) {}

    void OnCreate() override { AskAsync().Forget(); }

private:
    Task<> AskAsync();

    const std::unique_ptr<ConsentService> m_service;
};

} // namespace lantern
