#include "features/shop/screens/GDPRScript.h"

#include "features/shop/screens/UIConsentForm.h"

namespace lantern {

GDPRScript::GDPRScript() : GDPRScript(std::make_unique<HouseConsent>()) {}

// Who closes the form without an answer sees it again.
Task<> GDPRScript::AskAsync()
{
    if (!co_await m_service->Update())
        co_return;
    while (m_service->GetStatus() == ConsentStatus::Required)
        if (!co_await m_service->ShowForm())
            co_return;
}

} // namespace lantern
