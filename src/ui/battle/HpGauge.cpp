#include "ui/battle/HpGauge.h"

#include "battle/BattleUnit.h"
#include "engine/device/Clock.h"
#include "ui/View.h"

#include <cmath>
#include <fmt/format.h>

namespace lantern {

namespace {
constexpr float TrailSeconds = 0.06f; // in which most of the lost HP vanishes
} // namespace

void HpGauge::Create(const View& view, std::string_view path)
{
    m_imgHP = &view.Find<Image>(fmt::format("{}/ImgHP", path));
    m_imgHPBack = &view.Find<Image>(fmt::format("{}/ImgHPBack", path));
    m_imgShield = &view.Find<Image>(fmt::format("{}/ImgShield", path));
}

void HpGauge::Show(const BattleUnit& unit)
{
    const double shields = unit.GetShield() + unit.GetShieldCount();
    const double total = unit.GetStat(StatType::HP) + shields;
    const auto share = [total](double amount) { return total > 0 ? static_cast<float>(amount / total) : 0.0f; };
    const float outer = share(unit.GetHp() + shields);
    const float left = std::exp(-static_cast<float>(Clock::Get().GetDelta()) / TrailSeconds);
    m_imgHP->SetFill(share(unit.GetHp()));
    m_imgShield->SetFill(outer);
    m_imgHPBack->SetFill(std::max(outer, outer + (m_imgHPBack->GetFill() - outer) * left));
}

} // namespace lantern
