// Consent form for the game's built-in adverts (UIHouseAdvert): may they remember which ones the player has seen? It is
// shown where the law requires consent; elsewhere the answer is yes.
#pragma once

#include "engine/services/ConsentService.h"
#include "ui/UIPopupBase.h"

#include <optional>

namespace lantern {

class UIConsentForm : public UIPopupBase
{
public:
    Task<> Show();

    void OnCreate() override;
    void OnHide() override; // however it closes
    bool KeyDownEsc() override { return true; }

private:
    void OnClickAnswer(bool bMayRemember);

    std::optional<Pending<bool>> m_closed;
};

// The consent service for these adverts.
class HouseConsent : public ConsentService
{
public:
    static bool MayRemember();

    Task<bool> Update() override { co_return true; }
    ConsentStatus GetStatus() const override;
    Task<bool> ShowForm() override;
};

} // namespace lantern
