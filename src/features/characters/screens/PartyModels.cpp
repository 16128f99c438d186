#include "features/characters/screens/PartyModels.h"

#include "core/constants/Party.h"
#include "engine/ui/Button.h"
#include "ui/shared/ModelSlot.h"

#include <algorithm>
#include <numeric>

namespace lantern {

namespace {
constexpr float FigureScale = 0.85f;
// Factors of that: larger figures would hide those behind them.
constexpr float FewSize = 0.85f;
constexpr float ManySize = 0.7f;
constexpr int Few = 9;
constexpr float AuraStrength = 0.5f;
// Tap area of a hero: the whole figure, or only up to the shoulders if the place behind is free.
constexpr Vec2 Body{1.5f, 2.2f};
constexpr Vec2 BodyBeforePlace{1.5f, 1.2f};
} // namespace

void PartyModels::Create(SceneObject& place, const std::function<void(int slot)>& tapped)
{
    // Created from back to front, so that front figures are drawn last.
    const auto& positions = GameConstants::DeckViewPositions;
    std::array<size_t, GameConstants::DeckSlotCount> order;
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, std::greater(), [&](size_t slot) { return std::pair(positions[slot].y, slot); });
    for (const size_t slot : order) {
        SceneObject& figure = place.AddChild(std::to_string(slot));
        figure.SetPosition(positions[slot]);
        figure.SetPivot({0.5f, 0});
        if (tapped)
            figure.AddComponent<Button>().SetOnClick([tapped, slot] { tapped(static_cast<int>(slot)); });
        m_places[slot] = &figure;
    }
}

void PartyModels::SetCount(int members)
{
    for (SceneObject* figure : m_places)
        figure->SetScale(FigureScale * (members > Few ? ManySize : FewSize));
}

void PartyModels::Show(int slot, const std::string& model, bool bFreeBehind)
{
    SceneObject& figure = *m_places.at(static_cast<size_t>(slot));
    ShowModel(figure, model).SetAuraStrength(AuraStrength);
    figure.SetSizeDelta(bFreeBehind ? BodyBeforePlace : Body);
    figure.SetActive(!model.empty());
}

} // namespace lantern
