#include "ui/battle/UIHpBar.h"

#include "battle/BattleUnit.h"
#include "core/GameOptions.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr size_t MaxBossIcons = 10;
constexpr float IconSize = 50;
constexpr Colour EnemyColour{1, 0.16f, 0.12f, 1};

bool IsShown(const BattleUnit& unit, const BuffInstance& buff)
{
    if (buff.category == BuffCategory::NONE)
        return false;
    return buff.category != BuffCategory::BUFF || unit.GetSide() != TeamSide::PLAYER ||
           GameOptions::Instance().GetShowBuff();
}

} // namespace

bool UIHpBar::IsAbove(const BattleUnit& unit)
{
    if (unit.GetBattleType() == BattleType::TOUCH_DUNGEON || unit.GetKind() == UnitKind::BOSS_RAID)
        return false;
    if (unit.GetKind() == UnitKind::STAGE_BOSS)
        return unit.GetVariant() == BossVariant::FLUE || unit.GetVariant() == BossVariant::TOLL;
    return !unit.IsScoreBoss();
}

void UIHpBar::OnCreate()
{
    m_gauge.Create(*this, "HPGauge");
    m_gaugeObject = &Find("HPGauge");
    m_buffContent = &Find("Buff/Scroll View/Viewport/Content");
}

void UIHpBar::SetBoss()
{
    ShowGauge(false);
    m_iconLimit = MaxBossIcons;
}

void UIHpBar::ShowGauge(bool bShown, float size)
{
    m_gaugeObject->SetActive(bShown);
    m_gaugeObject->SetScale(size);
}

void UIHpBar::SetEnemy()
{
    Find<Image>("HPGauge/ImgHP").SetColour(EnemyColour);
}

void UIHpBar::Show(const BattleUnit& unit, ShownBuffs& shown)
{
    m_gauge.Show(unit);
    ShowBuffs(unit, shown);
}

void UIHpBar::ShowBuffs(const BattleUnit& unit, ShownBuffs& shown)
{
    size_t count = 0;
    for (const BuffInstance& buff : unit.GetBuffs().GetBuffs()) {
        if (count == m_iconLimit)
            break;
        if (!IsShown(unit, buff) || std::ranges::find(shown, buff.row) != shown.end())
            continue;
        shown.push_back(buff.row);
        if (count == m_listIconBuff.size())
            m_listIconBuff.push_back(
                &Layouts::Get().Create("Battle/IconBuff", *m_buffContent).GetOrAddComponent<IconBuff>());
        m_listIconBuff[count]->GetObject().SetActive(true);
        m_listIconBuff[count]->Show(buff);
        ++count;
    }
    for (size_t i = count; i < m_listIconBuff.size(); ++i)
        m_listIconBuff[i]->GetObject().SetActive(false);
    m_buffContent->SetX(static_cast<float>(count) * IconSize * m_buffContent->GetScale().x / -2);
}

} // namespace lantern
