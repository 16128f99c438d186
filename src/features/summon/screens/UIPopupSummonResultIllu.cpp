#include "features/summon/screens/UIPopupSummonResultIllu.h"

#include "core/constants/Colours.h"
#include "engine/motion/Tween.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "player/shared/OwnedCard.h"
#include "tables/StatNames.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"
#include "ui/shared/RarityLabel.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupSummonResultIlluChar);
LANTERN_SCREEN(UIPopupSummonResultIlluPet);

namespace {

constexpr double SecondsPerCard = 5;

} // namespace

void UIPopupSummonResultIllu::Reset(SummonOutcome outcome)
{
    m_outcome = std::move(outcome);
    m_index = 0;
    ShowCard();
}

void UIPopupSummonResultIllu::ShowCard()
{
    const int id = m_outcome.result.newIds.at(m_index);
    const int rarity = GetSummons(m_outcome.type).FindCard(id)->GetRarity();
    ShowModels(id);
    ShowRarity(Find("Info/Rarity"), rarity);
    SetText("Info/TextName", GetText(id));

    auto& flash = Find<Image>("Fade");
    flash.GetObject().SetActive(true);
    flash.SetColour(GameConstants::RarityColors.at(static_cast<size_t>(rarity)).WithAlpha(0.8f));
    Tween::Alpha(flash, 0, 0.6f, Ease::InSine);
    SoundService::Instance().PlaySound(SoundId::UI_SUMMON_NEW);
    BeginCountdown(SecondsPerCard);
}

void UIPopupSummonResultIllu::OnClickEsc()
{
    if (++m_index < m_outcome.result.newIds.size())
        return ShowCard();
    TimedScreen::OnClickEsc();
    Open<UIPopupSummonResult>(m_outcome);
}

void UIPopupSummonResultIlluChar::ShowModels(int id)
{
    const CharacterRow& hero = Tables().GetCharacter(id);
    ShowModel(Find("Char/Char"), hero.GetModelName());
    ShowModel(Find("Info/Char/Char"), hero.GetModelName());
    Find<Image>("Info/Role/Icon").SetSprite(GetSprite(GameUtil::GetClassIconName(hero.GetRoleType())));
}

void UIPopupSummonResultIlluPet::ShowModels(int id)
{
    ShowModel(Find("Info/Char/Char"), Tables().GetPetRow(id).GetModelName());
}

} // namespace lantern
