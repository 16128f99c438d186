#include "ui/pieces/CostText.h"

#include "core/GameConstants.h"

#include <cmath>

namespace lantern {

namespace {

std::string FormatAmount(const Cost& cost, double amount)
{
    return cost.bPlain ? std::to_string(std::llround(amount)) : GameUtil::FormatBigNumber(amount);
}

} // namespace

std::string FormatCost(const Cost& cost)
{
    const std::string held = FormatAmount(cost, cost.held);
    if (!cost.needed)
        return held + "/-";
    // A red that can be read on dark lacquer.
    return fmt::format("<color={}>{}</color>/{}", cost.IsMet() ? "#00ffff" : "#ff6a5a", held,
                       FormatAmount(cost, *cost.needed));
}

void ShowCost(SceneObject& button, const Cost& cost, std::string_view text)
{
    FindWidget<Text>(button, text).SetText(FormatCost(cost));
    if (SceneObject* cover = button.Find("Dimmed"))
        cover->SetActive(!cost.IsMet());
}

void ShowCardBar(SceneObject& card, const Cost& cards)
{
    auto& bar = FindWidget<Image>(card, "Bar/Bar");
    bar.SetFill(cards.needed ? static_cast<float>(cards.held / *cards.needed) : 0);
    bar.SetColour(cards.IsMet() ? GameConstants::CardBarReadyColor : GameConstants::CardBarShortColor);
    FindWidget<Text>(card, "Bar/Num").SetText(FormatCost(cards));
}

} // namespace lantern
