#include "features/social/screens/UIPopupMyInfoProfile.h"

#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/SpriteAtlasCache.h"

namespace lantern {

LANTERN_SCREEN(UIPopupMyInfoProfile);

void UIPopupMyInfoProfile::OnCreate()
{
    m_profile = &Find("Info/UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    m_heroes.Create(*this, "Scroll View/Viewport/Content/UIPopupMyInfoProfileItem",
                    {.columns = 5, .pitch = 220, .margin = 20});
    Bind("btnOK", &UIPopupMyInfoProfile::OnClickOK);
}

void UIPopupMyInfoProfile::Reset()
{
    Player().Characters().SortByRarity();
    Choose(Player().Profile().GetProfileId(), Player().Profile().GetCostumeId(), ListScroll::ToStart);
}

void UIPopupMyInfoProfile::Choose(int charId, int costumeId, ListScroll scroll)
{
    m_charId = charId;
    m_costumeId = costumeId;
    m_profile->Reset(charId, costumeId, Player().Profile().GetNickName());
    const auto fill = [this](UIPopupMyInfoProfileItem& card, const OwnedCharacter* hero) {
        card.Reset(*hero, hero->GetId() == m_charId);
        card.SetOnClick([this, hero] {
            if (!hero->IsLocked())
                Choose(hero->GetId(), hero->GetCostumeId(), ListScroll::Keep);
        });
    };
    m_heroes.Fill(Player().Characters().GetCharacters(), fill, scroll);
}

Task<> UIPopupMyInfoProfile::OnClickOK()
{
    PlayerProfile& profile = Player().Profile();
    if (profile.GetProfileId() != m_charId) {
        profile.SetProfileId(m_charId);
        profile.SetCostumeId(m_costumeId);
        co_await Player().Host().SaveAsync();
        Player().Host().RefreshLobby(LobbyPart::PROFILE);
    }
    OnClickEsc();
}

void UIPopupMyInfoProfileItem::Reset(const OwnedCharacter& hero, bool bChosen)
{
    Find<Image>("Bg").SetSprite(GetRarityFrame(hero.GetRarity()));
    Find<Image>("Icon").SetSprite(GetSprite(hero.GetIconName()));
    SetShown("Dimmed", hero.IsLocked());
    SetShown("Check", bChosen);
}

} // namespace lantern
