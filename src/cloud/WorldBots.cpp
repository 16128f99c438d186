#include "cloud/WorldBots.h"

#include "engine/device/Crypto.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lantern {

namespace {

constexpr std::string_view EnglishNames[] = {
    "Alder",     "Aster",  "Bellamy",  "Birch9",  "Bracken", "Brindle",  "Calloway", "Cinder", "Clover22", "Corvin",
    "Darnel",    "Elowen", "Emberly",  "Fable",   "Fennick", "Ferro",    "Gale",     "Gilly",  "Hazelnut", "Hollow",
    "Iris",      "Jasper", "Juniper",  "Kestrel", "Kitt",    "Larkspur", "Linden",   "Lumen",  "Maple",    "Merrin",
    "Mistral",   "Nettle", "NightOwl", "Nimbus",  "Oakley",  "Odette",   "Orla",     "Pepper", "Quill",    "Quince",
    "Rowan",     "Rue",    "Saffron",  "Sorrel",  "Tansy",   "Thistle",  "Tinder",   "Umber",  "Vesper",   "Wick88",
    "Wendeline", "Yarrow", "Zephyr",   "Dapple",  "Tobin",   "Marrow"};
constexpr std::string_view KoreanNames[] = {"달빛여우", "등불지기", "새벽별", "밤길",   "푸른달",
                                            "반딧불이", "은하수",   "작은별", "안개숲", "별똥별",
                                            "여우비",   "가온누리", "하늘재", "초롱이", "솔바람"};
constexpr std::string_view JapaneseNames[] = {"月夜", "灯火",       "ほたる",   "すずらん", "夜道",
                                              "星屑", "こはる",     "ねこまる", "霧雨",     "カンテラ",
                                              "ユキ", "さくらもち", "朝露",     "風鈴"};
constexpr std::string_view ChineseNames[] = {"星河", "夜行人", "青灯",   "小狐狸", "月半弯", "萤火", "墨竹", "听雨",
                                             "清风", "北极星", "提灯客", "云游",   "晚风",   "半夏", "小满"};

constexpr std::string_view EnglishLines[] = {"Good evening, travellers!",
                                             "Finally past stage 8000. Which guild still has a place?",
                                             "Does anyone else leave the game open just for the music?",
                                             "Tip: do your daily dungeons before the day changes.",
                                             "Whoever beat me in the arena just now: well played.",
                                             "Which pet do you take along to the world boss?",
                                             "Saving crystals for the next banner. Again.",
                                             "My lantern says hello to yours."};
constexpr std::string_view KoreanLines[] = {"다들 좋은 밤이에요!",
                                            "드디어 8000 스테이지 넘었어요. 길드 자리 있나요?",
                                            "일일 던전 잊지 마세요!",
                                            "월드 보스에는 어떤 펫이 좋아요?",
                                            "방금 아레나 이기신 분, 멋졌어요.",
                                            "다음 픽업까지 크리스탈 모으는 중..."};
constexpr std::string_view JapaneseLines[] = {
    "こんばんは！今夜もよろしくお願いします。", "やっとステージ8000を超えました。ギルド空いてますか？",
    "日替わりダンジョン、忘れずに！",           "ワールドボスにはどのペットがいいですか？",
    "さっきのアリーナ、強かったです。",         "次のピックアップまでクリスタルを貯めます。"};
constexpr std::string_view ChineseLines[] = {"大家晚上好！",
                                             "终于过了8000关，哪个公会还有位置？",
                                             "别忘了打每日副本！",
                                             "打世界首领带哪只宠物好？",
                                             "刚才竞技场赢我的那位，厉害！",
                                             "攒水晶等下一个卡池中。"};

struct Country
{
    ChatCountry chat;
    std::span<const std::string_view> names;
    std::span<const std::string_view> lines;
};
constexpr Country Countries[] = {{ChatCountry::ENGLISH, EnglishNames, EnglishLines},
                                 {ChatCountry::JAPANESE, JapaneseNames, JapaneseLines},
                                 {ChatCountry::KOREAN, KoreanNames, KoreanLines},
                                 {ChatCountry::CHINESE, ChineseNames, ChineseLines}};

constexpr BotGuild Guilds[] = {
    {ServerType::KOR1, "NightOwls", "We are awake when you are.", 9, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR1, "Lamplighters", "One lamp each evening.", 10, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR1, "MoonMarket", "Ask before you enter, then stay.", 9, 8, 3, GuildJoinType::APPROVAL},
    {ServerType::KOR1, "별무리", "매일 출석하는 분 환영해요.", 9, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR1, "星灯会", "慢慢走，不着急。", 8, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR1, "QuietSteps", "Small rooms, old friends.", 8, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR1, "月見団", "初心者歓迎！", 8, 8, 1, GuildJoinType::APPROVAL},
    {ServerType::KOR2, "DuskRiders", "Guild war first, tea afterwards.", 10, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR2, "Wayfarers", "Everybody is new somewhere.", 9, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR2, "CandleClub", "Tell us your favourite hero.", 9, 8, 3, GuildJoinType::APPROVAL},
    {ServerType::KOR2, "은하여단", "함께 걸어요.", 9, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR2, "提灯行列", "のんびりやってます。", 8, 8, 0, GuildJoinType::FREE},
    {ServerType::KOR2, "萤火小队", "每天都来看看。", 8, 8, 1, GuildJoinType::APPROVAL},
    {ServerType::KOR2, "FoxAndMoon", "Not many of us, room for you.", 8, 8, 0, GuildJoinType::FREE},
};

// A bot's best stage and the strength of its heroes, by its rating.
struct Strength
{
    double rating;
    double stage;
    double attack;
    double hp;
};
constexpr Strength Strengths[] = {
    {0, 2000, 1.8e4, 1.8e5},        {300, 5000, 1.6e5, 1.6e6},    {700, 10000, 1.1e6, 1.1e7},
    {1300, 20000, 9.6e6, 9.3e7},    {2200, 40000, 1.1e8, 1.1e9},  {3200, 71250, 1.2e9, 1.1e10},
    {5500, 150000, 4.8e10, 4.6e11}, {8500, 300000, 3e12, 2.9e13}, {12000, 500000, 1e14, 1e15}};

Strength FindStrength(double rating)
{
    const auto above = std::ranges::find_if(std::begin(Strengths) + 1, std::end(Strengths) - 1,
                                            [rating](const Strength& strength) { return strength.rating > rating; });
    const Strength& low = *(above - 1);
    const double progress = (rating - low.rating) / (above->rating - low.rating);
    const auto between = [progress](double from, double to) { return from * std::pow(to / from, progress); };
    return {rating, between(low.stage, above->stage), between(low.attack, above->attack), between(low.hp, above->hp)};
}

// Heroes by what they do, the rare ones last, and where they stand.
constexpr int Defenders[] = {40002, 40103, 40202, 40302, 40401, 40408, 40412, 40416, 40422};
constexpr int Fighters[] = {40001, 40005, 40101, 40102, 40201, 40301, 40405, 40407, 40410, 40413, 40417, 40420, 40425};
constexpr int Shooters[] = {40003, 40104, 40203, 40303, 40305, 40402, 40406, 40411, 40415, 40419, 40424};
constexpr int Helpers[] = {40004, 40105, 40204, 40205, 40304, 40403, 40404, 40409, 40414, 40418, 40421, 40426};
struct Row
{
    int firstSlot;
    int count;
    std::span<const int> heroes;
};
constexpr Row Rows[] = {{0, 2, Defenders}, {5, 3, Fighters}, {10, 2, Shooters}, {15, 2, Helpers}};

// Stronger bots have rarer heroes.
std::vector<BotHero> ChooseParty(double progress)
{
    std::vector<BotHero> party;
    for (const Row& row : Rows) {
        const auto first = static_cast<std::size_t>(progress * static_cast<double>(row.heroes.size() - row.count));
        for (int i = 0; i < row.count; ++i)
            party.push_back({row.firstSlot + i, row.heroes[first + i]});
    }
    return party;
}

std::vector<Bot> MakeBots()
{
    std::vector<Bot> bots;
    for (const Country& country : Countries)
        for (const std::string_view name : country.names)
            bots.push_back({.id = ToHex(Sha256(name)).substr(0, 24), .name = name, .country = country.chat});
    std::ranges::sort(bots, {}, &Bot::id); // strong ones come from everywhere

    constexpr double HighestRating = 11000;
    constexpr double RatingExponent = 1.8; // above 1: most bots have a low rating, like new players
    constexpr double LevelFactor = 30;     // gives about the level of real players at that stage
    for (int number = 0; auto& bot : bots) {
        const double progress = static_cast<double>(number) / static_cast<double>(bots.size());
        bot.number = number++;
        bot.rating = std::round(HighestRating * std::pow(progress, RatingExponent));
        const Strength strength = FindStrength(bot.rating);
        bot.stage = static_cast<std::int64_t>(strength.stage);
        bot.level = std::llround(LevelFactor * std::sqrt(strength.stage));
        bot.attack = strength.attack;
        bot.hp = strength.hp;
        bot.party = ChooseParty(progress);
    }
    return bots;
}

} // namespace

const std::vector<Bot>& GetBots()
{
    static const std::vector<Bot> bots = MakeBots();
    return bots;
}

std::span<const BotGuild> GetBotGuilds()
{
    return Guilds;
}

std::span<const std::string_view> GetBotChatLines(ChatCountry country)
{
    return std::ranges::find(Countries, country, &Country::chat)->lines;
}

} // namespace lantern
