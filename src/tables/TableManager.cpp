/*
 * Loads all tables into one new Contents object and answers lookups in it. The local TableLoader
 * fetches each table's JSON from the source, lets the row types read their cells and checks keys
 * while it fills the containers. Only a complete load is swapped in, so an error part way leaves
 * the current tables in use. The getters below the load search these containers and log keys they
 * can't find.
 */
#include "tables/TableManager.h"

#include "core/constants/Party.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "engine/device/Paths.h"
#include "tables/TableFileReader.h"
#include "tables/TableRow.h"

#include <algorithm>
#include <fmt/format.h>
#include <set>
#include <utility>

namespace lantern {

namespace {

// Fills one container from one table. The overloads of Load differ by container, and all go
// through ForEachRow; the getters passed to them say which column is the key.
class TableLoader
{
public:
    TableLoader(const TableManager::Source& source, bool isStrict) : m_source(source), m_isStrict(isStrict) {}

    nlohmann::json LoadRows(std::string_view table) const { return ParseTable(table, m_source(table)); }

    void Load(std::string_view table, TableRows<std::string>& texts) const
    {
        // This table has a single column, `a`, and each text is read straight into a new element
        // of the list.
        ForEachRow(table, [&](const TableRow& row) { row.Read("a", texts.emplace_back()); });
    }

    template <class Row>
    void Load(std::string_view table, TableRows<Row>& rows) const
    {
        // The row is appended before it is read. If reading throws, the half-filled list is
        // dropped with the rest of the new contents.
        ForEachRow(table, [&](const TableRow& row) { rows.emplace_back().Read(row); });
    }

    template <class Key, class Row>
    void Load(std::string_view table, RowMap<Key, Row>& rows, Key (Row::*getKey)() const) const
    {
        ForEachRow(table, [&](const TableRow& cells) {
            Row row;
            row.Read(cells);
            // The key is taken before the row is moved into the map.
            const Key key = (row.*getKey)();
            RequireMember(cells, key);
            if (!rows.Add(key, std::move(row)))
                cells.Fail("", "an earlier row has the same key");
        });
    }

    // With `getId`, ids must be unique within a group.
    template <class Key, class Row>
    void Load(std::string_view table, RowGroups<Key, Row>& groups, Key (Row::*getKey)() const,
              int (Row::*getId)() const = nullptr) const
    {
        // Holds pairs of group key and id, so id 1 may occur once in each group but not twice in
        // the same one. It stays empty without `getId`.
        std::set<std::pair<Key, int>> ids;
        ForEachRow(table, [&](const TableRow& cells) {
            Row row;
            row.Read(cells);
            const Key key = (row.*getKey)();
            RequireMember(cells, key);
            if (getId && !ids.emplace(key, (row.*getId)()).second)
                cells.Fail("id", "an earlier row has the same one");
            groups[key].push_back(std::move(row));
        });
    }

private:
    // Refuses NONE, MAX and unknown numbers.
    template <class Key>
    static void RequireMember(const TableRow& cells, Key key)
    {
        // Applies to enum keys only; for integer keys the check is compiled out and any number is
        // accepted.
        if constexpr (NamedEnum<Key>)
            if (std::ranges::find(EnumMembers<Key>(), key) == EnumMembers<Key>().end())
                cells.Fail("", fmt::format("unknown kind {}", ToInt(key)));
    }

    template <class Function>
    void ForEachRow(std::string_view table, const Function& function) const
    {
        // Kept in a local variable so that the parsed rows outlive the TableRow objects made from
        // them.
        const nlohmann::json rows = LoadRows(table);
        for (std::size_t number = 0; number < rows.size(); ++number) {
            const TableRow row(table, number, rows[number], m_isStrict);
            function(row);
            // Must follow `function`, since only then is it known which columns were read.
            row.CheckUnreadColumns();
        }
    }

