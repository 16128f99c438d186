#include "features/characters/screens/UIPopupCharView.h"

#include "core/GameConstants.h"
#include "core/GameNumber.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/screens/DeckPage.h"
#include "features/characters/screens/UIPopupChar.h"
#include "features/characters/screens/UIPopupCharEquipProcess.h"
#include "features/characters/screens/UIPopupCharLevelReset.h"
#include "features/characters/screens/UIPopupCharTranscendResult.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "tables/StatNames.h"
#include "ui/pieces/LongText.h"
#include "ui/pieces/ModelSlot.h"
#include "ui/pieces/StageGate.h"
#include "ui/ScreenClasses.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharView);

namespace {

// What only heroes of the top rarity have. It opens with their first ascension.
struct Feature
{
    std::string_view button;
    int stage;
    PopupId screen;
};
constexpr Feature Features[] = {
    {"ButtonInfo/btnPotential", GameConstants::ArenaUnlockStage, PopupId::UIPopupCharPotential},
    {"ButtonInfo/btnWeapon", 0, PopupId::UIPopupCharWeapon},
    {"ButtonInfo/btnIfrit", GameConstants::IfritUnlockStage, PopupId::UIPopupCharIfrit},
    {"ButtonInfo/btnFame", GameConstants::ArenaGlobalUnlockStage, PopupId::UIPopupCharFame},
};

constexpr int HighestLevelToReset = 50;
constexpr int DescriptionText = 10; // times the hero's id

} // namespace

void UIPopupCharViewItem::Reset(const OwnedCharacter& hero, StatType stat) const
{
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetStatIconName(stat)));
    SetText("Text", GameUtil::GetCharStatName(stat));
    SetText("TextDesc", GameUtil::FormatBigNumber(hero.GetStat(stat)));
    SetShown("Bg", ToInt(stat) % 2 == 0);
}

void UIPopupCharView::OnCreate()
{
    m_stars.Create(*this, "Info/Transcend", GameConstants::CharTranscendMax);
    m_stats.Create(*this, "Info/Scroll View/Viewport/Content/UIPopupCharViewItem", {.pitch = 68, .margin = 10});
    m_flash = &Find("Info/Ef").AddComponent<LevelUpFlash>();
    m_upgrades = &Find("ButtonInfo").AddComponent<CardUpgrades>();
    m_upgrades->SetUp(GoodsType::EXP, UserPart::CHARACTERS,
                      {.upgraded =
                           [this] {
                               Refresh();
                               m_flash->Show();
                           },
                       .transcended =
                           [this] {
                               Refresh();
                               Open<UIPopupCharTranscendResult>(*m_hero);
                           }});

    for (int feature = 0; const Feature& row : Features)
        Bind(row.button, &UIPopupCharView::OnClickFeature, feature++);
    Bind("TopInfo/btnLeft", &UIPopupCharView::MoveChar, -1);
    Bind("TopInfo/btnRight", &UIPopupCharView::MoveChar, 1);
    Bind("ButtonInfo/btnResetLevel", &UIPopupCharView::OnClickResetLevel);
    Bind("ButtonInfo/btnEquip", &UIPopupCharView::OnClickEquip);
    Bind("ButtonInfo/btnUnEquip", &UIPopupCharView::OnClickUnEquip);
    Bind("TopInfo/btnDesc", &UIPopupCharView::OpenOther, PopupId::UIPopupCharViewDesc);
    Bind("TopInfo/btnIllu", &UIPopupCharView::OpenOther, PopupId::UIPopupCharViewIllu);
    Bind("TopInfo/btnCostume", &UIPopupCharView::OpenOther, PopupId::UIPopupCharViewCostume);
}

void UIPopupCharView::Reset()
{
    Reset(*Player().Characters().GetCharacter(GameConstants::StartCharacterIds.front()));
}

void UIPopupCharView::Reset(OwnedCharacter& hero)
{
    m_hero = &hero;
    for (const char* place : {"TopInfo/Char/Char", "Info/Char/Char"})
        ShowModel(Find(place), hero.GetModelName());
    ShowLongText(Find("Info/Skill/Scroll View"), GetText(hero.GetId() * DescriptionText));
    ShowStats(ListScroll::ToStart);
    Refresh();
}

OwnedCharacter& UIPopupCharView::FindHero()
{
    const auto* view = Opened<UIPopupCharView>();
    const CharacterCollection& heroes = Player().Characters();
    return view ? *view->m_hero : *heroes.GetCharacter(heroes.GetDeckMain());
}

void UIPopupCharView::Refresh()
{
    m_stars.Show(m_hero->GetTranscend());
    ShowName();
    ShowStats(ListScroll::Keep);
    ShowButtons();
}

// --- what one sees ---

