#include "features/summon/screens/UIPopupSummonItem.h"

#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "engine/motion/Tween.h"
#include "features/characters/FigureCollection.h"
#include "features/summon/screens/CardReveal.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

namespace {

constexpr RevealEffects Effects = {
    {{}, {}, {}, {{0.88f, 0.57f, 1, 1}, 0.4f, 3, 15}, {{1, 0.82f, 0.48f, 1}, 0.8f, 5, 30}}};
constexpr RevealEffects FlashOnly = {};
constexpr struct
{
    std::string_view paper;
    std::string_view shine;
} Lanterns[] = {{"lantern_coral", "shine_coral"},
                {"lantern_green", "shine_green"},
                {"lantern_blue", "shine_blue"},
                {"lantern_violet", "shine_violet"},
                {"lantern_gold", "shine_gold"}}; // by rarity
constexpr float OpenSeconds = 0.16f;
constexpr Vec2 PortraitSize = {184, 184};
constexpr Vec2 ItemSize = {162, 162};
constexpr int FigureStars = 10;

} // namespace

void UIPopupSummonItem::Reset(GoodsType kind, int id, std::int64_t count, bool bAnimate)
{
    const GoodsLook look = FindGoodsLook(kind, id);
    const bool bRelic = kind == GoodsType::RELIC;
    Reset(look.rarity, look.icon, bRelic ? GetText(id) : std::to_string(count));
    Find("Icon").SetSizeDelta(look.bPortrait ? PortraitSize : ItemSize);
    if (bAnimate)
        PlayReveal(*this, m_rarity, bRelic ? FlashOnly : Effects);

    const OwnedFigure* figure = kind == GoodsType::FIGURE ? Player().Figures().GetFigure(id) : nullptr;
    if (!figure)
        return;
    SetShown("Transcend", true);
    for (int star = 1; star <= FigureStars; ++star)
        SetShown(fmt::format("Transcend/Transcend ({})", star), star <= figure->GetRow().GetGrade());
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
    m_bNew = false;
    ShowCard(true);
    SetShown("Lantern", false);
    HideReveal(*this);
}

void UIPopupSummonItem::MarkNew()
{
    m_bNew = true;
    SetShown("New", true);
}

// --- in its lantern ---

void UIPopupSummonItem::ShowCard(bool bShown) const
{
    for (const char* child : {"Bg", "Icon", "Text"})
        SetShown(child, bShown);
    SetShown("New", bShown && m_bNew);
}

void UIPopupSummonItem::Close() const
{
    ShowCard(false);
    SceneObject& lantern = Find("Lantern");
    lantern.SetActive(true);
    lantern.SetScale(1);
    lantern.SetOpacity(1);
    SetShown("Lantern/Shine", false);
    Find<Image>("Lantern/Paper").SetSprite(GetSprite("lantern_slate"));
}

void UIPopupSummonItem::LightUp() const
{
    const auto& look = Lanterns[m_rarity];
    Find<Image>("Lantern/Paper").SetSprite(GetSprite(look.paper));
    Find<Image>("Lantern/Shine").SetSprite(GetSprite(look.shine));
    SetShown("Lantern/Shine", true);
    Tween::Scale(Find("Lantern"), 1.12f, 0.08f);
}

void UIPopupSummonItem::Open() const
{
    ShowCard(true);
    PlayReveal(*this, m_rarity, Effects);
    SceneObject& lantern = Find("Lantern");
    Tween::Scale(lantern, 1.7f, OpenSeconds);
    Tween::Fade(lantern, 0, OpenSeconds).OnDone([&lantern] { lantern.SetActive(false); });
}

void PlaySummonSound(int bestRarity)
{
    SoundService::Instance().PlaySound(bestRarity >= 4   ? SoundId::UI_SUMMON_03
                                       : bestRarity == 3 ? SoundId::UI_SUMMON_02
                                                         : SoundId::UI_SUMMON_01);
}

} // namespace lantern
