// Result of a hero's ascension: its stats before and after.
#pragma once

#include "core/StatTypes.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedCharacter;
class UIPopupCharItem;

class UIPopupCharTranscendResultItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, StatType stat) const;
};

class UIPopupCharTranscendResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const OwnedCharacter& hero);
    void Reset(); // for the hero of UIPopupCharView

private:
    UIPopupCharItem* m_card = nullptr;
    RowList<UIPopupCharTranscendResultItem> m_stats;
};

} // namespace lantern
