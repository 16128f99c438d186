#include "features/events/screens/UIPopupRecommendGame.h"

#include "core/TextId.h"
#include "engine/device/Device.h"
#include "player/PlayerData.h"
#include "player/shared/StableSort.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/StageUnlock.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupRecommendGame);

namespace {

// Sort key: claimable ones first, received ones last.
int GetSortKey(const RecommendGameEntry& game)
{
    return game.IsReceived() ? 2 : IsStageReached(game.GetRow().GetStage()) ? 0 : 1;
}

} // namespace

void UIPopupRecommendGameItem::Reset(RecommendGameEntry& game)
{
    Find<Image>("Icon").SetSprite(GetSprite(game.GetRow().GetIconName()));
    SetText("Text", GetText(game.GetId()));
    SetShown("btn/Noti", !game.IsReceived());
    UIGoodsItem& reward = Find("Reward").GetOrAddComponent<UIGoodsItem>();
    reward.Reset(game.GetRow().GetRewards().front());
    reward.SetShown("Dimmed", game.IsReceived());
    reward.SetShown("Receive", game.IsReceived());
    Find<Button>("btn").SetOnClick([this, &game] { OpenAsync(game); });
}

Task<> UIPopupRecommendGameItem::OpenAsync(RecommendGameEntry& game)
{
    if (!OpenLink(game.GetRow().GetGoogleLink()))
        co_return ShowMessage(TextId::FeatureMaintenance);
    if (game.IsReceived())
        co_return;
    RewardList rewards;
    game.Receive(rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_RECOMMEND_GAME);
    UIManager::Instance().RefreshScreen(PopupId::UIPopupRecommendGame);
}

void UIPopupRecommendGame::OnCreate()
{
    m_games.Create(*this, "Scroll View/Viewport/Content/UIPopupRecommendGameItem", {.pitch = 400, .margin = 10});
}

void UIPopupRecommendGame::Show(ListScroll scroll)
{
    std::vector<RecommendGameEntry*> games;
    for (RecommendGameEntry& game : Player().RecommendGames().GetEntries())
        games.push_back(&game);
    StableSort(games, [](const RecommendGameEntry* one, const RecommendGameEntry* other) {
        return GetSortKey(*one) < GetSortKey(*other);
    });
    m_games.Fill(games, [](UIPopupRecommendGameItem& row, RecommendGameEntry* game) { row.Reset(*game); }, scroll);
}

} // namespace lantern
