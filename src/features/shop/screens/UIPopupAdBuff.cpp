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
    m_shownMinutes = -1;
    SetText("Btn/Text", GetText(Player().AdBuffs().IsFree(type) ? TextId::ButtonFreeBlessing : TextId::ButtonWatchAd));
    ResetText();
    ShowState();
}

void UIPopupAdBuffItem::ResetText()
{
    const AdBuffState& buffs = Player().AdBuffs();
    m_shownLevel = buffs.GetLevel(m_eType);
    m_shownExp = buffs.GetExp(m_eType);
    SetText("TextLevel", fmt::format("Lv.{}", m_shownLevel));
    SetText("Text", fmt::format("{} +{:.0f}%", GetText(ToInt(TextId::BlessingAttack) + ToInt(m_eType)),
                                buffs.GetBonusPercent(m_eType)));
    const bool bHighest = m_shownLevel >= GameConstants::AdBuffMaxLevel;
    const std::int64_t required = buffs.GetRequiredExp(m_eType);
    SetText("Bar/Text", bHighest ? "MAX" : fmt::format("{}/{}", m_shownExp, required));
    Find<Image>("Bar/ImgGauge").SetFill(bHighest ? 1 : static_cast<float>(m_shownExp) / static_cast<float>(required));
}

// Shows the remaining time, or the button to start the buff.
void UIPopupAdBuffItem::ShowState()
{
    const AdBuffState& buffs = Player().AdBuffs();
    const bool bActive = buffs.IsActive(m_eType);
    const std::int64_t seconds = buffs.GetEndTime(m_eType) - GameUtil::GetServerTimeSeconds() + 1;
    const std::int64_t minutes =
        bActive ? std::max<std::int64_t>(1, std::min<std::int64_t>(seconds, GameConstants::SecondsPerHour) / 60) : 0;
    if (minutes == m_shownMinutes)
        return;
    m_shownMinutes = minutes;
    SetShown("Btn", !bActive);
    SetShown("Time", bActive);
    SetText("Time/TextTime", Player().ShopPurchases().HasBoughtProduct50001()
                                 ? GetText(TextId::BlessingAlwaysOn)
                                 : fmt::format("{}{}", minutes, GetText(TextId::MinutesSuffix)));
}

void UIPopupAdBuffItem::OnUpdate()
{
    const AdBuffState& buffs = Player().AdBuffs();
    if (buffs.GetLevel(m_eType) != m_shownLevel || buffs.GetExp(m_eType) != m_shownExp)
        ResetText();
    ShowState();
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
    Player().Host().SaveInBackground(UserPart::AD_BUFFS);
}

// --- all four ---

void UIPopupAdBuff::Refresh()
{
    for (const AdBuffType type : EnumMembers<AdBuffType>())
        Find(fmt::format("Grid/Item ({})", ToInt(type) + 1)).GetOrAddComponent<UIPopupAdBuffItem>().Reset(type);
}

} // namespace lantern