void UIPopupCharView::ShowName() const
{
    const int rarity = m_hero->GetRarity();
    Find<Image>("TopInfo/Rarity").SetSprite(GetSprite(fmt::format("RarityMark{}", rarity)));
    auto& name = Find<Text>("TopInfo/Rarity/Text");
    name.SetText(GetText(ToInt(TextId::RarityCommon) + rarity));
    name.SetColour(GameConstants::RarityColors.at(rarity));
    Find<Image>("Info/Role/Icon").SetSprite(GetSprite(GameUtil::GetClassIconName(m_hero->GetRoleType())));
    SetText("Info/Info/TextName", GetText(m_hero->GetId()));
    SetText("Info/Info/TextLevel", fmt::format("Lv.{}/{}", m_hero->GetLevel(), m_hero->GetMaxLevel()));
    SetText("Info/Info/TextPower", GameUtil::FormatBigNumber(m_hero->GetPower()));
}

void UIPopupCharView::ShowStats(ListScroll scroll)
{
    constexpr int Shown = ToInt(StatType::DODGE) + 1;
    m_stats.FillCount(
        Shown, [this](UIPopupCharViewItem& row, size_t stat) { row.Reset(*m_hero, static_cast<StatType>(stat)); },
        scroll);
}

void UIPopupCharView::ShowButtons() const
{
    const bool bLocked = m_hero->IsLocked();
    SetShown("ButtonInfo", !bLocked);
    SetShown("NoHave", bLocked);
    if (bLocked)
        return;
    const bool bReady = m_hero->IsTopRarity() && m_hero->GetTranscend() > 0;
    for (const Feature& feature : Features)
        SetShown(fmt::format("{}/Dimmed", feature.button), !bReady || !IsStageReached(feature.stage));

    const bool bMember = GetParty().Contains(m_hero->GetId());
    SetText("ButtonInfo/btnEquip/Text", GetText(bMember ? TextId::ButtonMove : TextId::ButtonTakeAlong));
    SetShown("ButtonInfo/btnUnEquip/Dimmed", !bMember);
    m_upgrades->Show(*m_hero);
}

// --- taps ---

void UIPopupCharView::MoveChar(int direction)
{
    const int charId = Player().Characters().GetNeighbourCharacter(m_hero->GetId(), direction);
    if (charId != m_hero->GetId())
        Reset(*Player().Characters().GetCharacter(charId));
}

void UIPopupCharView::OpenOther(PopupId screen)
{
    UIManager::Instance().OpenScreen(screen);
}

void UIPopupCharView::OnClickFeature(int feature)
{
    const Feature& row = Features[feature];
    if (!m_hero->IsTopRarity())
        return ShowMessage(TextId::LegendaryOnly);
    if (!CheckStage(row.stage))
        return;
    if (m_hero->GetTranscend() < 1)
        return ShowMessage(TextId::AscendOnceFirst);
    OpenOther(row.screen);
}

void UIPopupCharView::OnClickResetLevel()
{
    Player().Guide().AddProgress(GuideProgressType::CHAR_LEVEL_RESET, 1); // also when it is refused: the guide goes on
    if (m_hero->GetLevel() > HighestLevelToReset)
        return ShowMessage(TextId::HeroLevelTooHighToReset);
    Open<UIPopupCharLevelReset>(*m_hero);
}

// --- the party: an arena's while that is being edited, else the lobby's ---

const Deck& UIPopupCharView::GetParty() const
{
    DeckPage* page = DeckPage::GetOpen();
    return page ? page->GetDeck() : Player().Characters().GetCurrentDeck();
}

void UIPopupCharView::OnClickEquip()
{
    if (!DeckPage::GetOpen())
        Open<UIPopupChar>();
    const DeckPage* page = DeckPage::GetOpen();
    if (!page || !page->CanTake(*m_hero))
        return;
    Open<UIPopupCharEquipProcess>(*m_hero);
    OnClickEsc();
}

void UIPopupCharView::OnClickUnEquip()
{
    const Deck& party = GetParty();
    if (!party.Contains(m_hero->GetId()))
        return;
    if (party.CountMembers() <= 1)
        return ShowMessage(TextId::PartyNeedsHero);
    if (DeckPage* page = DeckPage::GetOpen()) {
        page->SendHome(*m_hero);
    } else {
        CharacterCollection& heroes = Player().Characters();
        heroes.GetDeck(heroes.GetCurrentDeckIndex()).Remove(m_hero->GetId(), heroes);
        heroes.ApplyDeckChangeAsync().Forget();
    }
    OnClickEsc();
}

void UIPopupCharView::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    if (DeckPage* page = DeckPage::GetOpen())
        page->Sort();
}

} // namespace lantern