    // A reference, not a copy: the source must outlive the loader.
    const TableManager::Source& m_source;
    bool m_isStrict;
};

} // namespace

TableManager& Tables()
{
    // Created on the first call. C++ guarantees that this happens once, even with several threads.
    static TableManager tables;
    return tables;
}

// Starts with empty contents, so getters work before the first load and find nothing.
TableManager::TableManager() : m_contents(std::make_unique<Contents>()) {}
TableManager::~TableManager() = default;

void TableManager::Load(LanguageType language)
{
    // Reads the key file, and so may throw before any table is touched.
    const TableFileReader reader(Paths::Get().assets / "tables");
    Load(language, [&](std::string_view table) { return reader.LoadTableText(table); });
}

// Builds the new tables aside and swaps them in at the end. Source and loader are used only during
// this call.
void TableManager::Load(LanguageType language, const Source& source, bool isStrict)
{
    const TableLoader loader(source, isStrict);
    auto contents = std::make_unique<Contents>();
    Contents& tables = *contents;
    tables.language = language;
    tables.texts.Load(loader.LoadRows("Text"), language);
    loader.Load("NickName", tables.nickNames);
    loader.Load("CafeEvent", tables.cafeEvents);
    loader.Load("Character", tables.characters, &CharacterRow::GetId);
    loader.Load("Skill", tables.skills, &SkillRow::GetId);
    loader.Load("SummonRate", tables.summonRates, &SummonRateRow::GetLevel);
    loader.Load("SummonPickUp", tables.pickUps, &SummonPickUpRow::GetType, &SummonPickUpRow::GetId);
    // Must wait until all banners are loaded, because adding a row to a group can move the earlier
    // ones and leave these pointers dangling. Every banner starts as open, even one that has
    // ended, so RemoveExpiredPickUps has to run again after each load.
    for (const auto& [type, banners] : tables.pickUps)
        for (const SummonPickUpRow& banner : banners)
            tables.openPickUps[type].push_back(&banner);
    loader.Load("Dungeon", tables.dungeons, &DungeonRow::GetType);
    loader.Load("Shop", tables.products, &ShopProductRow::GetProductType);
    loader.Load("Pass", tables.passes, &PassLevelRow::GetType);
    loader.Load("Quest", tables.quests, &QuestRow::GetType, &QuestRow::GetId);
    loader.Load("Guide", tables.guides, &GuideRow::GetId);
    loader.Load("Story", tables.stories, &StoryRow::GetId);
    loader.Load("Mission", tables.missions, &MissionRow::GetId);
    loader.Load("Notice", tables.notices);
    loader.Load("RecommendGame", tables.recommendGames);
    loader.Load("Advancement", tables.advancements);
    loader.Load("Potential", tables.potentials, &PotentialRow::GetStatType);
    loader.Load("Pet", tables.pets, &PetData::GetId);
    loader.Load("Figure", tables.figures, &FigureRow::GetId);
    loader.Load("Relic", tables.relics, &RelicRow::GetRelicType, &RelicRow::GetId);
    loader.Load("Clover", tables.clovers, &CloverRow::GetId);
    loader.Load("Adventure", tables.adventures, &AdventureStageRow::GetId);
    loader.Load("Tower", tables.towers, &TowerRow::GetId);
    loader.Load("TowerChar", tables.towerChars, &TowerCharRow::GetId);
    loader.Load("DiceBoard", tables.diceBoard);
    loader.Load("RouletteBoard", tables.rouletteBoard);
    loader.Load("RelicDungeon", tables.relicDungeons);
    loader.Load("Server", tables.servers, &ServerRow::GetCountry);
    loader.Load("Transcend", tables.transcends);
    loader.Load("Event", tables.events, &EventRow::GetEventType);
    loader.Load("Costume", tables.costumes, &CostumeRow::GetCharId, &CostumeRow::GetId);

    // The last step, reached only without errors. The tables in use become the previous ones, and
    // those from the load before them are destroyed. The rows themselves don't move, so the
    // pointers in `openPickUps` stay valid.
    m_previous = std::exchange(m_contents, std::move(contents));
}

const std::string& TableManager::GetRandomNickName() const
{
    const int count = static_cast<int>(m_contents->nickNames.size());
    // With an empty list, no index is in range and GetRow returns an empty name.
    return GetRow(m_contents->nickNames, Random::Get().NextInt(0, count));
}

const TableRows<SkillRow>& TableManager::GetSkillRows(int id) const
{
    const TableRows<SkillRow>& rows = m_contents->skills.Find(id);
    if (rows.empty())
        LogUtil::Log("TableSkill Null Key: {}", id);
    return rows;
}

const SkillRow* TableManager::GetSkill(int id, SkillEffectType type) const
{
    const TableRows<SkillRow>& rows = m_contents->skills.Find(id);
    // Takes the first row of this type in table order.
    const auto found = std::ranges::find(rows, type, &SkillRow::GetSkillType);
    if (found != rows.end())
        return &*found;
    // Tells apart an unknown skill and a known skill without this effect, which have different log
    // messages.
    if (rows.empty())
        LogUtil::Log("GetSkillInfo Null Key: {}", id);
    else
        LogUtil::Log("TableSkill Type Null Key: {}", EnumName(type));
    return nullptr;
}

int TableManager::GetTranscendCost(int rarity, int step) const
{
    // Checked first, so that GetQuantity is only asked for rarities from 0 to TopRarity.
    if (rarity < 0 || rarity > GameConstants::TopRarity) {
        LogUtil::Log("TableTranscend Null Key: {}", rarity);
        return 0;
    }
    // GetRow appends the missing key to its message, so this prefix ends where the step belongs.
    // For rarity 3 and step 12 the log ends in `RarityType: 3, Transcend: 12`.
    const std::string logMessage = fmt::format("TableTranscend Null RarityType: {}, Transcend: ", rarity);
    return GetRow(m_contents->transcends, step, logMessage).GetQuantity(rarity);
}

// Searches open banners only: one taken out by RemoveExpiredPickUps gives null, though its row is
// still loaded.
const SummonPickUpRow* TableManager::GetSummonPickUp(SummonType type, int id) const
{
    for (const SummonPickUpRow* banner : GetSummonPickUps(type))
        if (banner->GetId() == id)
            return banner;
    return nullptr;
}

TableManager::Banners TableManager::RemoveExpiredPickUps(int today)
{
    Banners expired;
    // A banner still runs on its last day: a date equal to `today` stays, and date 0 never ends.
    const auto hasEnded = [today](const SummonPickUpRow* row) { return row->GetDate() > 0 && row->GetDate() < today; };
    for (Banners& banners : m_contents->openPickUps) {
        // Copied before they are erased. Only the pointers leave the list; the rows remain in
        // `pickUps`, so the result can still be used. A second call for the same day returns
        // nothing.
        std::ranges::copy_if(banners, std::back_inserter(expired), hasEnded);
        std::erase_if(banners, hasEnded);
    }
    return expired;
}

const TableRows<ShopProductRow>& TableManager::GetShopProducts(ShopType type) const
{
    // Only a type outside the enum's members is logged. A valid type without products gives the
    // same empty list silently.
    if (type <= ShopType::NONE || type >= ShopType::MAX)
        LogUtil::Log("TableShop Null Key: {}", EnumName(type));
    return m_contents->products.Find(type);
}

const ShopProductRow* TableManager::GetShopProduct(int id) const
{
    // Goes through the groups by ascending type and stops at the first match. The loader does not
    // check that product ids are unique.
    for (const auto& [type, products] : m_contents->products)
        if (const auto found = std::ranges::find(products, id, &ShopProductRow::GetId); found != products.end())
            return &*found;
    LogUtil::Log("TableShop Type, ID Null: {}", id);
    return nullptr;
}

const ServerRow* TableManager::GetServer(ServerType type) const
{
    // The server type is not the group key, so every country has to be searched; the first match
    // wins.
    for (const auto& [country, servers] : m_contents->servers)
        if (const auto found = std::ranges::find(servers, type, &ServerRow::GetServerType); found != servers.end())
            return &*found;
    LogUtil::Log("서버 타입이 없음: {}", EnumName(type));
    return nullptr;
}

} // namespace lantern
