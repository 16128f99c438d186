#include "ui/battle/IconBuff.h"

#include "battle/UnitActiveBuffs.h"
#include "tables/HeroRows.h"
#include "ui/SpriteAtlasCache.h"

#include <utility>

namespace lantern {

void IconBuff::OnCreate()
{
    m_imgIcon = &Find<Image>("Icon");
    m_imgDimmed = &Find<Image>("Dimmed");
}

void IconBuff::Show(const BuffInstance& buff)
{
    if (std::exchange(m_row, buff.row) != buff.row) {
        SetShown("BgBuff", buff.category == BuffCategory::BUFF);
        SetShown("BgDebuff", buff.category == BuffCategory::DEBUFF);
        m_imgIcon->SetSprite(GetSprite(buff.row->GetBuffIcon()));
    }
    m_imgDimmed->SetFill(buff.totalTime > 0 ? 1 - buff.remainingTime / buff.totalTime : 0);
}

} // namespace lantern
