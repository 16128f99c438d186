#include "features/shop/screens/UIConsentForm.h"

#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIConsentForm);

namespace {

constexpr const char* AnswerKey = "OptionAdvertMemory";
enum Answer
{
    None,
    Yes,
    No
};

constexpr std::string_view ConsentCountries[] = {"AT", "BE", "BG", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR",
                                                 "GB", "GR", "HR", "HU", "IE", "IS", "IT", "LI", "LT", "LU", "LV",
                                                 "MT", "NL", "NO", "PL", "PT", "RO", "SE", "SI", "SK"};

} // namespace

void UIConsentForm::OnCreate()
{
    Bind("BtnYes", &UIConsentForm::OnClickAnswer, true);
    Bind("BtnNo", &UIConsentForm::OnClickAnswer, false);
}

Task<> UIConsentForm::Show()
{
    m_closed.emplace();
    co_await *m_closed;
}

void UIConsentForm::OnHide()
{
    if (m_closed)
        m_closed->Set(true);
}

void UIConsentForm::OnClickAnswer(bool bMayRemember)
{
    Preferences::Get().Write(AnswerKey, ToInt(bMayRemember ? Yes : No));
    OnClickEsc();
}

bool HouseConsent::MayRemember()
{
    return HouseConsent().GetStatus() != ConsentStatus::Required && Preferences::Get().Read(AnswerKey, 0) != No;
}

ConsentStatus HouseConsent::GetStatus() const
{
    if (std::ranges::find(ConsentCountries, GetSystemCountry()) == std::end(ConsentCountries))
        return ConsentStatus::NotRequired;
    return Preferences::Get().Read(AnswerKey, 0) == None ? ConsentStatus::Required : ConsentStatus::Obtained;
}

Task<bool> HouseConsent::ShowForm()
{
    auto* form = UIManager::Instance().OpenAbove<UIConsentForm>();
    if (!form)
        co_return false;
    co_await form->Show();
    co_return true;
}

} // namespace lantern
