// The game's built-in rewarded adverts: posters of the night market, each shown for a few seconds.
#pragma once

#include "engine/services/RewardedAdverts.h"
#include "ui/UIPopupBase.h"

#include <optional>

namespace lantern {

class UIHouseAdvert : public UIPopupBase
{
public:
    Task<bool> Show(int number); // index of the advert; wraps around

    void OnCreate() override;
    void OnUpdate() override;
    void OnHide() override; // however it closes

private:
    void ShowTime();

    std::optional<Pending<bool>> m_earned;
    double m_secondsLeft = 0;
    Text* m_time = nullptr;
    Image* m_gauge = nullptr;
};

class HouseAdverts : public RewardedAdverts
{
public:
    HouseAdverts(); // continues where the last run ended, if the player has consented

    // Every eighth one is unavailable, to simulate real adverts.
    void Load() override { m_bReady = ++m_number % 8 != 0; }
    bool IsReady() const override { return m_bReady; }
    Task<bool> Show() override;

private:
    int m_number;
    bool m_bReady = false;
};

} // namespace lantern
