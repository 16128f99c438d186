// Full-screen reveal of each new hero or pet of high rarity, before the result screen.
#pragma once

#include "features/summon/screens/SummonUtil.h"
#include "ui/shared/TimedScreen.h"

namespace lantern {

class UIPopupSummonResultIllu : public TimedScreen
{
public:
    void Reset(SummonOutcome outcome);
    void OnClickEsc() override; // continues with the next one

protected:
    virtual void ShowModels(int id) = 0;

private:
    void ShowCard();

    SummonOutcome m_outcome;
    size_t m_index = 0; // of the new hero or pet that is shown
};

class UIPopupSummonResultIlluChar : public UIPopupSummonResultIllu
{
protected:
    void ShowModels(int id) override;
};

class UIPopupSummonResultIlluPet : public UIPopupSummonResultIllu
{
protected:
    void ShowModels(int id) override;
};

} // namespace lantern
