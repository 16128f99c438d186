#include "ui/shared/CardScreen.h"

#include "core/constants/Growth.h"
#include "player/shared/OwnedCard.h"
#include "ui/shared/RarityLabel.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {
constexpr int HighestLevelToReset = 50;
} // namespace

void CardScreen::OnCreate()
{
    m_stars.Create(*this, fmt::format("{}/Transcend", m_config.stars), GameConstants::CharTranscendMax);
    m_flash = &Find(fmt::format("{}/Ef", m_config.stars)).AddComponent<LevelUpFlash>();
    m_upgrades = &Find(m_config.buttons).AddComponent<CardUpgrades>();
    m_upgrades->SetUp(m_config.features, {.upgraded =
                                              [this] {
                                                  const ScopedChangePop pop(Find("Info"));
                                                  Refresh();
                                                  m_flash->Show();
                                              },
                                          .transcended =
                                              [this](int id) {
                                                  Refresh();
                                                  ShowAscension(id);
                                              }});
    Bind("TopInfo/btnLeft", &CardScreen::ShowNeighbour, -1);
    Bind("TopInfo/btnRight", &CardScreen::ShowNeighbour, 1);
    Bind(fmt::format("{}/btnResetLevel", m_config.buttons), &CardScreen::OnClickResetLevel);
}

void CardScreen::Show(SummonedCard& card)
{
    m_card = &card;
    Refresh();
}

void CardScreen::Refresh()
{
    SummonedCard& card = *m_card;
    ShowRarity(Find("TopInfo/Rarity"), card.GetRarity());
    m_stars.Show(card.GetTranscend());
    SetText(fmt::format("{}/TextName", m_config.names), GetText(card.GetId()));
    SetText(fmt::format("{}/TextLevel", m_config.names), fmt::format("Lv.{}/{}", card.GetLevel(), card.GetMaxLevel()));
    SetShown(m_config.buttons, !card.IsLocked());
    SetShown("NoHave", card.IsLocked());
    m_upgrades->Show(card);
}

void CardScreen::OnClickResetLevel()
{
    if (m_card->GetLevel() > HighestLevelToReset)
        ShowMessage(m_config.tooHighToReset);
    else
        UIManager::Instance().OpenScreen(m_config.levelReset);
}

} // namespace lantern
