// The advert buffs (attack, HP, gold, experience), shown as lanterns that an advert lights for an hour.
#pragma once

#include "core/ShopTypes.h"
#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupAdBuffItem : public View
{
public:
    void Reset(AdBuffType type);

    void OnCreate() override;

private:
    Task<> OnClickWatch();

    AdBuffType m_eType = AdBuffType::ATK;
};

class UIPopupAdBuff : public UIPopupBase
{
public:
    void Refresh() override;
};

} // namespace lantern
