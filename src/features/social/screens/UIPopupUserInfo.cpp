#include "features/social/screens/UIPopupUserInfo.h"

#include "cloud/CloudStoreService.h"
#include "features/characters/OwnedCharacter.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/HeroRows.h"
#include "ui/pieces/UIPopupProfileItem.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <tuple>

namespace lantern {

LANTERN_SCREEN(UIPopupUserInfo);

namespace {

int GetInt(const Document& fields, std::string_view name)
{
    return static_cast<int>(fields.Get<std::int64_t>(name, 0));
}

// What others wrote may be anything.
Deck::Slots ReadParty(const Document& user)
{
    const std::string deck = std::to_string(GetInt(user.GetMap("AAUserData"), "DeckID"));
    const Document& places = user.GetMap("CharDeck").GetMap(deck);
    Deck::Slots slots{};
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const int charId = GetInt(places.GetMap(std::to_string(slot)), "ID");
        if (const CharacterRow* row = Tables().GetCharacters().Find(charId); row && row->IsPlayer())
            slots[slot] = charId;
    }
    return slots;
}

std::unique_ptr<OwnedCharacter> ReadHero(const CharacterRow& row, const Document& entry)
{
    auto hero = std::make_unique<OwnedCharacter>(Player());
    hero->Init(row.GetId(), row);
    hero->SetCostumeId(GetInt(entry, "CostumeID"));
    hero->SetLevel(std::max<std::int64_t>(0, entry.Get<std::int64_t>("Level", 0)));
    hero->SetTranscend(std::clamp(GetInt(entry, "Transcend"), 0, GameConstants::CharTranscendMax));
    hero->GetIfrit().SetLevel(GetInt(entry.GetMap("Ifrit"), "Level"));
    return hero;
}

} // namespace

void UIPopupUserInfo::OnCreate()
{
    m_profile = &Find("Info/UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    m_figures.Create(Find("MainTab1/Equip/Char/Char"));
    m_cards.Create(*this, "MainTab1/Scroll View/Viewport/Content/UIPopupCharItem",
                   {.columns = 5, .pitch = 220, .margin = 20, .least = 240});
}

void UIPopupUserInfo::Reset(const Document& user, ServerType server)
{
    ShowProfile(user.GetMap("AAUserData"), server);
    const Document& guild = user.GetMap("Guild");
    const bool bJoined = GetInt(guild, "JoinState") == ToInt(GuildJoinState::JOINED);
    SetText("Info/TextGuild", bJoined ? guild.Get<std::string>("GuildName", "") : "");

    const Deck::Slots slots = ReadParty(user);
    Heroes heroes;
    for (const CharacterRow& row : Tables().GetCharacters())
        if (std::ranges::count(slots, row.GetId()))
            heroes.push_back(ReadHero(row, user.GetMap("Char").GetMap(std::to_string(row.GetId()))));
    std::ranges::sort(heroes, std::greater(),
                      [](const auto& hero) { return std::tuple(hero->GetLevel(), hero->GetRarity(), -hero->GetId()); });
    ShowParty(slots, heroes);
}

void UIPopupUserInfo::ShowProfile(const Document& data, ServerType server)
{
    const std::string nickname = data.Get<std::string>("NickName", "");
    SetText("Info/TextName", nickname);
    SetText("Info/TextLevel", fmt::format("Lv.{}", GetInt(data, "Level")));
    SetText("Info/TextStage", fmt::format("STAGE {}", GetInt(data, "StageBest")));
    SetText("Info/TextServer", GameUtil::GetServerName(server));
    m_profile->Reset(GetInt(data, "ProfileID"), GetInt(data, "CostumeID"), nickname);
}

void UIPopupUserInfo::ShowParty(const Deck::Slots& slots, const Heroes& heroes)
{
    m_cards.Fill(heroes, [](UIPopupCharItem& card, const auto& hero) {
        card.Reset(*hero);
        card.SetUnEquipChar();
        card.SetOnClick({}); // it isn't ours to look after
    });
    for (int slot = 0; slot < GameConstants::DeckSlotCount; ++slot) {
        const auto hero = std::ranges::find(heroes, slots[slot], [](const auto& one) { return one->GetId(); });
        m_figures.Show(slot, hero == heroes.end() ? "" : (*hero)->GetModelName());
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
