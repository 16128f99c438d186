#include "features/summon/screens/UIPopupSummonCeiling.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/summon/screens/SummonUtil.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "features/summon/screens/UIPopupSummonRewardConfirm.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/shared/OwnedCard.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupSummonCeiling);

namespace {

// The standing banner features no card: the guaranteed one is random.
bool IsRandom(const SummonPickUpRow& banner)
{
    return banner.GetPickUpIds().empty();
}

TextId GetDescription(const SummonPickUpRow& banner)
{
    if (banner.GetType() == SummonType::PET)
        return IsRandom(banner) ? TextId::PetGuaranteeInfo : TextId::FeaturedPetGuaranteeInfo;
    return IsRandom(banner) ? TextId::HeroGuaranteeInfo : TextId::FeaturedHeroGuaranteeInfo;
}

} // namespace

void UIPopupSummonCeiling::OnCreate()
{
    Bind("Reward/Item/BtnReceive", &UIPopupSummonCeiling::OnClickReceive);
}

void UIPopupSummonCeiling::Reset(const SummonPickUpRow& banner)
{
    m_banner = &banner;
    Refresh();
}

void UIPopupSummonCeiling::Refresh()
{
    const SummonCounter* counter = GetSummons(m_banner->GetType()).FindCounter(m_banner->GetId());
    if (!counter) // the banner has ended
        return OnClickEsc();
    const int ceiling = SummonCollection::GetCeiling(m_banner->GetId());
    const std::int64_t progress = counter->GetCeilingCount() - counter->GetReceiveCount();

    const bool bRandom = IsRandom(*m_banner);
    SetShown("Reward/Item/Weapon", bRandom);
    Find<Image>("Reward/Item/Weapon/Icon")
        .SetSprite(GetSprite(FindGoodsLook(GetRandomLegendaryGoods(m_banner->GetType()), 0).icon));
    SetShown("Reward/Item/UIPopupSummonItem", !bRandom);
    SetShown("TextDesc", !bRandom);
    if (!bRandom)
        Find("Reward/Item/UIPopupSummonItem")
            .GetOrAddComponent<UIPopupSummonItem>()
            .Reset(GetSummonGoods(m_banner->GetType()), m_banner->GetPickUpIds().front(), progress / ceiling, false);

    SetText("Title/TextDesc", GameUtil::Format(GetText(GetDescription(*m_banner)), GameUtil::FormatThousands(ceiling)));
    SetText("Ceiling/TextSum", fmt::format("({})", counter->GetCeilingCount()));
    SetText("Ceiling/Bar/Text", fmt::format("{} / {}", progress, ceiling));
    Find<Image>("Ceiling/Bar/Image").SetFill(static_cast<float>(progress) / static_cast<float>(ceiling));
    SetShown("Reward/Item/BtnReceive/Dimmed", progress < ceiling);
    SetShown("Reward/Item/BtnReceive/Noti", progress >= ceiling);
}

Task<> UIPopupSummonCeiling::OnClickReceive()
{
    const SummonPickUpRow& banner = *m_banner;
    SummonCollection& summons = GetSummons(banner.GetType());
    if (!summons.CanReceiveCeilingReward(banner.GetId()))
        co_return ShowMessage(TextId::NotReachedYet);
    const auto [id, count] = co_await Player().Host().DrawAsync([&summons, &banner](DrawTransaction&) {
        const int count = summons.ReceiveCeiling(banner.GetId());
        const int id = IsRandom(banner) ? summons.PickRandomTopGradeId() : banner.GetPickUpIds().front();
        summons.FindCard(id)->AddQuantity(count);
        return std::pair(id, count);
    });

    Refresh();
    Open<UIPopupSummonRewardConfirm>(GetText(TextId::GuaranteedReward), GetSummonGoods(banner.GetType()), id, count);
}

} // namespace lantern
