#include "features/characters/screens/PartyModels.h"

#include "core/constants/Party.h"
#include "engine/ui/Button.h"
#include "ui/shared/ModelSlot.h"

#include <algorithm>
#include <numeric>

namespace lantern {

namespace {
constexpr float ModelScale = 0.85f;
// Multiplied with that. In a large party, larger models would hide the ones behind them.
constexpr float SmallPartyScale = 0.85f;
constexpr float LargePartyScale = 0.7f;
constexpr int SmallPartySize = 9;
constexpr float AuraStrength = 0.5f;
// Tap area of a hero: the whole model, or only up to the shoulders if the slot behind is free.
constexpr Vec2 TapArea{1.5f, 2.2f};
constexpr Vec2 ShortTapArea{1.5f, 1.2f};
} // namespace

void PartyModels::Create(SceneObject& parent, const std::function<void(int slot)>& onTap)
{
    // Created from back to front, so that front models are drawn last and get taps first.
    const auto& positions = GameConstants::DeckViewPositions;
    std::array<size_t, GameConstants::DeckSlotCount> order;
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, std::greater(), [&](size_t slot) { return std::pair(positions[slot].y, slot); });
    for (const size_t slot : order) {
        SceneObject& model = parent.AddChild(std::to_string(slot));
        model.SetPosition(positions[slot]);
        model.SetPivot({0.5f, 0});
        if (onTap)
            model.AddComponent<Button>().SetOnClick([onTap, slot] { onTap(static_cast<int>(slot)); });
        m_slots[slot] = &model;
    }
}

void PartyModels::SetCount(int members)
{
    for (SceneObject* model : m_slots)
        model->SetScale(ModelScale * (members > SmallPartySize ? LargePartyScale : SmallPartyScale));
}

void PartyModels::Show(int slot, const std::string& modelName, bool bFreeBehind)
{
    SceneObject& model = *m_slots.at(static_cast<size_t>(slot));
    ShowModel(model, modelName).SetAuraStrength(AuraStrength);
    model.SetSizeDelta(bFreeBehind ? ShortTapArea : TapArea);
    model.SetActive(!modelName.empty());
}

} // namespace lantern
