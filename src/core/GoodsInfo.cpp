/*
 * Keeps one constant row for each goods type and answers lookups by type, by key and for the icon
 * alone. Four small builders set just the fields that tell one kind of goods from another. The
 * table of their results is indexed directly by the number of the type, so its order must be that
 * of GoodsType, which is checked while compiling. A lookup by type gives an empty row for a bad
 * number, while one by key gives a null pointer for an unknown key. The data is constant, so the
 * returned references, pointers and views stay valid for the whole run.
 */
#include "core/GoodsInfo.h"

#include "core/constants/Assets.h"
#include "core/constants/Dungeons.h"
#include "core/LogUtil.h"

#include <algorithm>
#include <array>

namespace lantern {

namespace {

using enum GoodsType;

// Held as an amount in the profile.
constexpr GoodsInfo Currency(GoodsType type, std::string_view key, std::string_view icon, int perDay = 0)
{
    // Currencies without a daily amount leave perDay at 0; GUILD_DUNGEON_TICKET passes 1. Fields
    // not named here keep the defaults of the struct, so hasId is false and dungeon is NONE.
    return {.type = type, .key = key, .icon = icon, .inProfile = true, .perDay = perDay};
}

// Held in the record of its dungeon.
constexpr GoodsInfo Ticket(GoodsType type, std::string_view key, std::string_view icon, BattleType dungeon)
{
    // inProfile stays false, which sends code that needs the amount to the dungeon given here.
    // Tickets held in the profile, such as GUILD_DUNGEON_TICKET, are built by Currency instead and
    // have no dungeon.
    return {.type = type, .key = key, .icon = icon, .dungeon = dungeon};
}

// Identified by an id.
constexpr GoodsInfo Item(GoodsType type, std::string_view key, std::string_view icon = {})
{
    // The icon may be left out, as for CHAR, because the id leads to a picture of its own.
    // AreComplete accepts an empty icon only together with hasId.
    return {.type = type, .key = key, .icon = icon, .hasId = true};
}

// Never held: converted to other goods, or enables something.
constexpr GoodsInfo Special(GoodsType type, std::string_view key, std::string_view icon)
{
    // Neither inProfile, hasId nor dungeon is set, so the row names no place where an amount could
    // be kept.
    return {.type = type, .key = key, .icon = icon};
}

// In the order of GoodsType.
constexpr std::array<GoodsInfo, ToInt(GoodsType::MAX)> Goods = {
    Currency(GOLD, "gold", "Cost_Gold"),
    Currency(CRYSTAL, "crystal", "Cost_Crystal"),
    Currency(EXP, "exp", "Cost_Exp"),
    Currency(EXP_PET, "exp_pet", "Cost_ExpPet"),
    Item(CHAR, "char"),
    Special(CHAR_MYTH, "char_myth", "Icon_CharMyth"),
    Item(PET, "pet"),
    Special(PET_MYTH, "pet_myth", "Icon_PetMyth"),
    Currency(GOLDEN_KEY, "goldenkey", "Icon_GoldenKey"),
    Currency(WORLDBOSS_STONE, "worldbossstone", "Cost_WorldBossStone"),
    Currency(ARENA_STONE, "arenastone", "Cost_ArenaStone"),
    Currency(TOWER_STONE, "towerstone", "Cost_TowerStone"),
    Ticket(GOLD_TICKET, "goldticket", "Ticket_Gold", BattleType::GOLD_DUNGEON),
    Ticket(EXP_TICKET, "expticket", "Ticket_Exp", BattleType::EXP_DUNGEON),
    Ticket(WORLDBOSS_TICKET, "worldbossticket", "Ticket_WorldBoss", BattleType::WORLDBOSS),
    Ticket(RELIC_DUNGEON_TICKET, "relic_dungeon_ticket", "Ticket_RelicDungeon", BattleType::RELIC_DUNGEON),
    Ticket(ARENA_TICKET, "arenaticket", "Ticket_Arena", BattleType::ARENA),
    Item(PASS, "pass", "Shop_Pass"),
    Special(NO_ADS_PACK, "no_ads_pack", "Shop_AD_NO"),
    Ticket(TREASURE_CHAR_TICKET, "treasure_charticket", "Ticket_TreasureChar", BattleType::TREASURE_CHAR),
    Ticket(TREASURE_PET_TICKET, "treasure_petticket", "Ticket_TreasurePet", BattleType::TREASURE_PET),
    Special(MONTH_HOTTIME, "month_hottime", "Icon_HotTime"),
    Special(MONTH_CRYSTAL, "month_crystal", "Shop_MonthCrystal"),
    Special(MONTH_DUNGEON, "month_dungeon", "Shop_MonthDungeon"),
    Currency(CLOVER_TICKET, "cloverticket", "Icon_Clover"),
    Currency(CLOVER_DROP, "clover_drop", GameConstants::IconCloverDrop),
    Currency(MILEAGE, "mileage", "Cost_Mileage"),
    Currency(DICE, "dice", "Icon_Dice"),
    Currency(DICE_POINT, "eventpoint", "Icon_Dice_Point"),
    Currency(COSTUME_PIECE, "costume_piece", "Cost_Costume_Piece"),
    Currency(ROULETTE, "roulette", "Icon_Roulette"),
    Currency(TRAINING, "training", "Icon_Training"),
    Item(RELIC, "relic"),
    Special(NICKNAME, "nickname", "Shop_NickName"),
    Currency(GUILD_COIN, "guild_coin", "Icon_GuildCoin"),
    Currency(GUILD_EMBLEM, "guild_emblem", "Icon_GuildEmblem"),
    Currency(GUILD_DUNGEON_TICKET, "guild_dungeon_ticket", "Ticket_GuildDungeon", 1),
    Currency(REPEAT_EVENT, "repeat_event", "Icon_RepeatEvent"),
    Ticket(TOTEM_DUNGEON_TICKET, "totemdungeon_ticket", "Ticket_TotemDungeon", BattleType::TOTEM_DUNGEON),
    Currency(TOTEM, "totem", "Cost_Totem"),
    Currency(DAILY_DUNGEON_COIN, "daily_dungeon_coin", "Icon_Daily_Dungeon_Coin"),
    Currency(DAILY_DUNGEON_TICKET, "daily_dungeon_ticket", "Ticket_DailyDungeon",
             GameConstants::DailyDungeonTicketRefill),
    Item(GOLD_STAGE, "gold_stage", "Cost_GoldStage"),
    Currency(BREAKTHROUGH, "breakthrough", "Cost_BreakThrough"),
    Ticket(BREAKTHROUGH_TICKET, "breakthroughticket", "Ticket_BreakThroughDungeon", BattleType::BREAKTHROUGH_DUNGEON),
    Currency(IFRIT, "ifrit", "Cost_Ifrit"),
    Ticket(IFRIT_DUNGEON_TICKET, "ifritdungeon_ticket", "Ticket_IfritDungeon", BattleType::IFRIT_DUNGEON),
    Item(FIGURE, "figure", "Icon_Figure_1"),
    Ticket(FIGURE_DUNGEON_TICKET, "figuredungeon_ticket", "Ticket_FigureDungeon", BattleType::FIGURE_DUNGEON),
    Currency(EXP_FIGURE, "exp_figure", "Cost_ExpFigure"),
    Currency(GUILD_DUNGEON_WAR_TICKET, "guild_dungeon_war_ticket", "Ticket_GuildDungeonWar", 1),
    Currency(GUILD_SEAL, "guild_seal", "Icon_GuildSeal"),
    Item(COSTUME, "costume"),
    Ticket(ARENA_GLOBAL_TICKET, "arenaglobalticket", "Ticket_Arena_Global", BattleType::ARENA_GLOBAL),
    Currency(ARENA_GLOBAL_STONE, "arenaglobalstone", "Cost_ArenaGlobalStone"),
    Currency(BOSS_RAID_TICKET, "boss_raid_ticket", "Ticket_BossRaid", GameConstants::BossRaidTicketRefill),
    Currency(BOSS_RAID_COIN, "boss_raid_coin", "Icon_BossRaid_Coin"),
};

// Fallback of GetGoodsInfo. Its key and icon are empty and its flags false, so callers can read
// the fields without a check for null; the type NONE tells it from the rows of the table.
constexpr GoodsInfo NoGoods = {.type = NONE};

// Evaluated by the static_assert below, so a bad table stops the build. A forgotten last row is
// found, too: the array has ToInt(MAX) elements, and one without an initializer has an empty key.
constexpr bool AreComplete()
{
    for (int number = 0; number < ToInt(GoodsType::MAX); ++number) {
        const GoodsInfo& goods = Goods[number];
        // The search returns the first row with this key, so a duplicate shows at the later one:
        // if rows 3 and 7 shared a key, the search for row 7 would stop at 3, which isn't begin()
        // + 7.
        if (ToInt(goods.type) != number || goods.key.empty() || (goods.icon.empty() && !goods.hasId) ||
            std::ranges::find(Goods, goods.key, &GoodsInfo::key) != Goods.begin() + number)
            return false;
    }
    return true;
}
static_assert(AreComplete(), "rows must be in the order of GoodsType, with a unique key and an icon or an id");

} // namespace

const GoodsInfo& GetGoodsInfo(GoodsType type)
{
    // The array doesn't check its index, so both ends are tested here; a number outside the
    // enumeration, as from a cast, would otherwise read beyond the table.
    return type > GoodsType::NONE && type < GoodsType::MAX ? Goods[ToInt(type)] : NoGoods;
}

// Linear search for the exact, case-sensitive key. Keys are unique, so the first match is the only
// one, and an empty key finds nothing because no row has one.
const GoodsInfo* FindGoodsInfo(std::string_view key)
{
    const auto found = std::ranges::find(Goods, key, &GoodsInfo::key);
    return found != Goods.end() ? &*found : nullptr;
}

std::string_view GameUtil::GetGoodsIconName(GoodsType type)
{
    const std::string_view icon = GetGoodsInfo(type).icon;
    // Two cases end here: the fallback row, and rows that have an id but no icon, such as CHAR and
    // RELIC. For the latter, the caller has to take the icon that belongs to the id. The empty
    // view is returned after logging.
    if (icon.empty())
        LogUtil::Log("해당 타입의 리워드 아이콘이 없음: {}", EnumName(type));
    return icon;
}

} // namespace lantern
