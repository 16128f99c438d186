#include "ui/pieces/CostText.h"

#include "core/constants/Colours.h"

#include <cmath>

namespace lantern {

namespace {

std::string FormatAmount(const Cost& cost, double amount)
{
    return cost.bPlain ? std::to_string(std::llround(amount)) : GameUtil::FormatBigNumber(amount);
}

} // namespace

std::string FormatCost(const Cost& cost, CostGround ground)
{
    const std::string held = FormatAmount(cost, cost.held);
    if (!cost.needed)
        return held + "/-";
    const std::string needed = FormatAmount(cost, *cost.needed);
    if (cost.IsMet() && ground == CostGround::Paper)
        return held + "/" + needed;
    return fmt::format("<color={}>{}</color>/{}", cost.IsMet() ? "cyan" : "red", held, needed);
}

void ShowCost(SceneObject& button, const Cost& cost, std::string_view text)
{
    FindWidget<Text>(button, text).SetText(FormatCost(cost, CostGround::Paper));
    FindChild(button, "Dimmed").SetActive(!cost.IsMet());
}

void ShowCardBar(SceneObject& card, const Cost& cards)
{
    auto& bar = FindWidget<Image>(card, "Bar/Bar");
    bar.SetFill(cards.needed ? static_cast<float>(cards.held / *cards.needed) : 0);
    bar.SetColour(cards.IsMet() ? GameConstants::CardBarReadyColor : GameConstants::CardBarShortColor);
    FindWidget<Text>(card, "Bar/Num").SetText(FormatCost(cards));
}

} // namespace lantern
