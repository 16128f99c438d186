// Result of a costume's ascension: its bonuses before and after.
#pragma once

#include "features/characters/screens/UIPopupCharCostumeItem.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupCharCostumeTranscendResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const OwnedCharacter& hero, const CostumeData& costume);

private:
    UIPopupCharCostumeItem* m_card = nullptr;
    RowList<UIPopupCharCostumeTranscendResultItem> m_stats;
};

} // namespace lantern
