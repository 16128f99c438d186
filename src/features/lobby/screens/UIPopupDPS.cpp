#include "features/lobby/screens/UIPopupDPS.h"

#include "battle/BattleModeManager.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupDPS);

namespace {

constexpr Colour RankColours[] = {{1, 0.604f, 0.239f, 1}, {1, 0.812f, 0.42f, 1}, {0.561f, 0.878f, 0.753f, 1}};

BattleTeam& GetParty()
{
    return BattleModeManager::Get().GetTeam(TeamSide::PLAYER);
}

} // namespace

void UIPopupDPSItem::OnCreate()
{
    m_picture = &Find("UIPopupCharItem").GetOrAddComponent<UIPopupProfileItem>();
}

void UIPopupDPSItem::Reset(const BattleUnit& unit, int rank, const std::string& damage, double share)
{
    m_picture->Reset(unit.GetCharId(), unit.GetCostumeId(), "");
    SetText("TextRank", std::to_string(rank));
    SetText("TextName", GetText(unit.GetCharId()));
    SetText("TextDamage", damage);
    auto& gauge = Find<Image>("Gauge/Image");
    gauge.SetFill(static_cast<float>(share));
    gauge.SetColour(RankColours[std::min<size_t>(rank, std::size(RankColours)) - 1]);
}

void UIPopupDPS::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/UIPopupDPSItem", {.pitch = 156, .margin = 10});
    Bind("Bottom/Stop", &UIPopupDPS::SetPlay, false);
    Bind("Bottom/Play", &UIPopupDPS::SetPlay, true);
    Bind("Bottom/Reset", &UIPopupDPS::Reset);
    Bind("Bottom/Change", &UIPopupDPS::OnClickChange);
}

void UIPopupDPS::Reset()
{
    GetParty().ResetTotalDamage();
    BattleModeManager::Get().SetDamageCounted(m_bPlay);
    m_elapsed = 0;
    Show(ListScroll::ToStart);
}

void UIPopupDPS::OnHide()
{
    BattleModeManager::Get().SetDamageCounted(false);
}

void UIPopupDPS::OnUpdate()
{
    if (!m_bPlay)
        return;
    m_elapsed += Clock::Get().GetDelta();
    m_secondsToRefresh -= Clock::Get().GetDelta();
    if (m_secondsToRefresh <= 0)
        Refresh();
}

void UIPopupDPS::SetPlay(bool bPlay)
{
    m_bPlay = bPlay;
    BattleModeManager::Get().SetDamageCounted(bPlay);
    Refresh();
}

void UIPopupDPS::OnClickChange()
{
    m_bTotal = !m_bTotal;
    Refresh();
}

std::string UIPopupDPS::FormatDamage(double damage) const
{
    return GameUtil::FormatBigNumber(m_bTotal ? damage : damage / std::max(1.0, m_elapsed));
}

void UIPopupDPS::Show(ListScroll scroll)
{
    m_secondsToRefresh = 1;
    std::vector<const BattleUnit*> units;
    double total = 0;
    for (const BattleUnit& unit : GetParty())
        if (unit.GetCharId() > 0) {
            units.push_back(&unit);
            total += unit.GetTotalDamage();
        }
    std::ranges::sort(units, std::greater(), &BattleUnit::GetTotalDamage);

    const std::string& sum = GetText(TextId::TotalDamage);
    SetText("Background/TextTitle", m_bTotal ? sum : "DPS");
    SetText("Bottom/Change/Text", m_bTotal ? "DPS" : sum); // the other mode
    SetText("Info/TextTimeValue", fmt::format("{:.0f}{}", std::floor(m_elapsed), GetText(TextId::SecondsSuffix)));
    SetText("Info/TextDamage", GetText(m_bTotal ? TextId::MeterDamage : TextId::MeterDamagePerSecond));
    SetText("Info/TextDamageValue", FormatDamage(total));
    SetShown("Bottom/Stop", m_bPlay);
    SetShown("Bottom/Play", !m_bPlay);

    const double best = units.empty() ? 0 : units.front()->GetTotalDamage();
    int rank = 0;
    m_rows.Fill(
        units,
        [&](UIPopupDPSItem& row, const BattleUnit* unit) {
            const double damage = unit->GetTotalDamage();
            row.Reset(*unit, ++rank, FormatDamage(damage), best > 0 ? damage / best : 0);
        },
        scroll);
}

} // namespace lantern
