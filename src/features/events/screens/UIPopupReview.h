// Asks, after a good run, for a rating in the store. The first visit there earns a hero of the top rarity.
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
