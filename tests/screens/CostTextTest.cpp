// How buttons shorten prices.
#include "ui/shared/CostText.h"

#include <gtest/gtest.h>

namespace lantern {

TEST(CostText, UnaffordablePriceIsRoundedUp)
{
    const std::pair<Cost, std::string> cases[] = {
        {{.held = 1255000, .needed = 1260000}, "<color=red>1.25B</color>/1.26B"},
        {{.held = 12510, .needed = 12520}, "<color=red>12.5A</color>/12.6A"},
        {{.held = 12520, .needed = 12520}, "<color=cyan>12.5A</color>/12.5A"},
        {{.held = 11000, .needed = 12520}, "<color=red>11.0A</color>/12.5A"},
        {{.held = 999200, .needed = 999500}, "<color=red>999A</color>/1.00B"},
        {{.held = 0, .needed = 0}, "<color=cyan>0</color>/0"},
        {{.held = 12510}, "12.5A/-"},
        {{.held = 12510, .needed = 12520, .bPlain = true}, "<color=red>12510</color>/12520"},
    };
    for (const auto& [cost, text] : cases)
        EXPECT_EQ(FormatCost(cost), text);
}

} // namespace lantern
