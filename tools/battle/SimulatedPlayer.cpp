/*
 * Plays the game in place of a person: fights in the lobby, spends the goods, goes through the
 * dungeons and skips the hours offline. PlayDay strings these together, and both PlayMinutes and
 * PlayDungeons begin with SpendGoods, so that battles are fought with the latest upgrades. Lobby
 * and dungeon battles share m_battle, which is why PlayMinutes first returns to the lobby. Time
 * passes by setting the global clock, so two players simulated at once in a process would move
 * each other's time.
 */
#include "SimulatedPlayer.h"

#include "battle/PlayerStats.h"
#include "core/constants/Party.h"
#include "core/constants/Time.h"
#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"
#include "engine/device/Clock.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "features/shop/EventPassProgress.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/shared/StableSort.h"
#include "player/StageDropProgress.h"
#include "player/StageRewards.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr int LobbyMinutes = 40; // a day
constexpr int SummonsAtOnce = 10;
constexpr double SummonPrice = 100;
constexpr int SpendInterval = 30; // seconds
} // namespace

SimulatedPlayer::SimulatedPlayer(PlayerData& player, std::uint64_t seed)
    : m_player(player),
      m_oldHost(player.Host()),
      m_host(player),
      m_battle(seed)
{
    // Takes the place of the player's host until the destructor puts the old one back. Battles get
    // a host of their own, m_host.
    player.SetHost(this);
    m_battle.SetHost(&m_host);
    m_battle.SetObserver(this);
}

SimulatedPlayer::~SimulatedPlayer()
{
    // Without this the player would keep a pointer to a destroyed object.
    m_player.SetHost(&m_oldHost);
}

std::vector<ArenaUserCharEntry> SimulatedPlayer::GetTeam(std::optional<int> deck)
{
    return MakeArenaTeam(m_player, deck);
}

// --- lobby ---

void SimulatedPlayer::PlayMinutes(int minutes)
{
    UserStateFlags& flags = m_player.StateFlags();
    std::int64_t stage = 0;
    int defeats = 0;
    int pause = 0; // in intervals
    m_battle.ReturnToLobby();
    // A minute has two intervals, so 10 minutes make 20 rounds.
    for (int interval = 0; interval < minutes * 60 / SpendInterval; ++interval) {
        SpendGoods();
        // SummonHeroesAndPets sets the flag when the party or its strength has changed. The
        // exchange clears it, so that the lobby battle is set up anew once per change.
        if (std::exchange(m_bStatsChanged, false))
            m_battle.ReturnToLobby();
        // After a defeat, collects goods before the next attempt; the pause grows with each defeat.
        if (m_player.Profile().GetStage() > stage)
            defeats = 0;
        stage = m_player.Profile().GetStage();
        // The pause counts down only while automatic boss fights are off. After the first attempt
        // it is 2 intervals: the next check lowers it to 1, the one after that to 0, and the boss
        // is tried again. From the fifth on it stays at 10 intervals, or 5 minutes.
        if (!flags.IsAutoBoss() && --pause <= 0) {
            defeats = std::min(defeats + 1, 5);
            pause = defeats * 60 / SpendInterval;
            flags.SetAutoBoss(true);
        }
        // Makes 1800 ticks, which match the 30 seconds that the clock moves below only if
        // StepSeconds is 1/60.
        for (int step = 0; step < SpendInterval * 60; ++step)
            m_battle.Tick(BattleContext::StepSeconds, BattleContext::StepSeconds);
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::seconds(SpendInterval));
    }
}

void SimulatedPlayer::PlayUntil(std::int64_t stage)
{
    // There is no limit of days, so the stage has to be within the player's reach.
    while (m_player.Profile().GetStageBest() < stage)
        PlayDay();
}

void SimulatedPlayer::PlayDay()
{
    // Plays 10 minutes before the dungeons and the other 30 after them. With the 23 hours offline,
    // these calls move the clock by 23 hours and 40 minutes.
    PlayMinutes(LobbyMinutes / 4);
    PlayDungeons();
    PlayMinutes(LobbyMinutes - LobbyMinutes / 4);
    BeOffline(23);
}

