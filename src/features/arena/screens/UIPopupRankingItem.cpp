/*
 * Fills a leaderboard row, both in the list and for the player's own entry. A row can be filled
 * again with another entry, so Reset sets each part whether or not there is a medal or a rank.
 */
#include "features/arena/screens/UIPopupRankingItem.h"

#include "core/GameNumber.h"
#include "features/arena/RankingService.h"
#include "features/social/screens/UIPopupUserInfo.h"
#include "tables/GameText.h"
#include "ui/shared/TextPalette.h"
#include "ui/SpriteAtlasCache.h"

#include <fmt/format.h>

namespace lantern {

namespace {
constexpr int Medals = 3;
constexpr Colour MedalColour{1, 0.812f, 0.42f, 1};
} // namespace

void UIPopupRankingItem::Reset(BattleType ranking, const RankingEntry& entry) const
{
    const int rank = entry.GetRank();
    const bool bMedal = rank > 0 && rank <= Medals;
    // Ranks 1 to 3 have their own icon and no number. Rank 7 gets Ranking_4 and the text 7, rank 0
    // the same icon and a dash.
    Find<Image>("RankIcon").SetSprite(GetSprite(fmt::format("Ranking_{}", bMedal ? rank : Medals + 1)));
    SetShown("TextRank", !bMedal);
    SetText("TextRank", rank > 0 ? std::to_string(rank) : "-");
    SetText("TextName", fmt::format("Lv.{} {}", entry.GetLevel(), entry.GetName()));
    const std::string server = GameUtil::GetServerName(entry.GetServer());
    SetText("TextServer", server.empty() ? "" : fmt::format("[{}]", server));
    SetText("TextValue", ranking == BattleType::WORLDBOSS ? GameUtil::FormatBigNumber(entry.GetValue())
                                                          : fmt::format("{}", entry.GetValue()));
    Find<Text>("TextValue").SetColour(bMedal ? MedalColour : TextPalette::Cream);
    // Copies the id and server, because the entry may be a temporary, or gone after the next load,
    // when the tap comes.
    SetOnClick(
        [userId = entry.GetUserId(), server = entry.GetServer()] { ShowPopupUserInfo(userId, server).Forget(); });
}

} // namespace lantern
