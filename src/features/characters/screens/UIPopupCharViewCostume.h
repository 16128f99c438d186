// Costumes of a hero: preview, purchase, equipping and ascension.
#pragma once

#include "engine/async/Task.h"
#include "features/characters/screens/UIPopupCharCostumeItem.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

// A costume in the list.
class UIPopupCharViewCostumeItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, const CostumeData* costume, bool bSelected) const;

    void OnCreate() override;

private:
    UIPopupCharCostumeItem* m_card = nullptr;
};

class UIPopupCharViewCostume : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override;
    void OnClickEsc() override;

private:
    void Show(OwnedCharacter& hero);
    void ShowCostumes(ListScroll scroll);
    void ShowButtons() const;
    void Select(int costumeId);
    void MoveChar(int direction);
    void ToggleButtonInfo();
    void ShowFullScreen(bool bFullScreen);
    void OnClickDesc();
    void OnClickBuy();
    Task<> BuyAsync();
    Task<> EquipAsync();
    Task<> TranscendAsync();
    Task<> ReturnAsync();

    OwnedCharacter* m_hero = nullptr;
    int m_nCostumeID = 0;             // selected costume; 0: none
    CostumeData* m_costume = nullptr; // the selected costume; null for none
    RowList<UIPopupCharViewCostumeItem> m_costumes;
    RowList<UIPopupCharCostumeTranscendResultItem> m_stats;
};

} // namespace lantern
