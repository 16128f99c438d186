#include "features/shop/screens/UIHouseAdvert.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/device/Preferences.h"
#include "features/shop/screens/UIConsentForm.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIHouseAdvert);

namespace {

constexpr double DurationSeconds = 5;
constexpr const char* NumberKey = "AdvertNumber"; // of the last one that was seen

struct Advert
{
    std::string_view poster;
    TextId title;
    TextId text;
};
constexpr Advert Adverts[] = {{"PosterTea", TextId::AdTeaHouse, TextId::AdTeaHouseInfo},
                              {"PosterRockets", TextId::AdRockets, TextId::AdRocketsInfo},
                              {"PosterLanterns", TextId::AdPaper, TextId::AdPaperInfo}};

} // namespace

void UIHouseAdvert::OnCreate()
{
    m_time = &Find<Text>("Time/Text");
    m_gauge = &Find<Image>("Time/Bar/ImgGauge");
    Bind("BtnOK", &UIHouseAdvert::OnClickEsc);
}

Task<bool> UIHouseAdvert::Show(int number)
{
    const Advert& advert = Adverts[number % std::size(Adverts)];
    Find<Image>("Poster").SetSprite(GetSprite(advert.poster));
    SetText("Sign/Text", GetText(advert.title));
    SetText("Text", GetText(advert.text));
    m_secondsLeft = DurationSeconds;
    ShowTime();
    m_earned.emplace();
    co_return co_await *m_earned;
}

void UIHouseAdvert::OnUpdate()
{
    if (m_secondsLeft <= 0)
        return;
    m_secondsLeft -= Clock::Get().GetUnscaledDelta();
    ShowTime();
}

void UIHouseAdvert::ShowTime()
{
    const bool bOver = m_secondsLeft <= 0;
    for (const char* child : {"Time/Text", "Time/Bar", "Esc"})
        SetShown(child, !bOver);
    for (const char* child : {"Time/Done", "Time/Tick", "BtnOK"})
        SetShown(child, bOver);
    m_time->SetText(GameUtil::Format(GetText(TextId::GiftInSeconds), static_cast<int>(std::ceil(m_secondsLeft))));
    m_gauge->SetFill(static_cast<float>(1 - m_secondsLeft / DurationSeconds));
}

void UIHouseAdvert::OnHide()
{
    if (m_earned)
        m_earned->Set(m_secondsLeft <= 0);
}

HouseAdverts::HouseAdverts() : m_number(HouseConsent::MayRemember() ? Preferences::Get().Read(NumberKey, 0) : 0) {}

Task<bool> HouseAdverts::Show()
{
    m_bReady = false;
    auto* advert = UIManager::Instance().OpenAbove<UIHouseAdvert>();
    if (!advert)
        co_return false;
    if (HouseConsent::MayRemember())
        Preferences::Get().Write(NumberKey, m_number);
    co_return co_await advert->Show(m_number);
}

} // namespace lantern
