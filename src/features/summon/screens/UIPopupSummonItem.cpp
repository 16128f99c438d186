#include "features/summon/screens/UIPopupSummonItem.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "features/characters/FigureCollection.h"
#include "features/summon/screens/CardReveal.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/pieces/UIGoodsItem.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {

constexpr RevealSteps Steps = {{{}, {}, {}, {{0.88f, 0.57f, 1, 1}, 0.4f, 3, 15}, {{1, 0.82f, 0.48f, 1}, 0.8f, 5, 30}}};
constexpr RevealSteps FlashOnly = {};
constexpr Vec2 PortraitSize = {184, 184};
constexpr Vec2 ThingSize = {162, 162};
constexpr int FigureMarks = 10;
constexpr int NameLetters = 6; // in a line, in languages without spaces

} // namespace

void UIPopupSummonItem::Reset(GoodsType kind, int id, std::int64_t count, bool bAnimate)
{
    const GoodsLook look = FindGoodsLook(kind, id);
    const bool bRelic = kind == GoodsType::RELIC;
    Reset(look.rarity, look.icon,
          bRelic ? GameUtil::ApplyLanguageSpacing(GetText(id), NameLetters) : std::to_string(count));
    Find("Icon").SetSizeDelta(look.bPortrait ? PortraitSize : ThingSize);
    if (bAnimate)
        PlayReveal(*this, m_rarity, bRelic ? FlashOnly : Steps);

    const OwnedFigure* figure = kind == GoodsType::FIGURE ? Player().Figures().GetFigure(id) : nullptr;
    if (!figure)
        return;
    SetShown("Transcend", true);
    for (int mark = 1; mark <= FigureMarks; ++mark)
        SetShown(fmt::format("Transcend/Transcend ({})", mark), mark <= figure->GetRow().GetGrade());
    SetShown("Reward", true);
    Find<Image>("Reward/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(GoodsType::EXP_FIGURE)));
    const double exp = figure->GetRow().GetExp() * static_cast<double>(count);
    SetText("Reward/Text", "+" + GameUtil::FormatBigNumber(exp));
}

void UIPopupSummonItem::Reset(int rarity, std::string_view icon, std::string text)
{
    m_rarity = rarity;
    Find<Image>("Bg").SetSprite(GetRarityFrame(rarity));
    Find<Image>("Icon").SetSprite(GetSprite(icon));
    SetText("Text", std::move(text));
    SetShown("Transcend", false);
    SetShown("Reward", false);
    HideReveal(*this);
}

void PlaySummonSound(int bestRarity)
{
    SoundService::Instance().PlaySound(bestRarity >= 4   ? SoundId::UI_SUMMON_03
                                       : bestRarity == 3 ? SoundId::UI_SUMMON_02
                                                         : SoundId::UI_SUMMON_01);
}

} // namespace lantern
