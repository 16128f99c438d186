#include "core/GoodsInfo.h"

#include "core/constants/Assets.h"
#include "core/constants/Dungeons.h"
#include "core/LogUtil.h"

#include <algorithm>
#include <array>

namespace lantern {

namespace {

using enum GoodsType;

// An amount that the profile holds.
constexpr GoodsInfo Amount(GoodsType type, std::string_view word, std::string_view icon, double startAmount = 0)
{
    return {.type = type, .word = word, .icon = icon, .inProfile = true, .startAmount = startAmount};
}

// Tickets, held by the dungeon that they open.
constexpr GoodsInfo Ticket(GoodsType type, std::string_view word, std::string_view icon, BattleType dungeon)
{
    return {.type = type, .word = word, .icon = icon, .dungeon = dungeon};
}

// One of many: a reward says which.
constexpr GoodsInfo Thing(GoodsType type, std::string_view word, std::string_view icon = {})
{
    return {.type = type, .word = word, .icon = icon, .hasId = true};
}

// Never held: a reward of it gives something else.
constexpr GoodsInfo Special(GoodsType type, std::string_view word, std::string_view icon)
{
    return {.type = type, .word = word, .icon = icon};
}

// In the order of GoodsType.
constexpr std::array<GoodsInfo, ToInt(GoodsType::MAX)> Goods = {
    Amount(GOLD, "gold", "Cost_Gold"),
    Amount(CRYSTAL, "crystal", "Cost_Crystal"),
    Amount(EXP, "exp", "Cost_Exp"),
    Amount(EXP_PET, "exp_pet", "Cost_ExpPet"),
    Thing(CHAR, "char"),
    Special(CHAR_MYTH, "char_myth", "Icon_CharMyth"),
    Thing(PET, "pet"),
    Special(PET_MYTH, "pet_myth", "Icon_PetMyth"),
    Amount(GOLDEN_KEY, "goldenkey", "Icon_GoldenKey"),
    Amount(WORLDBOSS_STONE, "worldbossstone", "Cost_WorldBossStone"),
    Amount(ARENA_STONE, "arenastone", "Cost_ArenaStone"),
    Amount(TOWER_STONE, "towerstone", "Cost_TowerStone"),
    Ticket(GOLD_TICKET, "goldticket", "Ticket_Gold", BattleType::GOLD_DUNGEON),
    Ticket(EXP_TICKET, "expticket", "Ticket_Exp", BattleType::EXP_DUNGEON),
    Ticket(WORLDBOSS_TICKET, "worldbossticket", "Ticket_WorldBoss", BattleType::WORLDBOSS),
    Ticket(RELIC_DUNGEON_TICKET, "relic_dungeon_ticket", "Ticket_RelicDungeon", BattleType::RELIC_DUNGEON),
    Ticket(ARENA_TICKET, "arenaticket", "Ticket_Arena", BattleType::ARENA),
    Thing(PASS, "pass", "Shop_Pass"),
    Special(NO_ADS_PACK, "no_ads_pack", "Shop_AD_NO"),
    Ticket(TREASURE_CHAR_TICKET, "treasure_charticket", "Ticket_TreasureChar", BattleType::TREASURE_CHAR),
    Ticket(TREASURE_PET_TICKET, "treasure_petticket", "Ticket_TreasurePet", BattleType::TREASURE_PET),
    Special(MONTH_HOTTIME, "month_hottime", "Icon_HotTime"),
    Special(MONTH_CRYSTAL, "month_crystal", "Shop_MonthCrystal"),
    Special(MONTH_DUNGEON, "month_dungeon", "Shop_MonthDungeon"),
    Amount(CLOVER_TICKET, "cloverticket", "Icon_Clover"),
    Amount(CLOVER_DROP, "clover_drop", GameConstants::IconCloverDrop),
    Amount(MILEAGE, "mileage", "Cost_Mileage"),
    Amount(DICE, "dice", "Icon_Dice"),
    Amount(DICE_POINT, "eventpoint", "Icon_Dice_Point"),
    Amount(COSTUME_PIECE, "costume_piece", "Cost_Costume_Piece"),
    Amount(ROULETTE, "roulette", "Icon_Roulette"),
    Amount(TRAINING, "training", "Icon_Training"),
    Thing(RELIC, "relic"),
    Special(NICKNAME, "nickname", "Shop_NickName"),
    Amount(GUILD_COIN, "guild_coin", "Icon_GuildCoin"),
    Amount(GUILD_EMBLEM, "guild_emblem", "Icon_GuildEmblem"),
    Amount(GUILD_DUNGEON_TICKET, "guild_dungeon_ticket", "Ticket_GuildDungeon", 1),
    Amount(REPEAT_EVENT, "repeat_event", "Icon_RepeatEvent"),
    Ticket(TOTEM_DUNGEON_TICKET, "totemdungeon_ticket", "Ticket_TotemDungeon", BattleType::TOTEM_DUNGEON),
    Amount(TOTEM, "totem", "Cost_Totem"),
    Amount(DAILY_DUNGEON_COIN, "daily_dungeon_coin", "Icon_Daily_Dungeon_Coin"),
    Amount(DAILY_DUNGEON_TICKET, "daily_dungeon_ticket", "Ticket_DailyDungeon",
           GameConstants::DailyDungeonTicketRefill),
    Thing(GOLD_STAGE, "gold_stage", "Cost_GoldStage"),
    Amount(BREAKTHROUGH, "breakthrough", "Cost_BreakThrough"),
    Ticket(BREAKTHROUGH_TICKET, "breakthroughticket", "Ticket_BreakThroughDungeon", BattleType::BREAKTHROUGH_DUNGEON),
    Amount(IFRIT, "ifrit", "Cost_Ifrit"),
    Ticket(IFRIT_DUNGEON_TICKET, "ifritdungeon_ticket", "Ticket_IfritDungeon", BattleType::IFRIT_DUNGEON),
    Thing(FIGURE, "figure", "Icon_Figure_1"),
    Ticket(FIGURE_DUNGEON_TICKET, "figuredungeon_ticket", "Ticket_FigureDungeon", BattleType::FIGURE_DUNGEON),
    Amount(EXP_FIGURE, "exp_figure", "Cost_ExpFigure"),
    Amount(GUILD_DUNGEON_WAR_TICKET, "guild_dungeon_war_ticket", "Ticket_GuildDungeonWar", 1),
    Amount(GUILD_SEAL, "guild_seal", "Icon_GuildSeal"),
    Thing(COSTUME, "costume"),
    Ticket(ARENA_GLOBAL_TICKET, "arenaglobalticket", "Ticket_Arena_Global", BattleType::ARENA_GLOBAL),
    Amount(ARENA_GLOBAL_STONE, "arenaglobalstone", "Cost_ArenaGlobalStone"),
    Amount(BOSS_RAID_TICKET, "boss_raid_ticket", "Ticket_BossRaid", GameConstants::BossRaidTicketRefill),
    Amount(BOSS_RAID_COIN, "boss_raid_coin", "Icon_BossRaid_Coin"),
};

constexpr GoodsInfo NoGoods = {.type = NONE};

constexpr bool AreComplete()
{
    for (int number = 0; number < ToInt(GoodsType::MAX); ++number) {
        const GoodsInfo& goods = Goods[number];
        if (ToInt(goods.type) != number || goods.word.empty() || (goods.icon.empty() && !goods.hasId) ||
            std::ranges::find(Goods, goods.word, &GoodsInfo::word) != Goods.begin() + number)
            return false;
    }
    return true;
}
static_assert(AreComplete(),
              "each kind of goods has a row with a word of its own and an icon, at the number of its type");

} // namespace

const GoodsInfo& GetGoodsInfo(GoodsType type)
{
    return type > GoodsType::NONE && type < GoodsType::MAX ? Goods[ToInt(type)] : NoGoods;
}

const GoodsInfo* FindGoodsInfo(std::string_view word)
{
    const auto found = std::ranges::find(Goods, word, &GoodsInfo::word);
    return found != Goods.end() ? &*found : nullptr;
}

std::string_view GameUtil::GetGoodsIconName(GoodsType type)
{
    const std::string_view icon = GetGoodsInfo(type).icon;
    if (icon.empty())
        LogUtil::Log("해당 타입의 리워드 아이콘이 없음: {}", EnumName(type));
    return icon;
}

} // namespace lantern
