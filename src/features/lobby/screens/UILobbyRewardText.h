// A line with goods that the party has just earned. New lines push the others down; each fades by itself.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

namespace lantern {

class UILobbyRewardText : public View
{
public:
    void Reset(GoodsType goods, double amount, float seconds);
    void CopyItem(const UILobbyRewardText& other) { Reset(other.m_eGoods, other.m_dAmount, other.m_fTime); }

    void OnUpdate() override;

private:
    GoodsType m_eGoods = GoodsType::GOLD;
    double m_dAmount = 0;
    float m_fTime = 0; // until it disappears
};

} // namespace lantern
