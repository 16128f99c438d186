#include "features/summon/screens/UIPopupSummon.h"

#include "core/constants/Chance.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "core/PlayerSettings.h"
#include "core/TextId.h"
#include "features/events/GuideProgress.h"
#include "features/summon/screens/SummonButtons.h"
#include "features/summon/screens/SummonSteps.h"
#include "features/summon/screens/UIPopupSummonCeiling.h"
#include "features/summon/screens/UIPopupSummonRateInfo.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "features/summon/screens/UIPopupSummonResultIllu.h"
#include "features/summon/screens/UIPopupSummonRewardConfirm.h"
#include "features/summon/screens/UIPopupSummonRewardInfo.h"
#include "features/summon/SummonBanners.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/StageUnlock.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupSummon);

namespace {

constexpr float PageDotDistance = 40;

// What differs between the tabs for heroes and pets.
struct SummonLook
{
    std::string_view sprite;
    std::string_view setting; // the selected banner, in PlayerSettings
    TextId title;
};
constexpr EnumArray<SummonType, SummonLook> Looks{{SummonLook{"Char", "SummonTabID_Char", TextId::HeroSummon},
                                                   SummonLook{"Pet", "SummonTabID_Pet", TextId::PetSummon}}};

std::string GetTitle(const SummonPickUpRow& banner)
{
    if (banner.GetId() == SummonCollection::StandingBanner)
        return GetText(Looks[banner.GetType()].title);
    std::string names;
    for (const int id : banner.GetPickUpIds())
        names += (names.empty() ? "" : ", ") + GetText(id);
    return GameUtil::Format(GetText(TextId::FeaturedSummon), names);
}

std::string GetPicture(const SummonPickUpRow& banner)
{
    return fmt::format("Summon_{}_{}", Looks[banner.GetType()].sprite, banner.GetImage());
}

std::string GetButtonPicture(const SummonPickUpRow& banner)
{
    return fmt::format("Summon_{}_{}_Bt", Looks[banner.GetType()].sprite, banner.GetImage());
}

int FindIndex(const TableManager::Banners& banners, const SummonPickUpRow& banner)
{
    return static_cast<int>(std::ranges::find(banners, &banner) - banners.begin());
}

// Wraps around at both ends.
const SummonPickUpRow& GetBanner(const TableManager::Banners& banners, int index)
{
    const int count = static_cast<int>(banners.size());
    return *banners.at(static_cast<size_t>((index + count) % count));
}

} // namespace

void UIPopupSummon::OnCreate()
{
    m_tabs.Create(*this, ToInt(SummonType::MAX), {.button = "TabMain/Scroll View/Viewport/Content/Tab{}"},
                  [this](int tab) { OnClickTabMain(SummonType(tab)); });
    m_tabs.SetSelectCondition(
        [](int tab) { return SummonType(tab) != SummonType::PET || RequireStage(GameConstants::PetUnlockStage); });
    m_pageDots.Create(*this, "TabSummon/Mark/Mark", {});
    m_steps = &Find("MidInfo/PickUp").AddComponent<SummonSteps>();
    m_buttons = &Find("MidInfo/Bottom").AddComponent<SummonButtons>();
    m_buttons->SetHandlers([this] { OnClickSummonAD().Forget(); },
                           [this](int count) { OnClickSummon(count).Forget(); });

    Bind("TabSummon/btnLeft", &UIPopupSummon::StepBanner, -1);
    Bind("TabSummon/btnRight", &UIPopupSummon::StepBanner, 1);
    Bind("MidInfo/btnRate", &UIPopupSummon::OpenRates);
    Bind("MidInfo/Summon/btnReward", &UIPopupSummon::OnClickLevelReward);
    Bind("MidInfo/Summon/btnRewardInfo", &UIPopupSummon::OpenLevelRewards);
    Bind("MidInfo/Ceiling/btnReward", &UIPopupSummon::OpenCeiling);
    Bind("MidInfo/Ceiling/btnRewardInfo", &UIPopupSummon::OpenCeiling);
}

void UIPopupSummon::Reset()
{
    RemoveExpiredBanners(Player());
    m_tabs.Select(ToInt(m_eType));
}