void SimulatedPlayer::BeOffline(int hours)
{
    // Offline, only half of the idle kill rate counts. The product is 64 bits wide from its first
    // factor on, and is divided last, so that an odd rate loses no more than half a kill.
    const std::int64_t kills = std::int64_t(hours) * 3600 * GameConstants::IdleKillRate / 2;
    const StageRewards rewards = ComputeStageRewards(m_player, kills, m_player.Profile().GetStageBest());
    m_player.Profile().AddGoods(GoodsType::GOLD, rewards.gold);
    m_player.Profile().AddGoods(GoodsType::CRYSTAL, rewards.crystal);
    m_player.Profile().AddGoods(GoodsType::EXP, rewards.exp);
    m_player.Profile().AddCloverDrop(rewards.cloverDrop);
    m_player.Profile().SetExp(m_player.Profile().GetExp() + rewards.exp);
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(hours));
    // Comes after the clock was moved, so that whatever depends on the time sees the hours that
    // passed.
    m_player.Profile().Tick();
    // Repeated as often as there can be tickets, so that even a tick that adds a single one fills
    // them up.
    for (int tickets = 0; tickets < DungeonProgress::GetTicketCap(); ++tickets)
        m_player.Dungeons().Tick();
}

// --- spending ---

void SimulatedPlayer::SpendGoods()
{
    // The order matters: rewards come first because they pay for the rest, and the party is chosen
    // before levels are bought, so that these go to the heroes who will fight.
    CollectRewards();
    SummonHeroesAndPets();
    LevelUpParty();
    LevelUpStats();
    m_player.Relics().LevelUpAllAsync().Forget();
}

void SimulatedPlayer::CollectRewards()
{
    RewardList rewards;
    // Completes guide steps at once, except for those that need progress in stages.
    GuideProgress& guide = m_player.Guide();
    if (guide.GetState() == GuideState::GUIDE) {
        const GuideRow& row = guide.GetCurrent().GetRow();
        const GuideProgressType kind = row.GetProgressType();
        // Adds the whole amount that the step asks for. The three excluded kinds have to be
        // reached by playing.
        if (kind != GuideProgressType::STAGE && kind != GuideProgressType::ADVENTURE &&
            kind != GuideProgressType::TOWER)
            guide.AddProgress(kind, row.GetProgress());
        guide.Receive(rewards);
    }
    if (m_player.GuideMission().IsComplete())
        m_player.GuideMission().Receive(rewards);
    for (const QuestType type : {QuestType::DAY, QuestType::REPEAT})
        for (QuestProgress* quest : m_player.Quests().GetQuests(type))
            if (quest->IsComplete() && !quest->IsReceived())
                m_player.Quests().Receive(*quest, rewards);
    // Relies on the order of the enumerators: passes after STAGE10 are left out.
    for (const PassType pass : EnumMembers<PassType>())
        if (pass <= PassType::STAGE10)
            for (const RewardEntry& reward : m_player.PassProgress().ReceiveAll(pass))
                rewards.push_back(reward);
    StageDropProgress& drop = m_player.StageDrop();
    // Several drops can be due at once. The amount is read before the index moves on, and moving
    // it is what ends the loop.
    while (drop.IsRewardReady()) {
        rewards.emplace_back(GoodsType::CRYSTAL, drop.GetDropAmount());
        drop.SetIndex(drop.GetIndex() + 1);
    }
    GrantRewards(m_player, std::move(rewards), RewardAddType::NONE);
}

void SimulatedPlayer::SummonHeroesAndPets()
{
    const auto canSummon = [&] {
        // Ten summons at 100 each need 1000 crystals. The loop asks again before the pets, since
        // the heroes were just paid for: 2500 crystals give one batch of each and leave 500.
        return m_player.Profile().GetGoods(GoodsType::CRYSTAL) >= SummonsAtOnce * SummonPrice;
    };
    const bool bPets = m_player.Profile().GetStageBest() >= GameConstants::PetUnlockStage;
    while (canSummon()) {
        m_player.Characters().SummonAsync(SummonsAtOnce, SummonCollection::StandingBanner).Forget();
        if (bPets && canSummon())
            m_player.Pets().SummonAsync(SummonsAtOnce, SummonCollection::StandingBanner).Forget();
    }
    const bool bTranscended = !m_player.Characters().TranscendAll().empty();
    m_player.Pets().TranscendAll();

    // Keeps a copy of the slots, because ChooseParty refills the deck and only a real difference
    // should restart the lobby battle.
    const Deck::Slots party = m_player.Characters().GetCurrentDeck().GetSlots();
    ChooseParty();
    m_bStatsChanged |= bTranscended || party != m_player.Characters().GetCurrentDeck().GetSlots();
    // Done last, so that the other decks can use heroes who were just summoned or transcended.
    for (int deck = 0; deck < GameConstants::ArenaDeckCount; ++deck) {
        m_player.ArenaGlobalDeck().AutoFill(deck);
        m_player.BossRaidDeck().AutoFill(deck);
    }
}

