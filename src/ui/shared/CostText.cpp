#include "ui/shared/CostText.h"

#include "core/constants/Colours.h"

#include <cmath>

namespace lantern {

namespace {

std::string FormatAmount(const Cost& cost, double amount)
{
    return cost.bPlain ? std::to_string(std::llround(amount)) : GameUtil::FormatBigNumber(amount);
}

std::string FormatPlain(const Cost& cost)
{
    return fmt::format("{}/{}", FormatAmount(cost, cost.held), FormatPrice(cost));
}

} // namespace

std::string FormatPrice(const Cost& cost)
{
    if (!cost.needed)
        return "-";
    std::string price = FormatAmount(cost, *cost.needed);
    if (cost.IsMet() || price != FormatAmount(cost, cost.held))
        return price;
    const double lastDigit = std::pow(10, std::floor(std::log10(*cost.needed)) - 2);
    return FormatAmount(cost, std::ceil(*cost.needed / lastDigit) * lastDigit);
}

std::string FormatCost(const Cost& cost)
{
    if (!cost.needed)
        return FormatPlain(cost);
    return fmt::format("<color={}>{}</color>/{}", cost.IsMet() ? "cyan" : "red", FormatAmount(cost, cost.held),
                       FormatPrice(cost));
}

void WriteCost(Text& text, const Cost& cost)
{
    const bool bDarkLetters = text.GetColour().g < 0.5f;
    text.SetText(cost.IsMet() && bDarkLetters ? FormatPlain(cost) : FormatCost(cost));
}

void ShowCost(SceneObject& button, const Cost& cost, std::string_view text)
{
    FindChild(button, "Dimmed").SetActive(!cost.IsMet()); // first: it also changes the letters
    WriteCost(FindWidget<Text>(button, text), cost);
}

void ShowCardBar(SceneObject& card, const Cost& cards)
{
    auto& bar = FindWidget<Image>(card, "Bar/Bar");
    bar.SetFill(cards.needed ? static_cast<float>(cards.held / *cards.needed) : 0);
    bar.SetColour(cards.IsMet() ? GameConstants::CardBarReadyColor : GameConstants::CardBarShortColor);
    FindWidget<Text>(card, "Bar/Num").SetText(FormatCost(cards));
}

} // namespace lantern
