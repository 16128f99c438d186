// Adverts of our own, from the night market: a few seconds each, with a reward at the end.
#pragma once

#include "engine/services/RewardedAdverts.h"
#include "ui/UIPopupBase.h"

#include <optional>

namespace lantern {

class UIHouseAdvert : public UIPopupBase
{
public:
    Task<bool> Show(int number); // which advert; they come round and round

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
    HouseAdverts(); // goes on where the last run ended, if it may

    // Every eighth one isn't available, as happens with real adverts.
    void Load() override { m_bReady = ++m_number % 8 != 0; }
    bool IsReady() const override { return m_bReady; }
    Task<bool> Show() override;

private:
    int m_number;
    bool m_bReady = false;
};

} // namespace lantern
