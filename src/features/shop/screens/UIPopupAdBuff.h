// The advert buffs (attack, HP, gold, experience), shown as lanterns that an advert lights for an hour.
#pragma once

#include "core/ShopTypes.h"
#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <cstdint>

namespace lantern {

class UIPopupAdBuffItem : public View
{
public:
    void Reset(AdBuffType type);

    void OnCreate() override;
    void OnUpdate() override;

private:
    void ResetText();
    void ShowState();
    Task<> OnClickWatch();

    AdBuffType m_eType = AdBuffType::ATK;
    std::int64_t m_shownLevel = -1;
    std::int64_t m_shownExp = -1;
    std::int64_t m_shownMinutes = -1;
};

class UIPopupAdBuff : public UIPopupBase
{
public:
    void Refresh() override;
};

} // namespace lantern
