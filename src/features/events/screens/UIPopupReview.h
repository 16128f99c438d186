// Asks, after a good run, for a rating in the store. Who goes there is thanked with a hero of the top rarity, once.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupReview : public UIPopupBase
{
public:
    void OnCreate() override;

private:
    Task<> OnClickOk();
};

} // namespace lantern
