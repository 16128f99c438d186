// All data tables of the game: characters, skills, stages, products ... For texts, see GameText.h.
//
//     const CharacterRow& hero = Tables().GetCharacter(40001);
//
// For an unknown key, getters that return a reference return an empty row and log the key; those that return a pointer
// return null. Rows stay valid until the second Load after their own.
#pragma once

#include "core/AppTypes.h"
#include "tables/CollectionRows.h"
#include "tables/DungeonRows.h"
#include "tables/HeroRows.h"
#include "tables/QuestRows.h"
#include "tables/RowContainers.h"
#include "tables/ShopRows.h"
#include "tables/SummonRows.h"
#include "tables/TableText.h"

#include <array>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace lantern {

// In the order of loading.
inline constexpr std::array<std::string_view, 32> TableNames = {
    "Text",    "NickName",      "CafeEvent",   "Character", "Skill",     "SummonRate",    "SummonPickUp",
    "Dungeon", "Shop",          "Pass",        "Quest",     "Guide",     "Story",         "Mission",
    "Notice",  "RecommendGame", "Advancement", "Potential", "Pet",       "Figure",        "Relic",
    "Clover",  "Adventure",     "Tower",       "TowerChar", "DiceBoard", "RouletteBoard", "RelicDungeon",
    "Server",  "Transcend",     "Event",       "Costume"};

// Owner of all loaded rows. Getters hand out references and pointers into the current contents,
// and Load replaces these contents as a whole. Nothing here locks, so a load must not run while
// another thread reads.
class TableManager
{
public:
    // Returns the JSON of the table with this name.
    using Source = std::function<std::string(std::string_view)>;
    using Banners = std::vector<const SummonPickUpRow*>;

    // Creates empty contents, so that the getters can be called before the first Load.
    TableManager();
    ~TableManager();

    // Loads every table, with the texts of one language. Throws a TableError for the first error and keeps the previous
    // tables. A strict load also refuses unknown words and columns, which the game ignores.
    void Load(LanguageType language);
    // Takes the JSON from `source`, which is called once for each name in TableNames, in that
    // order. An exception from it also leaves the current tables in place.
    void Load(LanguageType language, const Source& source, bool isStrict = false);

    const std::string& GetText(int id) const { return m_contents->texts.GetText(id); }
    // The language of the last successful load; ENG before the first one.
    LanguageType GetLanguage() const { return m_contents->language; }

    const TableRows<std::string>& GetNickNameList() const { return m_contents->nickNames; }
    // An empty string if no names are loaded.
    const std::string& GetRandomNickName() const;

    const CharacterRow& GetCharacter(int id) const
    {
        // The message is a prefix: for an unknown id 7, the log reads `TableCharacter Null Key:
        // 7`.
        return GetRow(m_contents->characters, id, "TableCharacter Null Key: ");
    }
    // Iterates in table order, not by id.
    const RowMap<int, CharacterRow>& GetCharacters() const { return m_contents->characters; }
    // All rows of one skill, in table order; an unknown id gives an empty list and a log entry.
    const TableRows<SkillRow>& GetSkillRows(int id) const;
    // The skill's row for one effect type, or null with a log entry.
    const SkillRow* GetSkill(int id, SkillEffectType type) const;
    const RowGroups<int, CostumeRow>& GetCostumeRows() const { return m_contents->costumes; } // by the hero's id
    // Passes no message, so a missing type gives an empty row without a log entry. The same holds
    // for the other calls of GetRow below that pass none.
    const PotentialRow& GetPotentialRow(PotentialType type) const { return GetRow(m_contents->potentials, type); }
    const RowMap<PotentialType, PotentialRow>& GetPotentialRows() const { return m_contents->potentials; }
    int GetTranscendCost(int rarity, int step) const; // cards for the next ascension
    const AdvancementRow& GetAdvancement(int index) const
    {
        return GetRow(m_contents->advancements, index, "Advancement Index 가 없음: ");
    }
    const TableRows<AdvancementRow>& GetAdvancementRows() const { return m_contents->advancements; }

