#include "features/shop/screens/UIPopupAdBuff.h"

#include "core/constants/Events.h"
#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "features/events/GuideProgress.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/screens/AdmobManager.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupAdBuff);

// --- one buff ---

void UIPopupAdBuffItem::OnCreate()
{
    Bind("Btn", &UIPopupAdBuffItem::OnClickWatch);
}

void UIPopupAdBuffItem::Reset(AdBuffType type)
{
    m_eType = type;
    const AdBuffState& buffs = Player().AdBuffs();
    const std::int64_t level = buffs.GetLevel(type);
    SetText("TextLevel", fmt::format("Lv.{}", level));
    SetText("Text", fmt::format("{} +{:.0f}%", GetText(ToInt(TextId::BlessingAttack) + ToInt(type)),
                                buffs.GetBonusPercent(type)));
    const bool bHighest = level >= GameConstants::AdBuffMaxLevel;
    const std::int64_t exp = buffs.GetExp(type);
    const std::int64_t required = buffs.GetRequiredExp(type);
    SetText("Bar/Text", bHighest ? "MAX" : fmt::format("{}/{}", exp, required));
    Find<Image>("Bar/ImgGauge").SetFill(bHighest ? 1 : static_cast<float>(exp) / static_cast<float>(required));

    const bool bActive = buffs.IsActive(type);
    SetShown("Btn", !bActive);
    SetText("Btn/Text", GetText(buffs.IsFree(type) ? TextId::ButtonFreeBlessing : TextId::ButtonWatchAd));
    SetShown("Time", bActive);
    const std::int64_t seconds = buffs.GetEndTime(type) - GameUtil::GetServerTimeSeconds() + 1;
    const std::int64_t minutes =
        std::max<std::int64_t>(1, std::min<std::int64_t>(seconds, GameConstants::SecondsPerHour) / 60);
    SetText("Time/TextTime", Player().ShopPurchases().HasBoughtProduct50001()
                                 ? GetText(TextId::BlessingAlwaysOn)
                                 : fmt::format("{}{}", minutes, GetText(TextId::MinutesSuffix)));
}

Task<> UIPopupAdBuffItem::OnClickWatch()
{
    AdBuffState& buffs = Player().AdBuffs();
    const AdBuffType type = m_eType;
    if (buffs.IsFree(type)) {
        buffs.UseFree(type);
    } else {
        const bool bWatched = co_await AdmobManager::Instance().ShowAsync();
        if (!bWatched)
            co_return;
    }
    buffs.Activate(type);
    Player().Guide().AddProgress(GuideProgressType::AD_BUFF, 1);
    Reset(type);
    Player().Host().SaveInBackground();
}

// --- all four ---

void UIPopupAdBuff::Refresh()
{
    for (const AdBuffType type : EnumMembers<AdBuffType>())
        Find(fmt::format("Grid/Item ({})", ToInt(type) + 1)).GetOrAddComponent<UIPopupAdBuffItem>().Reset(type);
}

} // namespace lantern
