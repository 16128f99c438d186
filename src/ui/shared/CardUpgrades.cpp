#include "ui/shared/CardUpgrades.h"

#include "core/constants/Growth.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/OwnedCard.h"
#include "ui/shared/CostText.h"
#include "ui/shared/StageUnlock.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

void ShowRefusal(UpgradeResult result, TextId atMaximum)
{
    if (result == UpgradeResult::AtMaximum)
        ShowMessage(atMaximum);
    else if (result == UpgradeResult::NotEnough)
        ShowMessage(TextId::NotEnough);
    else if (result == UpgradeResult::NeedsTranscend)
        ShowMessage(TextId::AscendFurtherFirst);
}

} // namespace

void CardUpgrades::OnCreate()
{
    m_levelUp = &Find("btnLevelUp").AddComponent<RepeatButton>();
    m_levelUp->SetStep({.delay = 0.3}, [this] { LevelUp(); });
    Bind("btnBreakThrough", &CardUpgrades::OnClickBreakThrough);
    Bind("btnTranscend", &CardUpgrades::OnClickTranscend);
}

void CardUpgrades::SetUp(std::span<const CardFeature> features, Callbacks callbacks)
{
    m_features = features;
    m_callbacks = std::move(callbacks);
    for (const CardFeature& feature : features)
        Bind(feature.button, &CardUpgrades::OnClickFeature, &feature);
}

void CardUpgrades::Show(SummonedCard& card)
{
    m_card = &card;
    ShowFeatures();
    const bool bBreakThrough = card.CanBreakThrough();
    SetShown("btnBreakThrough", bBreakThrough);
    SetShown("btnLevelUp", !bBreakThrough);
    if (bBreakThrough)
        ShowBreakThrough();
    else
        ShowLevelUp();

    Cost cards{.held = static_cast<double>(card.GetQuantity()), .bPlain = true};
    if (card.GetTranscend() < GameConstants::CharTranscendMax)
        cards.needed = card.GetTranscendCost();
    ShowCost(Find("btnTranscend"), cards);
}

void CardUpgrades::ShowLevelUp() const
{
    // High levels also cost cards; then the button has two lines.
    struct Lines
    {
        float labelY;
        float costY;
        int size;
        float icon;
    };
    const bool bCards = m_card->GetLevelUpCardCost() > 0;
    const Lines lines = bCards ? Lines{55, 5, 35, 60} : Lines{40, -25, 45, 80};
    Find("btnLevelUp/Text").SetY(lines.labelY);
    Find("btnLevelUp/TextDesc").SetY(lines.costY);
    Find<Text>("btnLevelUp/TextDesc").SetSize(lines.size);
    Find("btnLevelUp/Stone").SetY(lines.costY);
    Find("btnLevelUp/Stone").SetSizeDelta({lines.icon, lines.icon});
    SetShown("btnLevelUp/Stone2", bCards);
    SetShown("btnLevelUp/TextDesc2", bCards);

    Cost goods{.held = Player().Profile().GetGoods(m_card->GetLevelGoods())};
    Cost cards{.held = static_cast<double>(m_card->GetQuantity())};
    if (m_card->GetLevel() < m_card->GetMaxLevel()) {
        goods.needed = m_card->GetLevelUpExpCost();
        cards.needed = static_cast<double>(m_card->GetLevelUpCardCost());
    }
    SetShown("btnLevelUp/Dimmed", !goods.IsMet() || !cards.IsMet());
    WriteCost(Find<Text>("btnLevelUp/TextDesc"), goods);
    WriteCost(Find<Text>("btnLevelUp/TextDesc2"), cards);
}

void CardUpgrades::ShowBreakThrough() const
{
    // Always cyan: only the cover says that something is missing.
    const Cost stones{.held = Player().Profile().GetGoods(GoodsType::BREAKTHROUGH),
                      .needed = m_card->GetBreakThroughCost()};
    SetText("btnBreakThrough/TextDesc",
            fmt::format("<color=cyan>{}</color>/{}", GameUtil::FormatBigNumber(stones.held), FormatPrice(stones)));
    SetShown("btnBreakThrough/Dimmed", m_card->CheckBreakThrough() != UpgradeResult::Done);
}

void CardUpgrades::ShowFeatures() const
{
    const bool bReady = m_card->IsTopRarity() && m_card->GetTranscend() > 0;
    for (const CardFeature& feature : m_features)
        SetShown(fmt::format("{}/Dimmed", feature.button), !bReady || !IsStageReached(feature.stage));
}

// --- upgrades ---

void CardUpgrades::LevelUp()
{
    const UpgradeResult result = m_card->LevelUp();
    if (result != UpgradeResult::Done)
        return ShowRefusal(result, TextId::HighestLevelForNow);
    if (m_card->CanBreakThrough()) { // another button takes the place of this one
        m_levelUp->Cancel();
        ShowMessage(TextId::HighestLevelForNow);
    }
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    m_callbacks.upgraded();
}

void CardUpgrades::OnClickBreakThrough()
{
    const UpgradeResult result = m_card->CheckBreakThrough();
    if (result == UpgradeResult::AtMaximum)
        return LogUtil::Log("최대 돌파 넘음");
    if (result != UpgradeResult::Done)
        return ShowRefusal(result, TextId::HighestLevelForNow);
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskBreakthrough), [this] { BreakThroughAsync().Forget(); });
}

Task<> CardUpgrades::BreakThroughAsync()
{
    if (m_card->BreakThrough() != UpgradeResult::Done)
        co_return;
    co_await Player().Host().SaveAsync();
    SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
    m_callbacks.upgraded();
}

Task<> CardUpgrades::OnClickTranscend()
{
    const int id = m_card->GetId();
    const UpgradeResult result = m_card->Transcend();
    if (result != UpgradeResult::Done)
        co_return ShowRefusal(result, TextId::FullyAscended);
    co_await Player().Host().SaveAsync();
    m_callbacks.transcended(id);
}

void CardUpgrades::OnClickFeature(const CardFeature* feature)
{
    if (!m_card->IsTopRarity())
        return ShowMessage(TextId::LegendaryOnly);
    if (!RequireStage(feature->stage))
        return;
    if (m_card->GetTranscend() < 1)
        return ShowMessage(TextId::AscendOnceFirst);
    UIManager::Instance().OpenScreen(feature->screen);
}

} // namespace lantern