// Selects the heroes with the highest potential at equal levels, in a balanced mix of roles.
void SimulatedPlayer::ChooseParty()
{
    CharacterCollection& heroes = m_player.Characters();
    const int size = heroes.GetDeckSlotLimit();
    // The limits add up to more than the deck holds, which leaves room for the better heroes: 8
    // slots allow 1, 4, 4 and 2, or 11 in all. The minimum of 1 keeps a role from being shut out
    // of a small deck.
    EnumArray<RoleType, int> roleLimits{{std::max(1, size / 5), size / 2, size / 2, std::max(1, size / 4)}};
    std::vector<const OwnedCharacter*> all;
    for (const OwnedCharacter* hero : heroes.GetCharacters())
        if (!hero->IsLocked())
            all.push_back(hero);
    // Attack is divided by what is usual for the role, or else roles with high attack would win
    // every comparison. Each transcendence counts as 30% more, so two of them multiply by 1.69.
    const auto getPotential = [](const OwnedCharacter* hero) {
        constexpr EnumArray<RoleType, double> typicalAttack{{0.22, 0.37, 0.39, 0.31}}; // of equally good heroes
        return hero->GetRow().GetStat(StatType::ATTACK) / typicalAttack[hero->GetRoleType()] *
               std::pow(1.3, hero->GetTranscend());
    };
    // Stable, so that heroes of equal potential keep their order and the same state gives the same
    // party.
    StableSort(all, [&](const OwnedCharacter* one, const OwnedCharacter* other) {
        return getPotential(one) > getPotential(other);
    });
    std::vector<const OwnedCharacter*> party;
    // Goes from best to worst and skips heroes whose role is full. Their limit still falls below
    // 0, which changes nothing. If the roles run out first, the party stays smaller than the deck.
    for (const OwnedCharacter* hero : all)
        if (static_cast<int>(party.size()) < size && roleLimits[hero->GetRoleType()]-- > 0)
            party.push_back(hero);
    heroes.GetDeck(heroes.GetCurrentDeckIndex()).Fill(party);
    heroes.SetDeckMainToStrongest();
}

void SimulatedPlayer::LevelUpParty()
{
    const auto levelUp = [](std::vector<SummonedCard*> cards) {
        const auto isCheaper = [](const SummonedCard* one, const SummonedCard* other) {
            return one->GetLevelUpExpCost() < other->GetLevelUpExpCost();
        };
        // Each round either raises the cheapest card by a level or drops a card that can't be
        // raised, so the loop ends once all have been dropped. The costs change with the levels,
        // hence the new search every time. The list is passed by value because it is used up.
        while (!cards.empty()) {
            const auto cheapest = std::ranges::min_element(cards, isCheaper);
            if ((*cheapest)->LevelUp() != UpgradeResult::Done)
                cards.erase(cheapest);
        }
    };
    std::vector<SummonedCard*> heroes;
    // Only ids above 0 stand for a hero; other slots are skipped.
    for (const int charId : m_player.Characters().GetCurrentDeck().GetSlots())
        if (charId > 0)
            heroes.push_back(m_player.Characters().GetCharacter(charId));
    levelUp(std::move(heroes));

    // Every unlocked pet takes part, but only after the party has had its turn.
    std::vector<SummonedCard*> pets;
    for (OwnedPet* pet : m_player.Pets().GetPets())
        if (!pet->IsLocked())
            pets.push_back(pet);
    levelUp(std::move(pets));
}

