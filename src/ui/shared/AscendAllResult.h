// Base of the screens that list the heroes or pets ascended with one tap. The layout's card is named after its class,
// `Card`.
#pragma once

#include "engine/scene/ClassName.h"
#include "ui/shared/RowList.h"
#include "ui/SoundService.h"
#include "ui/UIPopupBase.h"

#include <fmt/format.h>
#include <vector>

namespace lantern {

template <class Card>
class AscendAllResult : public UIPopupBase
{
public:
    void OnCreate() override
    {
        m_cards.Create(*this, fmt::format("Scroll View/Viewport/Content/{}", ClassName<Card>()),
                       {.columns = 5, .pitch = 230, .margin = 20, .freeAbove = 0.4f});
    }

    void Reset(const std::vector<int>& ids)
    {
        m_cards.Fill(ids, [this](Card& card, int id) {
            Show(card, id);
            card.ShowTranscendEf();
        });
        SoundService::Instance().PlaySound(SoundId::UI_TRANSCEND);
    }

protected:
    virtual void Show(Card& card, int id) = 0;

private:
    RowList<Card> m_cards;
};

} // namespace lantern
