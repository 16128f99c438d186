#include "features/dungeons/screens/UIPopupDungeonView.h"

#include "battle/BattleModeManager.h"
#include "battle/DungeonRewards.h"
#include "core/constants/Growth.h"
#include "core/DungeonTable.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "features/arena/screens/UIPopupCharArenaGlobal.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/screens/DungeonReward.h"
#include "features/dungeons/screens/DungeonTickets.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupBuyDungeon.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/TextPopup.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupDungeonView);

namespace {

using enum BattleType;

constexpr float StageWidth = 200;
constexpr float ButtonX = 220; // of two side by side
constexpr int ScoreSize = 80;
constexpr int RatesSize = 35; // in two lines

int GetEnemyStage(BattleType type, int stage)
{
    return type == RELIC_DUNGEON ? Tables().GetRelicDungeon(stage).GetStage()
                                 : Tables().GetDungeon(type, stage).GetStage();
}

} // namespace

void UIPopupDungeonView::OnCreate()
{
    m_stages.Create(*this, "Scroll View/Viewport/Content/Tab", {.pitch = StageWidth, .margin = 110});
    m_auto = &Find("btnAuto").AddComponent<AutoButton>();
    Bind("btnEnter", &UIPopupDungeonView::OnClickEnter);
    Bind("btnSweep", &UIPopupDungeonView::OnClickSweep);
    Bind("btnLeft", &UIPopupDungeonView::ShiftDungeon, -1);
    Bind("btnRight", &UIPopupDungeonView::ShiftDungeon, 1);
    Bind("btnDesc", &UIPopupDungeonView::OnClickDesc);
    Bind("ArenaGlobal/BtnDeck", &UIPopupDungeonView::OnClickDeck);
}

void UIPopupDungeonView::Reset(BattleType kind)
{
    m_eKind = kind;
    Show(ListScroll::ToStart);
}

DungeonProgress& UIPopupDungeonView::GetRecord() const
{
    return Player().Dungeons().GetDungeonRecord(m_eKind);
}

bool UIPopupDungeonView::IsDuel() const
{
    return GetRecord().GetInfo().rewardRule == DungeonRewardRule::Duel;
}

bool UIPopupDungeonView::IsCleared() const
{
    const DungeonProgress& record = GetRecord();
    const double best = record.GetValue(record.GetFloorIndex());
    return m_eKind == WORLDBOSS ? best > 0 : best >= record.GetInfo().clearScore;
}

// --- display ---

void UIPopupDungeonView::Show(ListScroll scroll)
{
    const DungeonInfo& info = GetRecord().GetInfo();
    Find<Image>("Icon/Icon").SetSprite(GetSprite(info.icon));
    SetText("TextDesc", GetText(info.goal));
    SetShown("TextDesc2", m_eKind == WORLDBOSS);
    Find("Ticket").GetOrAddComponent<DungeonTickets>().Reset(GetRecord());
    ShowStages(scroll);
    ShowButtons();
    ShowRecord();
    ShowRank();
}

void UIPopupDungeonView::ShowStages(ListScroll scroll)
{
    DungeonProgress& record = GetRecord();
    const bool bStages = record.GetInfo().clearScore > 0;
    SetShown("Scroll View", bStages);
    if (!bStages)
        return;
    m_stages.FillCount(
        static_cast<size_t>(record.GetValueCount()),
        [&record](UIPopupDungeonViewItem& item, size_t index) { item.Reset(record, static_cast<int>(index)); }, scroll);
    if (scroll == ListScroll::ToStart) // with two stages before the selected one
        m_stages.ScrollTo(static_cast<size_t>(std::max(record.GetFloorIndex() - 2, 0)), 0.01f);
}

void UIPopupDungeonView::ShowButtons()
{
    const bool bTickets = GetRecord().GetTickets() > 0;
    const bool bSweep = !IsDuel();
    SetText("btnEnter/Text", GetText(bSweep ? TextId::ButtonEnter : TextId::ButtonFindMatch));
    SetShown("btnEnter/Dimmed", !bTickets);
    Find("btnEnter").SetX(bSweep ? -ButtonX : 0);
    SetShown("btnSweep", bSweep);
    SetShown("btnSweep/Dimmed", !bTickets || (m_eKind != WORLDBOSS && !IsCleared()));
    SetShown("btnDesc", m_eKind == FIGURE_DUNGEON);
}