// On each tab of the growth screen, levels up the lowest stat first, with a preference for attack.
void SimulatedPlayer::LevelUpStats()
{
    GrowStatData& stats = m_player.GrowStats();
    // The lowest weighted level is raised first, so attack may get about 1.7 times as high as the
    // others: at level 16 it still goes before a stat at level 10, which counts as 17.
    const auto getWeightedLevel = [&](GrowStatType stat) {
        return static_cast<double>(stats.GetStatLevel(stat)) * (stat == GrowStatType::ATTACK_GOLD ? 1 : 1.7);
    };
    for (const GrowTabType tab : EnumMembers<GrowTabType>())
        for (;;) {
            // Searched again after every single level, since that can change which stat is lowest
            // and what can be paid. It stays empty once nothing on the tab can be raised, and that
            // ends the loop.
            std::optional<GrowStatType> lowest;
            for (const GrowStatRow& row : GetGrowStatRows())
                if (row.tab == tab && stats.CanLevelUp(row.stat) &&
                    (!lowest || getWeightedLevel(row.stat) < getWeightedLevel(*lowest)))
                    lowest = row.stat;
            if (!lowest)
                break;
            stats.LevelUp(*lowest);
        }
}

// --- dungeons ---

void SimulatedPlayer::PlayDungeons()
{
    SpendGoods();
    const std::int64_t best = m_player.Profile().GetStageBest();
    for (const DungeonInfo& dungeon : GetDungeonInfos()) {
        if (best < dungeon.unlockStage)
            continue;
        DungeonProgress& record = m_player.Dungeons().GetDungeonRecord(dungeon.type);
        // Plays the highest unlocked stage, and after a defeat the one before it.
        while (record.GetTickets() > 0) {
            // Counts from 0 and takes stage 0 as open. With stages 0 to 3 unlocked it stops at 3,
            // and it never goes past the last one.
            int stage = 0;
            while (!record.IsStageLocked(stage + 1) && stage + 1 < record.GetValueCount())
                ++stage;
            record.SetFloorIndex(stage);
            // Where only wins are rewarded, a defeat leads to one try a stage lower. If that is
            // lost too, or there is no lower stage, the remaining tickets are kept. In other
            // dungeons a defeat changes nothing, and the loop goes on until the tickets are gone.
            if (!Fight(dungeon.type) && dungeon.bRewardsOnlyWins) {
                if (stage == 0)
                    break;
                record.SetFloorIndex(stage - 1);
                if (!Fight(dungeon.type))
                    break;
            }
        }
    }
    PlayStageLadder(BattleType::ADVENTURE);
    PlayStageLadder(BattleType::TOWER);
    if (best >= GameConstants::TowerCharUnlockStage)
        PlayStageLadder(BattleType::TOWER_CHAR);
    if (best >= GameConstants::AdvancementUnlockStage)
        PlayStageLadder(BattleType::ADVANCEMENT);
    if (best >= GameConstants::TrainingUnlockStage)
        Fight(BattleType::TRAINING);
    // The battle is part of the condition, so the body is empty. It is fought only if there is a
    // ticket, and the first defeat ends the loop.
    while (best >= GameConstants::DailyDungeonUnlockStage &&
           m_player.Profile().GetGoods(GoodsType::DAILY_DUNGEON_TICKET) > 0 && Fight(BattleType::DAILY_DUNGEON)) {
    }
}

void SimulatedPlayer::PlayStageLadder(BattleType type)
{
    const bool bNeedsKey = type != BattleType::ADVANCEMENT;
    // Climbs until a battle is lost. The key and the stage are checked anew before each one,
    // because the last battle may have changed both.
    while ((!bNeedsKey || m_player.Profile().GetGoods(GoodsType::GOLDEN_KEY) > 0) && m_host.GetStage(type).level > 1 &&
           Fight(type)) {
    }
}

bool SimulatedPlayer::Fight(BattleType type)
{
    // A result left from the battle before would end the loop below at once.
    m_result.reset();
    m_battle.PrepareBattleAsync(type).Forget();
    // Nothing limits the time here, so this suits only battles that come to an end by themselves,
    // unlike the lobby's.
    while (!m_result)
        m_battle.Step();
    m_battle.LeaveBattle();
    return m_result->outcome.bWin;
}

} // namespace lantern
