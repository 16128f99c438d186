#include "features/lobby/screens/UILobbyRewardText.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "engine/device/Clock.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr float FadeSeconds = 0.2f;
} // namespace

void UILobbyRewardText::Reset(GoodsType goods, double amount, float seconds)
{
    m_eGoods = goods;
    m_dAmount = amount;
    m_fTime = seconds;
    GetObject().SetActive(seconds > 0);
    if (seconds <= 0)
        return;
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(goods)));
    SetText("Text", "+" + GameUtil::FormatBigNumber(amount));
    GetObject().SetOpacity(std::min(1.0f, seconds / FadeSeconds));
}

void UILobbyRewardText::OnUpdate()
{
    m_fTime -= static_cast<float>(Clock::Get().GetDelta());
    GetObject().SetOpacity(std::clamp(m_fTime / FadeSeconds, 0.0f, 1.0f));
    if (m_fTime <= 0)
        GetObject().SetActive(false);
}

} // namespace lantern