void UIPopupSummon::Refresh()
{
    const SummonPickUpRow* chosen = m_banner;
    RemoveExpiredBanners(Player());
    FindBanner();
    auto* results = Opened<UIPopupSummonResult>();
    if (results && m_banner != chosen)
        results->OnClickEsc(); // its buttons would summon on a banner that the player hasn't chosen
    ShowBanner(ListScroll::Keep);
}

void UIPopupSummon::OnClickTabMain(SummonType type)
{
    m_eType = type;
    FindBanner();
    ShowBanner(ListScroll::ToStart);
}

// Falls back to the standing banner when the selected one has expired.
void UIPopupSummon::FindBanner()
{
    const int selected = PlayerSettings::Get().Read(Looks[m_eType].setting, SummonCollection::StandingBanner);
    m_banner = Tables().GetSummonPickUp(m_eType, selected);
    if (!m_banner)
        m_banner = Tables().GetSummonPickUp(m_eType, SummonCollection::StandingBanner);
}

void UIPopupSummon::StepBanner(int step)
{
    const TableManager::Banners& banners = Tables().GetSummonPickUps(m_eType);
    const int id = GetBanner(banners, FindIndex(banners, *m_banner) + step).GetId();
    PlayerSettings::Get().Write(Looks[m_eType].setting, id);
    if (id != SummonCollection::StandingBanner)
        Player().Guide().AddProgress(GuideProgressType::CHAR_SUMMON_PICKUP, 1);
    OnClickTabMain(m_eType);
}

// --- display ---

void UIPopupSummon::ShowBanner(ListScroll scroll)
{
    m_tabs.SetLocked(ToInt(SummonType::PET), !IsStageReached(GameConstants::PetUnlockStage));
    for (const SummonType type : EnumMembers<SummonType>())
        m_tabs.SetNoti(ToInt(type), GetSummons(type).HasSummonNoti());

    SetText("MidInfo/TextTitle", GetTitle(*m_banner));
    Find<Image>("MidInfo/BgIcon").SetSprite(GetSprite(GetPicture(*m_banner)));
    ShowSlots();
    ShowLevel();

    const SummonCollection& summons = GetCollection();
    const bool bSteps = summons.IsInStepMode(m_banner->GetId());
    SetShown("MidInfo/PickUp", bSteps);
    SetShown("MidInfo/Ceiling", !bSteps);
    if (bSteps)
        m_steps->Reset(*m_banner, *GetCollection().FindCounter(m_banner->GetId()), scroll);
    else
        ShowCeiling();
    m_buttons->Refresh(summons);
    Player().Host().RefreshDots();
}

void UIPopupSummon::ShowSlots()
{
    const TableManager::Banners& banners = Tables().GetSummonPickUps(m_eType);
    const int current = FindIndex(banners, *m_banner);
    ShowSlot(0, *m_banner);
    SetShown("TabSummon/Tab1", banners.size() >= 2);
    SetShown("TabSummon/Tab2", banners.size() >= 3);
    ShowSlot(1, GetBanner(banners, current + 1));
    ShowSlot(2, GetBanner(banners, current - 1));
    SetShown("TabSummon/btnLeft", banners.size() >= 2);
    SetShown("TabSummon/btnRight", banners.size() >= 2);
    m_pageDots.FillCount(banners.size(), [&](const View& dot, size_t index) {
        dot.GetObject().SetX((static_cast<float>(index) - static_cast<float>(banners.size() - 1) / 2) *
                             PageDotDistance);
        dot.GetObject().GetComponent<Image>()->SetSprite(
            GetSprite(banners[index] == m_banner ? "page_on" : "page_off"));
        dot.SetShown("Noti", GetCollection().CanReceiveCeilingReward(banners[index]->GetId()));
    });
}

void UIPopupSummon::ShowSlot(int slot, const SummonPickUpRow& banner)
{
    const std::string path = fmt::format("TabSummon/Tab{}", slot);
    SetText(path + "/Text", GetTitle(banner));
    SetText(path + "/TextDate", banner.GetDate() > 0 ? GameUtil::FormatRemainDate(banner.GetDate()) : "");
    Find<Image>(path + "/Bg").SetSprite(GetSprite(GetButtonPicture(banner)));
    SetShown(path + "/Noti", GetCollection().CanReceiveCeilingReward(banner.GetId()));
}

