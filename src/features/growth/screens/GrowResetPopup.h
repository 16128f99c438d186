// Asks whether to reset a growth page to level 0, which refunds the goods spent on it for a fee in crystals.
#pragma once

#include "core/TextId.h"
#include "player/shared/GrowStatTable.h"
#include "ui/shared/ResetPopup.h"

namespace lantern {

class GrowResetPopup : public ResetPopup
{
public:
    GrowResetPopup(GrowTabType tab, TextId question) : m_eTab(tab), m_question(question) {}

    void Reset() const;

protected:
    UpgradeResult DoReset() override;

private:
    const GrowTabType m_eTab;
    const TextId m_question;
};

class UIPopupGrowWorldBossReset : public GrowResetPopup
{
public:
    UIPopupGrowWorldBossReset() : GrowResetPopup(GrowTabType::WORLDBOSS, TextId::AskResetWorldBossGrowth) {}
};
class UIPopupGrowTotemReset : public GrowResetPopup
{
public:
    UIPopupGrowTotemReset() : GrowResetPopup(GrowTabType::TOTEM, TextId::AskResetGrowth) {}
};
class UIPopupGrowEmblemReset : public GrowResetPopup
{
public:
    UIPopupGrowEmblemReset() : GrowResetPopup(GrowTabType::EMBLEM, TextId::AskResetGrowth) {}
};

} // namespace lantern