    const PetData& GetPetRow(int id) const { return GetRow(m_contents->pets, id, "TablePetacter Null Key: "); }
    const RowMap<int, PetData>& GetPetRows() const { return m_contents->pets; }
    const RowMap<int, FigureRow>& GetFigureRows() const { return m_contents->figures; }
    // An empty list for a type without relics, with no log entry.
    const TableRows<RelicRow>& GetRelicRows(RelicType type) const { return m_contents->relics.Find(type); }

    const SummonRateRow& GetSummonRate(int level) const { return GetRow(m_contents->summonRates, level); }
    // Open banners in table order. The reference is to the live list, which RemoveExpiredPickUps
    // shortens, so don't call that while iterating over it.
    const Banners& GetSummonPickUps(SummonType type) const { return m_contents->openPickUps[type]; }
    // Null for an unknown id and also for a banner that has been removed as expired.
    const SummonPickUpRow* GetSummonPickUp(SummonType type, int id) const;
    // Removes the banners that ended before `today` (yyyymmdd). Returns them, so that the player's counters for them
    // can be removed, too.
    Banners RemoveExpiredPickUps(int today);
    const CloverRow& GetCloverRow(int id) const
    {
        return GetRow(m_contents->clovers, id, "이벤트 아이디가 없음 nID: ");
    }
    const RowMap<int, CloverRow>& GetCloverRows() const { return m_contents->clovers; }
    // By position in the table, from 0, not by the slot's own id.
    const RouletteSlotRow& GetRouletteBoardRow(int index) const { return GetRow(m_contents->rouletteBoard, index); }
    const TableRows<RouletteSlotRow>& GetRouletteSlots() const { return m_contents->rouletteBoard; }
    const DiceBoardRow& GetDiceBoardRow(int index) const { return GetRow(m_contents->diceBoard, index); }

    const DungeonRow& GetDungeon(BattleType type, int index) const
    {
        // Two lookups: the group of this type, then the position in it, from 0. An unknown type
        // gives an empty group, in which every index is missing, so the result is an empty row.
        return GetRow(m_contents->dungeons.Find(type), index);
    }
    // 0 for a type without stages. Valid indexes for GetDungeon are below this count.
    int GetDungeonStageCount(BattleType type) const { return static_cast<int>(m_contents->dungeons.Find(type).size()); }
    // Null for an unknown id, without a log entry. Callers must check, as with the other getters
    // that return the pointer from Find.
    const TowerRow* GetTower(int id) const { return m_contents->towers.Find(id); }
    const RowMap<int, TowerRow>& GetTowerRows() const { return m_contents->towers; }
    const TowerCharRow* GetTowerChar(int id) const { return m_contents->towerChars.Find(id); }
    const RowMap<int, TowerCharRow>& GetTowerCharRows() const { return m_contents->towerChars; }
    const AdventureStageRow* GetAdventureStage(int id) const { return m_contents->adventures.Find(id); }
    const RowMap<int, AdventureStageRow>& GetAdventureStages() const { return m_contents->adventures; }
    const RelicDungeonRow& GetRelicDungeon(int index) const
    {
        return GetRow(m_contents->relicDungeons, index, "RelicDungeon Index 가 없음: ");
    }
    const TableRows<RelicDungeonRow>& GetRelicDungeonRows() const { return m_contents->relicDungeons; }

    // Iterates over pairs of quest type and rows, sorted by type. Ids are unique only within a
    // type.
    const RowGroups<QuestType, QuestRow>& GetQuestRows() const { return m_contents->quests; }
    const GuideRow& GetGuide(int id) const { return GetRow(m_contents->guides, id); }
    const StoryRow& GetStory(int id) const { return GetRow(m_contents->stories, id); }
    const RowMap<int, StoryRow>& GetStoryRows() const { return m_contents->stories; }
    const MissionRow* GetMission(int id) const { return m_contents->missions.Find(id); }
    const EventRow* GetEvent(EventType type) const { return m_contents->events.Find(type); }
    const RowMap<EventType, EventRow>& GetEventRows() const { return m_contents->events; }
    const NoticeRow& GetNotice(int index) const { return GetRow(m_contents->notices, index, "Notice Index 가 없음: "); }
    // Indexes from 0 to one less than this are valid for GetNotice.
    int GetNoticeCount() const { return static_cast<int>(m_contents->notices.size()); }