void UIPopupSummon::ShowLevel()
{
    const SummonCollection& summons = GetCollection();
    const int level = summons.GetSummonLevel();
    const int needed = Tables().GetSummonRate(level).GetCount();
    SetText("MidInfo/Summon/Text", fmt::format("{} {}", GetText(TextId::SummonLevel), level));
    const bool bHighest = level >= GameConstants::SummonLevelMax;
    SetText("MidInfo/Summon/Bar/Text", bHighest ? "MAX" : fmt::format("{} / {}", summons.GetSummonExp(), needed));
    Find<Image>("MidInfo/Summon/Bar/Image")
        .SetFill(bHighest ? 1 : static_cast<float>(summons.GetSummonExp()) / static_cast<float>(needed));
    SetShown("MidInfo/Summon/btnReward", summons.GetSummonRewardLevel() < level);
    SetShown("MidInfo/Summon/btnReward/Noti", true);
}

void UIPopupSummon::ShowCeiling()
{
    const SummonCounter& counter = *GetCollection().FindCounter(m_banner->GetId());
    const std::int64_t progress = counter.GetCeilingCount() - counter.GetReceiveCount();
    const int ceiling = SummonCollection::GetCeiling(m_banner->GetId());
    SetText("MidInfo/Ceiling/Bar/Text", fmt::format("{} / {}", progress, ceiling));
    Find<Image>("MidInfo/Ceiling/Bar/Image").SetFill(static_cast<float>(progress) / static_cast<float>(ceiling));
    const bool bRandom = m_banner->GetPickUpIds().empty();
    const GoodsLook reward = bRandom ? FindGoodsLook(GetRandomLegendaryGoods(m_eType), 0)
                                     : FindGoodsLook(GetSummonGoods(m_eType), m_banner->GetPickUpIds().front());
    Find<Image>("MidInfo/Ceiling/Gift/Icon").SetSprite(GetSprite(reward.icon));
    SetShown("MidInfo/Ceiling/btnReward", progress >= ceiling);
    SetShown("MidInfo/Ceiling/btnReward/Noti", true);
}

// --- summons ---

Task<> UIPopupSummon::OnClickSummon(int count)
{
    const SummonType type = m_eType;
    if (auto result = co_await GetCollection().SummonAsync(count, m_banner->GetId()))
        ShowResults({type, std::move(*result), count, false});
}

Task<> UIPopupSummon::OnClickSummonAD()
{
    const SummonType type = m_eType;
    if (auto result = co_await GetCollection().SummonByAdvertAsync(m_banner->GetId()))
        ShowResults({type, std::move(*result), 0, true});
}

// New heroes or pets are revealed one by one before the results.
void UIPopupSummon::ShowResults(SummonOutcome outcome)
{
    if (!IsOpen())
        Open<UIPopupSummon>(); // closed before an outage ended; the results need it to summon again
    if (m_eType != outcome.type)
        m_tabs.Select(ToInt(outcome.type));
    Refresh();
    if (outcome.result.newIds.empty())
        Open<UIPopupSummonResult>(outcome);
    else if (outcome.type == SummonType::PET)
        Open<UIPopupSummonResultIlluPet>(std::move(outcome));
    else
        Open<UIPopupSummonResultIlluChar>(std::move(outcome));
}

// --- rewards for summoning ---

Task<> UIPopupSummon::OnClickLevelReward()
{
    const SummonType type = m_eType;
    const int id = GetCollection().ReceiveLevelReward();
    if (id == 0)
        co_return;
    co_await Player().Host().SaveAsync();
    Refresh();
    const std::string title =
        GameUtil::Format(GetText(TextId::SummonLevelReward), GetSummons(type).GetSummonRewardLevel());
    Open<UIPopupSummonRewardConfirm>(title, GetSummonGoods(type), id, 1);
}

void UIPopupSummon::OpenRates()
{
    Open<UIPopupSummonRateInfo>(GetCollection().GetSummonLevel());
}

void UIPopupSummon::OpenLevelRewards()
{
    Open<UIPopupSummonRewardInfo>(m_eType);
}

void UIPopupSummon::OpenCeiling()
{
    Open<UIPopupSummonCeiling>(*m_banner);
}

} // namespace lantern
