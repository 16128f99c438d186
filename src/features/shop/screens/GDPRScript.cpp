#include "features/shop/screens/GDPRScript.h"

#include "features/shop/screens/UIConsentForm.h"

namespace lantern {

GDPRScript::GDPRScript() : GDPRScript(std::make_unique<HouseConsent>()) {}

// Asks again when the form is closed without an answer.
Task<> GDPRScript::AskAsync()
{
    if (!co_await m_service->Update())
        co_return;
    while (m_service->GetStatus() == ConsentStatus::Required)
        if (!co_await m_service->ShowForm())
            co_return;
}

} // namespace lantern