    const TableRows<ShopProductRow>& GetShopProducts(ShopType type) const;
    // Searches the products of all types; null with a log entry if there is none.
    const ShopProductRow* GetShopProduct(int id) const;
    const RowGroups<PassType, PassLevelRow>& GetPassRows() const { return m_contents->passes; }
    const RecommendGameRow& GetRecommendGame(int index) const
    {
        return GetRow(m_contents->recommendGames, index, "RecommendGame Index 가 없음: ");
    }
    int GetRecommendGameCount() const { return static_cast<int>(m_contents->recommendGames.size()); }
    // Servers of one country in table order; empty if it has none.
    const TableRows<ServerRow>& GetServers(ServerCountry country) const { return m_contents->servers.Find(country); }
    const ServerRow* GetServer(ServerType type) const;

private:
    // Everything that one load produces. Load fills a separate object and swaps the pointer, so
    // old and new tables never mix. A new table needs a member here, a line in Load and its name
    // in TableNames.
    struct Contents
    {
        LanguageType language = LanguageType::ENG;
        TableText texts;
        TableRows<std::string> nickNames;
        TableRows<std::string> cafeEvents;
        RowMap<int, CharacterRow> characters;
        // A skill has one row for each of its effects, so several rows share an id and a RowMap
        // would refuse them.
        RowGroups<int, SkillRow> skills;
        RowMap<int, SummonRateRow> summonRates;
        RowGroups<SummonType, SummonPickUpRow> pickUps;
        // Points into `pickUps`, which therefore must not change after loading. Load enters every
        // banner, and RemoveExpiredPickUps takes out the ended ones.
        EnumArray<SummonType, Banners> openPickUps; // those that have not ended
        RowGroups<BattleType, DungeonRow> dungeons;
        // Grouped without an id check, unlike the quests, relics, banners and costumes.
        RowGroups<ShopType, ShopProductRow> products;
        RowGroups<PassType, PassLevelRow> passes;
        RowGroups<QuestType, QuestRow> quests;
        RowMap<int, GuideRow> guides;
        RowMap<int, StoryRow> stories;
        RowMap<int, MissionRow> missions;
        TableRows<NoticeRow> notices;
        TableRows<RecommendGameRow> recommendGames;
        TableRows<AdvancementRow> advancements;
        RowMap<PotentialType, PotentialRow> potentials;
        RowMap<int, PetData> pets;
        RowMap<int, FigureRow> figures;
        RowGroups<RelicType, RelicRow> relics;
        RowMap<int, CloverRow> clovers;
        RowMap<int, AdventureStageRow> adventures;
        RowMap<int, TowerRow> towers;
        RowMap<int, TowerCharRow> towerChars;
        TableRows<DiceBoardRow> diceBoard;
        TableRows<RouletteSlotRow> rouletteBoard;
        TableRows<RelicDungeonRow> relicDungeons;
        RowGroups<ServerCountry, ServerRow> servers;
        TableRows<TranscendRow> transcends;
        RowMap<EventType, EventRow> events;
        RowGroups<int, CostumeRow> costumes;
    };

    // Never null: the constructor creates it and Load only replaces it with a finished object. The
    // getters rely on this and don't check.
    std::unique_ptr<Contents> m_contents;
    // Null until the first Load, which puts the initial empty contents here. A row from load 1
    // moves here with load 2 and is destroyed by load 3, so pointers must not be kept longer than
    // that.
    std::unique_ptr<Contents> m_previous; // keeps rows of the last load valid
};

// The one shared instance, created on first use. It has no tables until Load is called.
TableManager& Tables();

} // namespace lantern
