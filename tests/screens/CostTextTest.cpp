// How screens round amounts.
#include "ui/shared/CostText.h"

#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/screens/UIPopupGrow.h"
#include "features/pets/PetCollection.h"
#include "features/pets/screens/UIPopupPetIfrit.h"
#include "features/pets/screens/UIPopupPetView.h"
#include "GameFixture.h"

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

TEST_F(GameFixture, AmountOneShortReadsLessThanWhatIsNeeded)
{
    constexpr auto Stat = GrowStatType::ATTACK_GOLD;
    GrowStatData& growth = Player().GrowStats();
    growth.SetStep(GrowTabType::ENCHANT, GrowStepType::ONE);
    growth.SetStatLevel(Stat, 3511);
    Player().Profile().SetGoods(GoodsType::GOLD, growth.GetLevelUpCost(Stat) - 1);
    const auto* grow = Open<UIPopupGrow>();
    const auto& rows = grow->Find("Tab1/Scroll View/Viewport/Content").GetChildren(); // the first one is the template
    EXPECT_NE(grow->Find<Text>("Goods/Text").GetText(), FindWidget<Text>(*rows[1], "LevelUp/Text").GetText());

    TrainingRewardTrack& training = Player().Training();
    training.SetDamageTarget(1216500000);
    training.SetDamageMax(1216400000);
    const auto* dungeons = Open<UIPopupDungeon>();
    dungeons->Find<Button>("Tab/Scroll View/Viewport/Content/Tab6").OnClick();
    EXPECT_EQ(dungeons->Find<Text>("Tab6/Best/TextDamage").GetText(), "1.21C");
    EXPECT_EQ(dungeons->Find<Text>("Tab6/Target/TextDamage").GetText(), "1.22C");
}

TEST_F(GameFixture, SumOfRaidBonusesShowsNoRoundingErrors)
{
    double bonus = 0;
    for (int roll = 0; roll < 28; ++roll)
        bonus += BossRaidDiceRoll::GetComboStat(BossRaidCombo::ONE_PAIR);
    Player().BossRaidDice().SetStat(bonus);
    auto* grow = Open<UIPopupGrow>();
    grow->OpenPage(ToInt(GrowTabType::BOSS_RAID));
    EXPECT_EQ(grow->Find<Text>("Tab10/BgSum/TextSum").GetText(), "Raid stats +0.84%");
}

// The first levels add less than a hundredth of a per cent.
TEST_F(GameFixture, EachIfritLevelOfPetShowsWhatItAdds)
{
    OwnedPet& pet = *Player().Pets().GetPet(60040);
    pet.SetLevel(1);
    pet.SetTranscend(1);
    Open<UIPopupPetView>(pet);
    for (const int level : {0, 1, 50}) {
        pet.GetIfrit().SetLevel(level);
        const std::string text =
            Open<UIPopupPetIfrit>()->Find<Text>("Info/UIPopupPetIfritItem (1)/TextValue").GetText();
        const std::string now = text.substr(0, text.find(' '));
        EXPECT_EQ(text.find(now, now.size()), std::string::npos) << text;
    }
}

} // namespace lantern
