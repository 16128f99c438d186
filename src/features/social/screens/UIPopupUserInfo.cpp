#include "features/social/screens/UIPopupUserInfo.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Party.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupUserInfo);

namespace {

int GetInt(const Document& fields, std::string_view name)
{
    return static_cast<int>(fields.Get<std::int64_t>(name, 0));
}

ArenaUserEntry::Team ReadParty(const Document& user)
{
    const std::string deck = std::to_string(GetInt(user.GetMap(PlayerField::Profile), PlayerField::DeckIndex));
    const Document& slots = user.GetMap(PlayerField::Decks).GetMap(deck);
    ArenaUserEntry::Team party;
    for (std::size_t slot = 0; slot < party.size(); ++slot) {
        const int charId = GetInt(slots.GetMap(std::to_string(slot)), "ID");
        const Document& hero = user.GetMap(PlayerField::Heroes).GetMap(std::to_string(charId));
        party[slot].SetCharId(charId);
        party[slot].SetCostumeId(GetInt(hero, "CostumeID"));
        party[slot].SetLevel(hero.Get<std::int64_t>("Level", 0));
        party[slot].SetTranscend(GetInt(hero, "Transcend"));
        party[slot].SetIfritLevel(GetInt(hero.GetMap("Ifrit"), "Level"));
    }
    return party;
}

} // namespace

void UIPopupUserInfo::OnCreate()
{
    m_profile = &Find("Info/UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    m_models.Create(Find("MainTab1/Equip/Char/Char"));
    m_cards.Create(*this);
}

void UIPopupUserInfo::Reset(const Document& user, ServerType server)
{
    ShowProfile(user.GetMap(PlayerField::Profile), server);
    const bool bJoined =
        GetInt(user.GetMap(PlayerField::Guild), PlayerField::JoinState) == ToInt(GuildJoinState::JOINED);
    SetText("Info/TextGuild", bJoined ? GetGuildName(user) : "");

    ShowParty(ReadParty(user));
}

void UIPopupUserInfo::ShowProfile(const Document& data, ServerType server)
{
    const std::string nickname = data.Get<std::string>(PlayerField::NickName, "");
    SetText("Info/TextName", nickname);
    SetText("Info/TextLevel", fmt::format("Lv.{}", GetInt(data, PlayerField::Level)));
    SetText("Info/TextStage", fmt::format("STAGE {}", GetInt(data, PlayerField::StageBest)));
    SetText("Info/TextServer", GameUtil::GetServerName(server));
    m_profile->Reset(GetInt(data, PlayerField::ProfileId), GetInt(data, PlayerField::CostumeId), nickname);
}

void UIPopupUserInfo::ShowParty(const ArenaUserEntry::Team& party)
{
    const PartyCards::Heroes heroes = m_cards.Show(party);
    m_models.SetCount(static_cast<int>(heroes.size()));
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const auto hero =
            std::ranges::find(heroes, party[slot].GetCharId(), [](const auto& one) { return one->GetId(); });
        m_models.Show(slot, hero == heroes.end() ? "" : (*hero)->GetModelName());
    }
}

Task<> ShowPopupUserInfo(std::string userId, ServerType server)
{
    if (userId.empty())
        co_return;
    if (server == ServerType::NONE)
        server = Player().GetServerType();
    if (const std::optional<Document> user = co_await Cloud().GetUserChatInfoAsync(userId, server))
        Open<UIPopupUserInfo>(*user, server);
}

} // namespace lantern