void UIPopupDungeonView::ShowRecord()
{
    const DungeonProgress& record = GetRecord();
    const DungeonInfo& info = record.GetInfo();
    const int stage = record.GetFloorIndex();
    const bool bStages = info.clearScore > 0;
    SetShown("Clear/TextTreasureDesc", bStages);
    if (bStages)
        SetText("Clear/TextTreasureDesc", GameUtil::Format(GetText(TextId::EnemyStage), GetEnemyStage(m_eKind, stage)));

    const bool bReward = info.rewardRule == DungeonRewardRule::Stage ||
                         info.rewardRule == DungeonRewardRule::Relic; // the same for each victory
    const bool bRates = info.rewardRule == DungeonRewardRule::Cards;
    std::string header;
    std::string value;
    if (bRates) {
        const DungeonRow& row = Tables().GetDungeon(m_eKind, stage);
        const std::vector<float>& rates = row.GetRates();
        header = GameUtil::Format(GetText(info.record), row.GetRewardCount());
        value = GameUtil::Format(GetText(TextId::RarityRates), rates.at(0), rates.at(1), rates.at(2), rates.at(3),
                                 rates.at(4));
    } else if (!bReward) {
        header = GetText(info.record);
        const double best = record.GetValue(stage);
        value =
            info.rewardRule == DungeonRewardRule::Damage ? GameUtil::FormatBigNumber(best) : fmt::format("{}", best);
    }
    SetText("Clear/TextClearDesc", std::move(header));
    auto& text = Find<Text>("Clear/TextClear");
    text.SetSize(bRates ? RatesSize : ScoreSize);
    text.SetText(std::move(value));

    SetShown("RelicDungeonReward", bReward);
    if (!bReward)
        return;
    auto& card = Find("RelicDungeonReward/UIPopupSummonItem").GetOrAddComponent<UIPopupSummonItem>();
    SetText("RelicDungeonReward/Text", fmt::format("+{}", ShowDungeonReward(card, info, stage)));
}

void UIPopupDungeonView::ShowRank()
{
    const bool bGlobal = m_eKind == ARENA_GLOBAL;
    SetShown("ArenaRank", IsDuel());
    SetShown("btnAuto", IsDuel());
    SetShown("ArenaGlobal", bGlobal);
    if (!IsDuel())
        return;
    const DungeonDataSet& dungeons = Player().Dungeons();
    const int tier = bGlobal ? dungeons.GetGlobalArenaTier() : dungeons.GetArenaTier();
    SetText("ArenaRank/TextRank", std::to_string(tier));
    Find<Image>("ArenaRank/ImgRank").SetSprite(GetSprite(fmt::format("RankIcon_{}", tier)));
    SetShown("ArenaGlobal/BtnDeck/Noti", !Player().ArenaGlobalDeck().AreAllDecksFilled());
    m_auto->Reset(bGlobal ? AutoOptions::ArenaGlobal : AutoOptions::Arena);
}

// --- buttons ---

void UIPopupDungeonView::OnClickEnter()
{
    if (GetRecord().GetTickets() <= 0)
        return ShowMessage(TextId::NoTickets);
    if (m_eKind == ARENA_GLOBAL && !Player().ArenaGlobalDeck().AreAllDecksFilled())
        return ShowMessage(TextId::FillAllTeams);
    EnterBattleAsync(m_eKind).Forget();
}

void UIPopupDungeonView::OnClickSweep()
{
    if (GetRecord().GetTickets() <= 0)
        return ShowMessage(TextId::NoTickets);
    if (!IsCleared())
        return ShowMessage(m_eKind == WORLDBOSS ? TextId::FightWorldBossFirst : TextId::ClearStageFirst, 2);
    const DungeonInfo& info = GetRecord().GetInfo();
    Open<UIPopupBuyDungeon>(GetText(info.name), info.ticket, GetRecord().GetTickets(),
                            [this](int count) { SweepAsync(count).Forget(); });
}

Task<> UIPopupDungeonView::SweepAsync(int count)
{
    // Since the player chose the count, the treasure of an earlier match may have arrived late and taken a ticket.
    count = static_cast<int>(std::min<std::int64_t>(count, GetRecord().GetTickets()));
    if (count <= 0)
        co_return ShowMessage(TextId::NoTickets);
    const BattleResult result = co_await SweepDungeonAsync(Player(), m_eKind, count);
    Refresh();
    ShowResult(result, true);
}

void UIPopupDungeonView::ShiftDungeon(int step)
{
    if (Opened<UIPopupDungeon>())
        Reset(UIPopupDungeon::GetNextDungeonBattleType(m_eKind, step));
}

void UIPopupDungeonView::OnClickDeck()
{
    Open<UIPopupCharArenaGlobal>(DeckKind::ARENA_GLOBAL);
}

void UIPopupDungeonView::OnClickDesc()
{
    const auto& rates = GameConstants::FigureSummonRates;
    Open<UIPopupDungeonViewDesc>(
        GameUtil::Format(GetText(TextId::FigureRatesHelp), rates[0], rates[1], rates[2], rates[3], rates[4]));
}

} // namespace lantern
